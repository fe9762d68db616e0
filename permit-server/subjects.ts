import type { Subject } from './api.ts';
import { signIn } from './sign-in.ts';

/** The subjects of the permit server's interface, a file each. */
export const subjects: Subject[] = [signIn];
