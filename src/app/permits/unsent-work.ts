import { DestroyRef, afterRenderEffect, inject } from '@angular/core';
import { Router } from '@angular/router';
import type { PermitForms } from './permit-record';

type Work = PermitForms['permit_form_work_type_confined_space'];

const KEY = 'unsentWork';
/** After an hour the air in a confined space is another, and so may be the rest. */
const HOUR = 3_600_000;

/**
 * Keeps what is entered for a permit as long as its form is open: a phone that is short of memory drops the page while
 * the camera is in front of it. Whoever leaves the form discards it, but not who has to sign in again.
 */
export function keepUnsent(permitId: string, work: () => Work): void {
  afterRenderEffect(() =>
    localStorage.setItem(KEY, JSON.stringify({ permitId, keptAt: Date.now(), work: work() })),
  );
  const router = inject(Router);
  inject(DestroyRef).onDestroy(() => {
    const next = router.currentNavigation()?.finalUrl?.toString();
    if (next?.startsWith('/tabs/')) localStorage.removeItem(KEY);
  });
}

/** What was entered for a permit when the phone dropped the page. */
export function unsentWork(permitId: string): Work {
  const kept = JSON.parse(localStorage.getItem(KEY) ?? '{}');
  return kept.permitId === permitId && Date.now() - kept.keptAt < HOUR ? kept.work : undefined;
}
