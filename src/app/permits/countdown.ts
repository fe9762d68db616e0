import { DestroyRef, type Signal, computed, inject, signal } from '@angular/core';
import type { PermitRecord } from './permit-record';

const MINUTE = 60_000;

/** Work has to start so long after the issuer's approval. */
const TIME_TO_START = 8 * 60 * MINUTE;

/** Until when an approved permit has to be accepted. Other permits have no such time. */
export function startDeadline({ permit_status, activity_logs }: PermitRecord): number | undefined {
  const approval = activity_logs?.find(({ activity_type }) => activity_type === 'APPROVE');
  return permit_status === 'APPROVED' && approval ? approval.created_at + TIME_TO_START : undefined;
}

/** The time left until the deadline, in words; follows the clock for as long as the screen is there. */
export function countdown(deadline: () => number | undefined): Signal<string> {
  const minutesGone = signal(0);
  const timer = setInterval(() => minutesGone.update((minutes) => minutes + 1), MINUTE);
  inject(DestroyRef).onDestroy(() => clearInterval(timer));
  return computed(() => {
    minutesGone();
    const until = deadline();
    return until ? timeLeft(until - Date.now()) : '';
  });
}

export function timeLeft(milliseconds: number): string {
  if (milliseconds <= 0) return 'The time to start has passed';
  const minutes = Math.floor(milliseconds / MINUTE);
  return `${Math.floor(minutes / 60)} h ${minutes % 60} min left to start`;
}
