import { Injectable, computed, inject } from '@angular/core';
import { MinuteClockService } from '../core/device/minute-clock.service';
import type { FormIssue } from '../core/ui/form-issue';
import { permitWarnings } from '../confined-work/warnings';
import { type OpenPermit, OpenPermitService } from '../permits/open-permit';
import type { Section } from '../records/section';
import { UNKNOWN_INSIDE, closingNeeds, crewOf, dangersOf, insideOf, mayMissEntrant, riskOf } from './crew';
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
    return insideOf(this.permit.value());
  }

  override unknownInside(): string {
    const permit = this.permit.value();
    return !permit || mayMissEntrant(permit) ? UNKNOWN_INSIDE : '';
  }

  override risk(): string {
    const permit = this.permit.value();
    return permit ? riskOf([permit.record]) : '';
  }

  override stays(): unknown {
    const permit = this.permit.value();
    const entrants = permit && crewOf(permit).filter(({ entry_time }) => entry_time);
    return entrants?.map(({ role_user_id, entry_time, exit_time }) => [role_user_id, entry_time, exit_time]);
  }
}
