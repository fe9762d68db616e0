import { DestroyRef, type Signal, computed, inject, signal } from '@angular/core';
import type { Load } from '../core/ui/load';
import type { OpenPermit } from './open-permit';
import type { PermitRecord } from './permit-record';

const MINUTE = 60_000;

/** Work has to start so long after the issuer's approval. */
const TIME_TO_START = 8 * 60 * MINUTE;

/** How much time is left to accept an approved permit, for as long as its screen is there; empty for any other. */
export function countdown(permit: Load<OpenPermit | null>): Signal<string> {
  const minutesGone = signal(0);
  const timer = setInterval(() => minutesGone.update((minutes) => minutes + 1), MINUTE);
  inject(DestroyRef).onDestroy(() => clearInterval(timer));
  return computed(() => {
    minutesGone();
    const record = permit.value()?.record;
    const approval = record && approvalTime(record);
    return approval ? timeLeft(approval + TIME_TO_START - Date.now()) : '';
  });
}

function approvalTime({ permit_status, activity_logs }: PermitRecord): number | undefined {
  if (permit_status !== 'APPROVED') return undefined;
  return activity_logs?.find(({ activity_type }) => activity_type === 'APPROVE')?.created_at;
}

function timeLeft(milliseconds: number): string {
  if (milliseconds <= 0) return 'The time to start has passed';
  const minutes = Math.floor(milliseconds / MINUTE);
  return `${Math.floor(minutes / 60)} h ${minutes % 60} min left to start`;
}
