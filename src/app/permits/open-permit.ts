import { inject } from '@angular/core';
import { AuthService } from '../core/session/auth.service';
import { type Load, load } from '../core/ui/load';
import type { PermitRecord, RoleAssignment } from './permit-record';
import { PermitsService } from './permits.service';

/** A permit as a screen shows it: all parts were read together, so that they fit each other. */
export interface OpenPermit {
  /** The signed-in user's row; only of a permit that was looked up by its number. */
  own?: RoleAssignment;
  /** What everybody has to do on it. */
  roles: RoleAssignment[];
  record: PermitRecord;
}

/**
 * Loads the permit of a screen: by its `number` among the signed-in user's active permits, or by its `id`. The value
 * is null when he has no active permit with that number.
 */
export function loadPermit(question: () => { number?: string; id?: string }): Load<OpenPermit | null> {
  const auth = inject(AuthService);
  const permits = inject(PermitsService);
  const find = async ({ number, id }: ReturnType<typeof question>) => {
    const rows = number ? await permits.getActivePermits() : [];
    const mine = rows.filter((row) => row.permit_number === number);
    // Somebody may hold two roles on one permit.
    const own = mine.find(({ role }) => role === auth.loginRole()) ?? mine[0];
    const permitId = id ?? own?.permit_id;
    if (!permitId) return null;
    const [roles, record] = await Promise.all([
      permits.getPermitRolesAssignment(permitId),
      permits.getPermit(permitId),
    ]);
    return { own, roles, record };
  };
  return load(question, find, { words: 'permit' });
}

/** Whose permit it is. */
export function companyOf({ contractor_id, tenant_id }: PermitRecord): string {
  return contractor_id?.name || tenant_id?.name || '';
}
