/*
 * Shows tiles that lead to the modules, and guards the way to the offline ones. Online tiles carry
 * a router path, whereas an offline tile carries only a type, which `openOffline` passes on after
 * a check. The two services for this are loaded on demand, so each use first awaits the service
 * and then its method.
 */
import { Component, inject, injectAsync, onIdle } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { HeadingDirective } from '../core/ui/heading.directive';

interface Tile {
  title: string;
  subtitle: string;
  picture: string;
  path: string;
}

/**
 * The home screen: enrolment, the online modules and the offline ones. It is the first screen: to open fast, it loads the
 * services for its buttons later.
 */
@Component({
  selector: 'app-landing',
  imports: [HeadingDirective, RouterLink],
  templateUrl: './landing.page.html',
  styleUrl: './landing.page.css',
})
export class LandingPage {
  /**
   * Fetched when the browser is idle. A tap before that starts the import itself and waits for it,
   * so the button works either way.
   */
  private readonly offline = injectAsync(
    () => import('../offline-store/offline-permit.service').then((m) => m.OfflinePermitService),
    { prefetch: onIdle },
  );
  private readonly router = inject(Router);
  private readonly toasts = injectAsync(
    () => import('../core/ui/toasts.service').then((m) => m.ToastsService),
    { prefetch: onIdle },
  );

  protected readonly onlineTiles: Tile[] = [
    {
      title: 'Confined Space',
      subtitle: 'Limited or restricted entry or exit',
      picture: 'assets/pictures.svg#confined-space',
      path: '/landing-cs',
    },
    {
      title: 'High Risk',
      subtitle: 'Work that has a high risk of injury',
      picture: 'assets/pictures.svg#high-risk',
      path: '/landing-hr',
    },
    {
      title: 'SSTA / SSKA',
      subtitle: 'Building work & infrastructure',
      picture: 'assets/pictures.svg#site-checklists',
      path: '/landing-ss',
    },
    {
      title: 'Compliance Management',
      subtitle: 'Adhere internal policies & procedures',
      picture: 'assets/pictures.svg#compliance',
      path: '/landing-cm',
    },
  ];
  /**
   * These have no path because they must pass the check in `openOffline` first. They then share
   * one address and differ in the query, as in `/landing-offline?type=cs`.
   */
  protected readonly offlineTiles = [
    { title: 'Confined Space', subtitle: 'Limited or restricted entry or exit', type: 'cs' },
    { title: 'High Risk', subtitle: 'Work that has a high risk of injury', type: 'hr' },
  ];

  /** The offline modules need lists that the phone must have loaded once. */
  protected async openOffline(type: string): Promise<void> {
    if (await (await this.offline()).checkSettingsLoaded()) {
      await this.router.navigate(['/landing-offline'], { queryParams: { type } });
    } else {
      const message = 'Device needs to be online at least once to use the offline module';
      await (await this.toasts()).error(message);
    }
  }
}
