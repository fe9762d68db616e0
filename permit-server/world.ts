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

/** The server's whole state, in memory. It starts with the demo data. */
export interface World {
  /** The current time in epoch milliseconds. Tests can change it. */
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
  /** The questions of compliance checklists, and the categories in which checklists are filed. */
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
  /** Names of files that were uploaded and then deleted. */
  deletedFiles: string[];
  /** Whether face recognition accepts the faces of enrolled users. */
  knowsFaces: boolean;
  /** The confidence with which object detection finds the requested objects; null if it finds nothing. */
  photoGrade: Grade | null;
  /** The upload problem that is simulated at present. */
  photoTrouble: PhotoTrouble | null;
  /** Each function sends one delayed upload response. */
  lateAnswers: (() => void)[];
  /** Random state that decides which lists of role holders are returned incomplete; 0 for none. */
  gaps: number;
  /** Oldest first; so are the change requests. */
  permits: Permit[];
  changes: PermitChange[];
  offlinePermits: OfflinePermit[];
  checklists: Checklist[];
  /** The assessments that inspectors have selected. */
  carts: { _id: string; person_id: string; checklist_id: string }[];
  siteChecklists: SiteChecklist[];
  /** The last number used in each series: confined space, high risk, change requests, compliance, site checklists. */
  numbers: { CS: number; HR: number; PC: number; CM: number; SS: number };
  /** Part of the ids of records and drawn photos. It is empty in tests, where random stories need the same ids again. */
  runId: string;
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
    runId: '',
  };
}
