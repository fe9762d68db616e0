import type { Subject } from './api.ts';
import { candidates } from './candidates.ts';
import { companies, testOrders } from './companies.ts';
import { compliance } from './compliance/calls.ts';
import { map } from './map.ts';
import { offlineUploads } from './offline.ts';
import { people } from './people.ts';
import { changeRequests } from './permits/change-requests.ts';
import { decisions } from './permits/decisions.ts';
import { drafting } from './permits/drafting.ts';
import { eligibility } from './permits/eligibility.ts';
import { reading } from './permits/reading.ts';
import { files, photos } from './photos.ts';
import { places } from './places.ts';
import { signIn } from './sign-in.ts';
import { siteChecklists } from './site-checklists/calls.ts';
import { trafficSigns } from './traffic-signs.ts';

/** The permit server's API, with one file for each subject. */
export const subjects: Subject[] = [
  signIn,
  people,
  candidates,
  companies,
  places,
  photos,
  trafficSigns,
  drafting,
  decisions,
  changeRequests,
  eligibility,
  reading,
  compliance,
  siteChecklists,
];

/** What the client requests besides that API. */
export const surroundings: Subject[] = [files, map, offlineUploads, testOrders];
