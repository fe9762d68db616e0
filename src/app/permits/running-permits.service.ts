import { Injectable, computed, inject, signal } from '@angular/core';
import { StoreService } from '../core/device/store.service';
import { same } from '../core/merging';
import { AuthService } from '../core/session/auth.service';
import { PermitType, type SignInRecord, personInRole } from '../core/session/sign-in-record';
import type { RoleCode } from '../people/role-titles';
import { type PermitStatus, type RoleAssignment, meaningOf } from './permit-record';

const KEY = 'running-permits';

interface Supervisor {
  permitType: PermitType;
  role: RoleCode;
  /** The screen on which work is ended. */
  console: string;
  /** Work may be going on in this status, too. */
  startsWith?: PermitStatus;
}

/** Who supervises work, and can end it. */
const SUPERVISORS: Supervisor[] = [
  { permitType: PermitType.confinedSpace, role: 'ES', console: '/tabs/es-main' },
  { permitType: PermitType.highRisk, role: 'SUPERVISOR', console: '/modalpopup', startsWith: 'APPROVED' },
];

interface RunningPermit {
  permitId: string;
  permitNo: string;
  console: string;
}

/**
 * The permits under which people may be at work, for the user who supervises them. The phone remembers them from the latest
 * list: their consoles have to be in reach after a restart, without a network and in an outdated client.
 */
@Injectable({ providedIn: 'root' })
export class RunningPermitsService {
  private readonly auth = inject(AuthService);
  private readonly store = inject(StoreService);
  private readonly latest = signal<{ supervisor?: string; permits: RunningPermit[] }>({ permits: [] });
  /** Resolves once it is known what an earlier run stored. */
  readonly ready = this.read();

  readonly permits = computed(() => {
    const user = this.auth.currentUserHR();
    const { supervisor, permits } = this.latest();
    return user && personInRole(user) === supervisor ? permits : [];
  });

  /** Remembers the running ones among all active permits of this user. */
  async remember(user: SignInRecord, rows: RoleAssignment[]): Promise<void> {
    const own = supervisorOf(user);
    if (!own) return;
    const isRunning = ({ role, permit_status }: RoleAssignment) =>
      role === own.role && (permit_status === own.startsWith || meaningOf(permit_status).isAtWork);
    const running = rows
      .filter(isRunning)
      .map(({ permit_id, permit_number }): [string, RunningPermit] => [
        permit_id,
        { permitId: permit_id, permitNo: permit_number, console: own.console },
      ]);
    // A request to change a permit has a row of its own.
    const latest = { supervisor: personInRole(user), permits: [...new Map(running).values()] };
    await this.ready;
    if (same(latest, this.latest())) return;
    this.latest.set(latest);
    await this.store.set(KEY, latest).catch(() => undefined);
  }

  private async read(): Promise<void> {
    const [stored] = await Promise.all([
      this.store.get<ReturnType<typeof this.latest>>(KEY).catch(() => undefined),
      this.auth.getCurrentUser(),
    ]);
    if (stored) this.latest.set(stored);
  }
}

/** Undefined if this user supervises no work. */
export function supervisorOf({ login_role, permit_type }: SignInRecord): Supervisor | undefined {
  return SUPERVISORS.find(({ role, permitType }) => role === login_role && permitType === permit_type);
}
