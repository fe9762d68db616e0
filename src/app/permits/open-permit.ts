import { Injectable, computed, inject, untracked } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { addressQuery } from '../core/ui/address';
import { type Load, load } from '../core/ui/load';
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
    return { record, roles, own: await assignments.own(roles) };
  };
}

/**
 * The permit that the address names by its id, `?permitId=…`: for the frame of a module and for all screens in it, so
 * that each acts on what is on screen.
 */
@Injectable()
export class OpenPermitService {
  private readonly frame = inject(ActivatedRoute);
  private readonly read = permitReader();
  private readonly router = inject(Router);
  readonly permitId = addressQuery('permitId');
  readonly permit = load(this.permitId, this.read);
  /** What its forms are for, where they don't write a new one. */
  readonly task = this.frame.snapshot.data['task'] as string | undefined;
  /** How screens name it. */
  readonly name = computed(() => {
    const record = this.permit.value()?.record;
    return record ? [record.permit_number, companyOf(record)].filter(Boolean).join(' · ') : '';
  });

  /** For screens that open once the permit is there. */
  get record(): PermitRecord {
    return untracked(this.permit.value)!.record;
  }

  /** What a step has saved, the next one finds in the record. */
  async readAgain(): Promise<void> {
    this.permit.set(await this.read(this.permitId()!));
  }

  /** To another step of the same permit, by its name in this frame or, in another one, by its whole address. */
  async goOn(step: string): Promise<void> {
    const relativeTo = this.frame;
    await this.router.navigate([step], { relativeTo, queryParamsHandling: 'preserve', replaceUrl: true });
  }
}

/** Whose permit it is. */
export function companyOf({ contractor_id, tenant_id }: PermitRecord): string {
  return contractor_id?.name || tenant_id?.name || '';
}
