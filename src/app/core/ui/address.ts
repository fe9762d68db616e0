import { type Signal, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, type Params, Router, type UrlTree } from '@angular/router';

/** Where the client is now. What opens together with its screen finds that screen's address. */
export function address(): Signal<UrlTree> {
  const router = inject(Router);
  const now = signal(router.currentNavigation()?.finalUrl ?? router.parseUrl(router.url));
  router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
    if (event instanceof NavigationEnd) now.set(router.parseUrl(event.urlAfterRedirects));
  });
  return now.asReadonly();
}

/** A member of the address's query. */
export function addressQuery(name: string): Signal<string | undefined> {
  const now = address();
  return computed(() => now().queryParams[name]);
}

/** Puts something into the address: a page that the phone drops finds it there. */
export function keepInAddress(): (queryParams: Params) => Promise<boolean> {
  const router = inject(Router);
  return (queryParams) =>
    router.navigate([], { queryParams, queryParamsHandling: 'merge', replaceUrl: true });
}
