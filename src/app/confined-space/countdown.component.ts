/*
 * Turns the approval time of the open permit into a line with the hours and minutes left to start
 * work. The text is computed from the permit and the minute clock, so it follows both. Without an
 * approval, `left` is undefined and nothing is shown.
 */
import { Component, computed, inject } from '@angular/core';
import { MinuteClockService } from '../core/device/minute-clock.service';
import { OpenPermitService } from '../permits/open-permit';
import type { PermitRecord } from '../permits/permit-record';

const MINUTE = 60_000;

/** The longest time from the Permit Issuer's approval to the start of work. */
const TIME_TO_START = 8 * 60 * MINUTE;

/** Shows how much time is left to accept an approved permit. */
@Component({
  selector: 'app-countdown',
  template: `
    @if (left(); as left) {
      <p class="title" [class.warning]="left.isOver">{{ left.text }}</p>
    }
  `,
})
export class CountdownComponent {
  private readonly permit = inject(OpenPermitService).permit;
  private readonly now = inject(MinuteClockService).now;
  protected readonly left = computed(() => {
    const record = this.permit.value()?.record;
    const approval = record && approvalTime(record);
    return approval && timeLeft(approval + TIME_TO_START - this.now());
  });
}

function approvalTime({ permit_status, activity_logs }: PermitRecord): number | undefined {
  if (permit_status !== 'APPROVED') return undefined;
  // The first such entry in the list counts, if there are several.
  return activity_logs?.find(({ activity_type }) => activity_type === 'APPROVE')?.created_at;
}

function timeLeft(milliseconds: number) {
  if (milliseconds <= 0) return { text: 'The time to start has passed', isOver: true };
  // Rounded down: 7 h 59 min 59 s gives 479 minutes, shown as "7 h 59 min". In the last minute it
  // shows "0 h 0 min".
  const minutes = Math.floor(milliseconds / MINUTE);
  return { text: `${Math.floor(minutes / 60)} h ${minutes % 60} min left to start`, isOver: false };
}
