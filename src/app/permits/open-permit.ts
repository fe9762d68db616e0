import { DestroyRef, Injectable, type Signal, computed, inject, signal } from '@angular/core';
import { addressQuery } from '../core/ui/address';
import type { FormIssue } from '../core/ui/form-issue';
import { OpenRecord } from '../records/open-record';
import type { Companies, PermitRecord } from './permit-record';
import { PermitsService } from './permits.service';
import type { WithRoles } from './role-assignments.service';
import { RunningPermitsService } from './running-permits.service';

export type OpenPermit = WithRoles<PermitRecord>;

/** The permit that the address names, `?permitId=…`. Each module describes its content. */
@Injectable()
export abstract class OpenPermitService extends OpenRecord<OpenPermit> {
  private readonly permits = inject(PermitsService);
  readonly permit = this.loaded;
  /** What the user does in the permit's forms, such as "Edit Permit Application". */
  readonly task = this.frame.snapshot.data['task'] as string | undefined;
  /** Its number and company. */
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

  /** Why the work can't be closed yet. It can always be terminated. */
  closingNeeds(): FormIssue | undefined {
    return undefined;
  }

  /** What endangers people who are inside or about to go in. All screens show it above everything else. */
  dangers(): string[] {
    return [];
  }

  /** The names of the people who are inside. All screens that show the whole permit have them below the dangers. */
  inside(): string[] {
    return [];
  }

  /**
   * Names the people in this permit whose exit isn't recorded, after the text `label`. Also says if there may be others. Without
   * `isCurrent`, people may have gone in since the permit was loaded.
   */
  peopleInside(label: string, permit?: OpenPermit, isCurrent?: boolean): string[];
  peopleInside(): string[] {
    return [];
  }

  /** What may have happened since the permit was loaded last, where it can't be loaded again. */
  risk(): string {
    return '';
  }

  /** All entries and exits; undefined while they are unknown. Once they have changed, a closing photo is outdated. */
  stays(): unknown {
    return undefined;
  }

  /** The permit's record, for screens that open once it has loaded. */
  get record(): PermitRecord {
    return this.current.record;
  }
}

/** How long a screen waits for a permit that isn't known to be running before the user can end the work without it. */
const LOAD_TIMEOUT = 5000;

/**
 * Whether work can be ended although its permit hasn't loaded: the user's list has shown that it is running, or the permit can't
 * be loaded, or not in time.
 */
export function canEndUnloaded(): Signal<boolean> {
  const { id, permit } = inject(OpenPermitService);
  const running = inject(RunningPermitsService).own;
  const isListed = computed(() => running().some(({ permitId }) => permitId === id()));
  const isLate = signal(false);
  const timer = setTimeout(() => isLate.set(true), LOAD_TIMEOUT);
  inject(DestroyRef).onDestroy(() => clearTimeout(timer));
  return computed(() => !permit.value() && (isListed() || isLate() || permit.hasFailed()));
}

/** The company that a permit belongs to, or that a person works for. */
export function companyOf({ contractor_id, tenant_id }: Companies): string {
  return contractor_id?.name || tenant_id?.name || '';
}
