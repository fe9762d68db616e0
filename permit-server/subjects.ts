import type { Subject } from './api.ts';
import { changeRequests } from './permits/change-requests.ts';
import { decisions } from './permits/decisions.ts';
import { drafting } from './permits/drafting.ts';
import { eligibility } from './permits/eligibility.ts';
import { reading } from './permits/reading.ts';
import { signIn } from './sign-in.ts';

/** The subjects of the permit server's interface, a file each. */
export const subjects: Subject[] = [signIn, drafting, decisions, changeRequests, eligibility, reading];
