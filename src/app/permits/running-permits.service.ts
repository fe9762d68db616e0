import { Injectable, computed, inject, signal } from '@angular/core';
import { StoreService } from '../core/device/store.service';
import { AuthService } from '../core/session/auth.service';
import { SessionMemoryService } from '../core/session/session-memory.service';
import { PermitType, type SignInRecord, personInRole } from '../core/session/sign-in-record';
import type { RoleCode } from '../people/role-titles';
import type { OpenPermit } from './open-permit';
import { type PermitStatus, type RoleAssignment, meaningOf } from './permit-record';

const KEY = 'running-permits';
const WEEK = 7 * 24 * 3_600_000;

interface Supervisor {
  permitType: PermitType;
  role: RoleCode;
  /** The screen on which work is ended. */
  console: string;
  /** Work may be going on in this status, too. */
  startsWith?: PermitStatus;
}

/** The roles that supervise work and can end it. */
const SUPERVISORS: Supervisor[] = [
  { permitType: PermitType.confinedSpace, role: 'ES', console: '/tabs/es-main' },
  { permitType: PermitType.highRisk, role: 'SUPERVISOR', console: '/modalpopup', startsWith: 'APPROVED' },
];

interface RunningPermit {
  permitId: string;
  permitNo: string;
  permitType: PermitType;
  console: string;
  /** The supervisor, as `personInRole` returns it. */
  supervisor: string;
  /** When the supervisor's list had it last. */
  listedAt: number;
}

/**
 * The permits under which people may be at work. The phone remembers them from the latest list of each supervisor who has
 * signed in on it, so that their consoles can be opened after a restart, without a network and in an outdated client.
 */
@Injectable({ providedIn: 'root' })
export class RunningPermitsService {
  private readonly auth = inject(AuthService);
  private readonly memory = inject(SessionMemoryService);
  private readonly store = inject(StoreService);
  private readonly latest = signal<RunningPermit[]>([]);
  /** The permits that are known to be over. A list that was requested before may still arrive. */
  private readonly over = new Set<string>();
  /** Resolves once the stored permits have been read. */
  readonly ready = this.read();

  readonly permits = this.latest.asReadonly();
  /** Those of the signed-in user. */
  readonly own = computed(() => {
    const user = this.auth.currentUserHR();
    return this.permits().filter(({ supervisor }) => user && supervisor === personInRole(user));
  });

  /** Remembers the running ones among all active permits of this user. */
  async remember(user: SignInRecord, rows: RoleAssignment[]): Promise<void> {
    const own = supervisorOf(user);
    if (!own) return;
    const { permitType, console } = own;
    const supervisor = personInRole(user);
    const listedAt = Date.now();
    const isRunning = ({ role, permit_id, permit_status }: RoleAssignment) =>
      role === own.role &&
      !this.over.has(permit_id) &&
      (permit_status === own.startsWith || meaningOf(permit_status).isAtWork);
    const running = rows
      .filter(isRunning)
      .map(({ permit_id: permitId, permit_number: permitNo }): [string, RunningPermit] => [
        permitId,
        { permitId, permitNo, permitType, console, supervisor, listedAt },
      ]);
    await this.ready;
    const others = this.latest().filter(
      (permit) => permit.supervisor !== supervisor && listedAt - permit.listedAt < WEEK,
    );
    // A change request has its own row with the same permit id. The map removes such duplicates.
    await this.save([...new Map(running).values(), ...others]);
  }

  /** Call this once a permit is known to be over: without a network, no list may show its work as running. */
  async end(permitId: string, permit_status: PermitStatus): Promise<void> {
    this.over.add(permitId);
    const loaded = this.memory.get<{ value: OpenPermit }>(permitId);
    const end = { permit_status, role_action: '', in_app_action_needed: false };
    if (loaded && !meaningOf(loaded.value.record.permit_status).isOver) {
      const { record, roles, own, ...others } = loaded.value;
      const value: OpenPermit = {
        ...others,
        record: { ...record, permit_status },
        roles: roles?.map((row) => ({ ...row, ...end })),
        own: own && { ...own, ...end },
      };
      this.memory.set(permitId, { ...loaded, value });
    }
    this.memory.updateRows<Partial<RoleAssignment>>((row) =>
      row.permit_id === permitId && !meaningOf(row.permit_status).isOver ? { ...row, ...end } : row,
    );
    await this.ready;
    const others = this.latest().filter((permit) => permit.permitId !== permitId);
    if (others.length < this.latest().length) await this.save(others);
  }

  private async save(permits: RunningPermit[]): Promise<void> {
    this.latest.set(permits);
    await this.store.set(KEY, permits).catch(() => undefined);
  }

  private async read(): Promise<void> {
    const [stored] = await Promise.all([
      this.store.get<RunningPermit[]>(KEY).catch(() => undefined),
      this.auth.getCurrentUser(),
    ]);
    if (stored) this.latest.set(stored);
  }
}

/** Undefined if this user supervises no work. */
export function supervisorOf({ login_role, permit_type }: SignInRecord): Supervisor | undefined {
  return SUPERVISORS.find(({ role, permitType }) => role === login_role && permitType === permit_type);
}
