import { Injectable, computed, inject, signal } from '@angular/core';
import { MinuteClockService } from '../core/device/minute-clock.service';
import type { FormIssue } from '../core/ui/form-issue';
import { permitWarnings } from '../confined-work/warnings';
import { type OpenPermit, OpenPermitService } from '../permits/open-permit';
import type { RoleAssignment } from '../permits/permit-record';
import type { Section } from '../records/section';
import {
  UNKNOWN_INSIDE,
  closingNeeds,
  crewOf,
  dangersOf,
  insideOf,
  isInside,
  mayMissEntrant,
  namesInside,
  riskOf,
} from './crew';
import { permitContent } from './recorded-parts';

/** The confined-space permit that the address names. */
@Injectable()
export class OpenConfinedSpacePermit extends OpenPermitService {
  private readonly now = inject(MinuteClockService).now;
  override readonly warnings = computed(() => permitWarnings(this.record, { now: this.now() }));

  protected override describe(permit: OpenPermit): Section[] {
    return permitContent(permit);
  }

  override closingNeeds(): FormIssue | undefined {
    return closingNeeds(this.permit.value());
  }

  override dangers(): string[] {
    return dangersOf(this.permit.value(), this.now());
  }

  override inside(): string[] {
    return insideOf(this.permit.value(), this.isInside);
  }

  /** The entries whose exit the server has accepted. On a slow connection, the permit shows it much later. */
  private readonly exited = signal<RoleAssignment[]>([]);

  addExit(entrant: RoleAssignment): void {
    this.exited.update((rows) => [...rows, entrant]);
  }

  readonly isInside = (entrant: RoleAssignment): boolean => {
    const { role_user_id, entry_time } = entrant;
    const isOut = this.exited().some(
      (row) => row.role_user_id === role_user_id && row.entry_time === entry_time,
    );
    return isInside(entrant) && !isOut;
  };

  override peopleInside(label: string, permit?: OpenPermit, isCurrent?: boolean): string[] {
    const names = permit ? namesInside(permit, this.isInside).join(', ') : '';
    const areAllKnown = permit && isCurrent && !mayMissEntrant(permit);
    return [...(names ? [`${label}: ${names}`] : []), ...(areAllKnown ? [] : [UNKNOWN_INSIDE])];
  }

  override risk(): string {
    const permit = this.permit.value();
    return permit ? riskOf([permit.record]) : '';
  }

  override stays(): unknown {
    const permit = this.permit.value();
    const entrants = permit && crewOf(permit).filter(({ entry_time }) => entry_time);
    return entrants?.map((row) => [row.role_user_id, row.entry_time, this.isInside(row)]);
  }
}
