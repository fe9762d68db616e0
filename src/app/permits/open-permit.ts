import { DestroyRef, Injectable, type Signal, computed, inject, signal } from '@angular/core';
import { addressQuery } from '../core/ui/address';
import { type Load, load } from '../core/ui/load';
import { OpenRecord } from '../records/open-record';
import type { PermitRecord, RoleAssignment } from './permit-record';
import { PermitsService } from './permits.service';
import { RoleAssignmentsService } from './role-assignments.service';

/** A permit as a screen shows it: all was read together, so that it fits. */
export interface OpenPermit {
  record: PermitRecord;
  /** What everybody has to do on it. It may be missing: the permit itself is what counts. */
  roles?: RoleAssignment[];
  /** The signed-in user's row among them. */
  own?: RoleAssignment;
}

/** Loads the permit with this id. */
export function loadPermit(id: () => string | undefined): Load<OpenPermit> {
  const read = permitReader();
  return load(id, read);
}

function permitReader(): (id: string) => Promise<OpenPermit> {
  const assignments = inject(RoleAssignmentsService);
  const permits = inject(PermitsService);
  return async (id) => {
    const [record, roles] = await Promise.all([
      permits.getPermit(id),
      assignments.ofPermit(id).catch(() => undefined),
    ]);
    const permit_status = record.permit_status || roles?.[0]?.permit_status || 'UNKNOWN';
    return { record: { ...record, permit_status }, roles, own: await assignments.own(roles) };
  };
}

/** The permit that the address names, `?permitId=…`. */
@Injectable()
export class OpenPermitService extends OpenRecord<OpenPermit> {
  readonly permitId = this.id;
  readonly permit = this.loaded;
  /** What its forms are for, where they don't write a new one. */
  readonly task = this.frame.snapshot.data['task'] as string | undefined;
  /** How screens name it. */
  readonly name = computed(() => {
    const record = this.permit.value()?.record;
    return record ? [record.permit_number, companyOf(record)].filter(Boolean).join(' · ') : '';
  });

  constructor() {
    super(addressQuery('permitId'), permitReader());
  }

  protected override contentOf({ record: { permit_status, permit_forms } }: OpenPermit): unknown {
    return [permit_status, permit_forms];
  }

  /** For screens that open once the permit is there. */
  get record(): PermitRecord {
    return this.present.record;
  }
}

/** Whoever has to stop work doesn't wait longer than this for the permit to show. */
const PATIENCE = 5000;

/** The permit on screen can't be read, or not in time: what is running can be ended all the same. */
export function isOutOfReach(): Signal<boolean> {
  const { permit } = inject(OpenPermitService);
  const isLate = signal(false);
  const timer = setTimeout(() => isLate.set(true), PATIENCE);
  inject(DestroyRef).onDestroy(() => clearTimeout(timer));
  return computed(() => !permit.value() && (isLate() || permit.failed()));
}

/** Whose permit it is. */
export function companyOf({ contractor_id, tenant_id }: PermitRecord): string {
  return contractor_id?.name || tenant_id?.name || '';
}
