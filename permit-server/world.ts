import type { Session } from './api.ts';
import type { Contractor, Order, Tenant, Vendor } from './companies.ts';
import type { Checklist, ChecklistType } from './compliance/checklist.ts';
import {
  demoAssessmentTypes,
  demoChecklistTypes,
  demoServiceCategories,
  demoSiteChecklistConfigs,
} from './demo/checklist-types.ts';
import { demoContractors, demoOrders, demoTenants, demoVendors } from './demo/companies.ts';
import { demoFiles } from './demo/files.ts';
import { demoPeople } from './demo/people.ts';
import { demoDivisions, demoStates } from './demo/places.ts';
import { demoTrafficSigns } from './demo/traffic-signs.ts';
import type { OfflinePermit } from './offline.ts';
import type { Person } from './people.ts';
import type { Permit, PermitChange } from './permits/permit.ts';
import type { Grade, PhotoTrouble } from './photos.ts';
import type { Division, State } from './places.ts';
import type { SiteChecklist, SiteChecklistConfig } from './site-checklists/checklist.ts';
import { startCounting } from './store.ts';
import type { TrafficSign } from './traffic-signs.ts';

/** All that the server knows. It begins with the demo's people and places and ends with the process. */
export interface World {
  /** Epoch milliseconds. Tests move it. */
  now: () => number;
  people: Person[];
  tenants: Tenant[];
  contractors: Contractor[];
  /** The companies registered in Dalvo. */
  vendors: Vendor[];
  orders: Order[];
  states: State[];
  divisions: Division[];
  trafficSigns: TrafficSign[];
  /** What compliance checklists ask, and by what they are filed. */
  checklistTypes: ChecklistType[];
  assessmentTypes: Named[];
  serviceCategories: Named[];
  siteChecklistConfigs: SiteChecklistConfig[];
  /** By token. */
  sessions: Map<string, Session>;
  /** The current version of the client, and where to get it. */
  release: { version: string; url: string };
  feedbackAsked: boolean;
  /** Uploaded files, by the name in their address. */
  files: Map<string, { type: string; bytes: Buffer }>;
  /** The names of those that it had. */
  deletedFiles: string[];
  /** Whether the face check recognises the next faces. */
  knowsFaces: boolean;
  /** How surely it finds on the next photos what it is asked for; null when it finds nothing. */
  photoGrade: Grade | null;
  /** What happens to the next photos. */
  photoTrouble: PhotoTrouble | null;
  /** Each sends the response to a photo that was late. */
  lateAnswers: (() => void)[];
  /** From this number on it is drawn which lists of role holders come with gaps; 0 for none. */
  gaps: number;
  /** Oldest first, as are the change requests. */
  permits: Permit[];
  changes: PermitChange[];
  offlinePermits: OfflinePermit[];
  checklists: Checklist[];
  /** The assessments that inspectors have chosen. */
  carts: { _id: string; person_id: string; checklist_id: string }[];
  siteChecklists: SiteChecklist[];
  /** The latest number of each series: confined space, high risk, change requests, compliance, site checklists. */
  numbers: { CS: number; HR: number; PC: number; CM: number; SS: number };
}

interface Named {
  _id: string;
  name: string;
  tenant_id: string;
}

export function demoWorld(): World {
  startCounting();
  return {
    now: Date.now,
    ...structuredClone({
      people: demoPeople,
      tenants: demoTenants,
      contractors: demoContractors,
      vendors: demoVendors,
      orders: demoOrders,
      states: demoStates,
      divisions: demoDivisions,
      trafficSigns: demoTrafficSigns,
      checklistTypes: demoChecklistTypes,
      assessmentTypes: demoAssessmentTypes,
      serviceCategories: demoServiceCategories,
      siteChecklistConfigs: demoSiteChecklistConfigs,
    }),
    sessions: new Map(),
    release: { version: '1.0.0', url: 'https://portal.zuvo.example/download' },
    feedbackAsked: false,
    files: demoFiles(),
    deletedFiles: [],
    knowsFaces: true,
    photoGrade: 'Recognised',
    photoTrouble: null,
    lateAnswers: [],
    gaps: 0,
    permits: [],
    changes: [],
    offlinePermits: [],
    checklists: [],
    carts: [],
    siteChecklists: [],
    numbers: { CS: 400, HR: 100, PC: 10, CM: 20, SS: 30 },
  };
}
