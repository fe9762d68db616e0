import { type Signal, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, type Params, Router, type UrlTree } from '@angular/router';

/** The current address. A component that is created during a navigation gets the new address at once. */
export function address(): Signal<UrlTree> {
  const router = inject(Router);
  const current = signal(router.currentNavigation()?.finalUrl ?? router.parseUrl(router.url));
  router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
    if (event instanceof NavigationEnd) current.set(router.parseUrl(event.urlAfterRedirects));
  });
  return current.asReadonly();
}

/** A query parameter of the current address. */
export function addressQuery(name: string): Signal<string | undefined> {
  const current = address();
  return computed(() => current().queryParams[name]);
}

/** Returns a function that adds query parameters to the address. They are still there if the phone unloads the page. */
export function keepInAddress(): (queryParams: Params) => Promise<boolean> {
  const router = inject(Router);
  return (queryParams) =>
    router.navigate([], { queryParams, queryParamsHandling: 'merge', replaceUrl: true });
}
