import { DestroyRef, Injectable, type Signal, computed, inject, signal } from '@angular/core';
import { addressQuery } from '../core/ui/address';
import type { FormIssue } from '../core/ui/form-issue';
import { OpenRecord } from '../records/open-record';
import type { Companies, PermitRecord } from './permit-record';
import { PermitsService } from './permits.service';
import type { WithRoles } from './role-assignments.service';

export type OpenPermit = WithRoles<PermitRecord>;

/** The permit that the address names, `?permitId=…`. Each module says what is read in it. */
@Injectable()
export abstract class OpenPermitService extends OpenRecord<OpenPermit> {
  private readonly permits = inject(PermitsService);
  readonly permit = this.loaded;
  /** What its forms are for, where they don't write a new one. */
  readonly task = this.frame.snapshot.data['task'] as string | undefined;
  /** How screens name it. */
  readonly name = computed(() => {
    const record = this.permit.value()?.record;
    return record ? [record.permit_number, companyOf(record)].filter(Boolean).join(' · ') : '';
  });

  constructor() {
    super(addressQuery('permitId'));
  }

  protected override read(id: string, before?: OpenPermit): Promise<OpenPermit> {
    return this.permits.getPermitWithRoles(id, before);
  }

  /** Why its work can't be closed yet; it can always be terminated. */
  closingNeeds(): FormIssue | undefined {
    return undefined;
  }

  /** What endangers people who are inside or about to go in. All screens show it above everything else. */
  dangers(): string[] {
    return [];
  }

  /** What may have happened since the permit was loaded last, where it can't be loaded again. */
  risk(): string {
    return '';
  }

  /** Who went in and came out, and when: a photo shows the site as they left it. Nothing while that isn't known. */
  stays(): unknown {
    return undefined;
  }

  /** For screens that open once the permit is there. */
  get record(): PermitRecord {
    return this.current.record;
  }
}

/** Whoever has to stop work doesn't wait longer than this for the permit to show. */
const LOAD_TIMEOUT = 5000;

/** The permit on screen can't be read, or not in time: what is running can be ended all the same. */
export function isOutOfReach(): Signal<boolean> {
  const { permit } = inject(OpenPermitService);
  const isLate = signal(false);
  const timer = setTimeout(() => isLate.set(true), LOAD_TIMEOUT);
  inject(DestroyRef).onDestroy(() => clearTimeout(timer));
  return computed(() => !permit.value() && (isLate() || permit.hasFailed()));
}

/** Whose permit it is, or for whom somebody works. */
export function companyOf({ contractor_id, tenant_id }: Companies): string {
  return contractor_id?.name || tenant_id?.name || '';
}
