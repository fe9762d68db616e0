import { Component, afterEveryRender, computed, effect, inject, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { Capacitor } from '@capacitor/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonMenu } from '@ionic/angular/ion-menu';
import { MenuController } from '@ionic/angular/menu-controller';
import { defineCustomElement as defineIonApp } from '@ionic/core/components/ion-app.js';
import { failureText, isAbandoned } from './core/api/failure';
import { installedVersion } from './core/device/device-facts';
import { InterruptionService } from './core/device/interruption.service';
import { PhoneService } from './core/device/phone.service';
import { fetchWholeClient } from './core/device/whole-client';
import { PushService } from './core/device/push.service';
import { AuthService } from './core/session/auth.service';
import type { SignedInUser } from './core/session/sign-in-record';
import { NotificationsService } from './core/shell/notifications.service';
import { VersionService, isNewerVersion } from './core/shell/version.service';
import { action } from './core/ui/action';
import { address } from './core/ui/address';
import './core/ui/ionic';
import { holdTaps } from './core/ui/hold-taps';
import { ToastsService } from './core/ui/toasts.service';
import { LandingPromptsService } from './landing-prompts.service';
import { SignInAgainService } from './sign-in-again.service';
import { OfflineSyncService } from './offline-store/offline-sync.service';
import { RunningPermitsService } from './permits/running-permits.service';

/** The side menu, and everything that runs beside the screens: at the start, after navigations, and for push messages. */
@Component({
  selector: 'app-shell',
  imports: [IonIcon, IonMenu],
  templateUrl: './shell.component.html',
  styles: `
    .content {
      flex: 1;
    }
  `,
})
export class ShellComponent {
  private readonly address = address();
  private readonly auth = inject(AuthService);
  private readonly menu = inject(MenuController);
  private readonly notifications = inject(NotificationsService);
  private readonly prompts = inject(LandingPromptsService);
  private readonly push = inject(PushService);
  private readonly router = inject(Router);
  private readonly running = inject(RunningPermitsService);
  private readonly toasts = inject(ToastsService);
  private readonly version = inject(VersionService);

  /** The phone as registered from the menu since the latest sign-in. */
  private readonly registered = signal<Pick<SignedInUser, 'device_token' | 'device_info'> | undefined>(
    undefined,
  );
  /** The menu can't be closed while it slides in, so its buttons only work once it is open. */
  protected readonly isMenuOpen = signal(false);
  /** Undefined until the installed version was compared with the server's. */
  private readonly needsUpdate = signal<boolean | undefined>(undefined);
  /** Offline work needs no sign-in: the last signed-in user may not be the one who has the phone now. */
  protected readonly isOffline = computed(() =>
    /^\/(landing|tabs)-offline\b/.test(this.address().toString()),
  );
  protected readonly device = computed(() => this.registered() ?? this.auth.currentUserHR()?.user);

  constructor() {
    defineIonApp();
    holdTaps();
    inject(OfflineSyncService);
    inject(SignInAgainService);
    void inject(PhoneService).start();
    void this.listenToFcm();
    void this.compareVersions(inject(InterruptionService).resume());
    afterEveryRender(hideIconsFromScreenReaders);
    this.checkCurrentPage();
    this.router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      if (event instanceof NavigationEnd) this.checkCurrentPage();
    });
    // An outdated client can only be updated, except to finish offline permits and to supervise running work.
    /** The session of the user who supervised running work on the previous screen. */
    let supervising: string | undefined;
    effect(() => {
      const needsUpdate = this.needsUpdate();
      const address = this.address().toString();
      const { whose } = this.address().queryParams;
      if (needsUpdate === undefined || needsUpdate === (address === '/version') || this.isOffline()) return;
      const session = untracked(this.auth.currentUserHR)?.jwt_token;
      const hasRunningWork = untracked(this.running.own).length > 0;
      // After the last permit has ended, its list still opens. So does the sign-in for the supervisor of a running permit.
      const isSupervising =
        hasRunningWork ||
        (!!session && session === supervising) ||
        untracked(this.running.permits).some(({ supervisor }) => supervisor === whose);
      supervising = hasRunningWork ? session : undefined;
      if (needsUpdate && isSupervising && address !== '/landing') return;
      void this.router.navigateByUrl(needsUpdate ? '/version' : '/landing', { replaceUrl: true });
    });
    effect(() => {
      if (!this.auth.listenUser()) return;
      this.registered.set(undefined);
      untracked(() => void this.notifications.handleNewInstallation().catch(() => undefined));
    });
  }

  private checkCurrentPage(): void {
    // A browser loads code when it is first used. After the home screen, the user may go where there is no network.
    const isHome = this.router.url === '/landing';
    if (isHome && !Capacitor.isNativePlatform()) void fetchWholeClient().catch(() => undefined);
    // Prompts are optional: if a request fails, none is shown.
    this.prompts.checkCurrentPage(this.router.url).catch(() => undefined);
  }

  /**
   * Waits until the user is back on the screen before an interruption. If the server's version is unknown, the client counts
   * as up to date.
   */
  private async compareVersions(resumed: Promise<void>): Promise<void> {
    const versions = Promise.all([installedVersion(), this.version.getVersion()]);
    const needsUpdate = await versions
      .then(([own, latest]) => isNewerVersion(own, latest))
      .catch(() => false);
    await Promise.all([resumed, this.running.ready]);
    this.needsUpdate.set(needsUpdate);
  }

  private async listenToFcm(): Promise<void> {
    void this.notifications.cehckIfNewInstallation();
    await this.push.listen(({ title, body }) => {
      if (!title && !body) return;
      this.toasts.showInTurn({ header: title, message: body, position: 'top', duration: 5000 });
    });
    await this.push.requestPermission();
  }

  protected readonly onRegisterNotification = action(
    async () => {
      try {
        await this.push.requestPermission();
        this.registered.set(await this.notifications.registerNotificationToken());
        await this.menu.close();
        const message = 'Your notification registration is compeleted!';
        await this.toasts.show({ header: 'Success', message, position: 'top', duration: 5000 });
      } catch (thrown) {
        await this.menu.close();
        if (isAbandoned(thrown)) return;
        const failure = { header: 'Error', message: failureText(thrown), color: 'danger' };
        await this.toasts.show({ ...failure, position: 'top', duration: 3000 });
      }
    },
    { overlay: false },
  );
}

/** Hides icons from screen readers: each is beside a text, or in a button with a name. */
function hideIconsFromScreenReaders(): void {
  for (const icon of document.querySelectorAll('ion-icon:not([aria-hidden])')) icon.ariaHidden = 'true';
}
