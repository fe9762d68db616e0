import { Component, computed, effect, inject, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router, RouterOutlet } from '@angular/router';
import { IonApp, IonIcon, IonMenu, MenuController } from '@ionic/angular';
import { Failure, failureText } from './core/api/failure';
import { installedVersion } from './core/device/device-facts';
import { PhoneService } from './core/device/phone.service';
import { PushService } from './core/device/push.service';
import { AuthService } from './core/session/auth.service';
import type { SignedInUser } from './core/session/sign-in-record';
import { NotificationsService } from './core/shell/notifications.service';
import { VersionService, isNewerVersion } from './core/shell/version.service';
import { ToastsService } from './core/ui/toasts.service';
import { LandingPromptsService } from './landing-prompts.service';
import { PendingUploadsService } from './permits/pending-uploads.service';

/** The shell in which every screen runs: start-up, the side menu, and what happens beside the screens. */
@Component({
  selector: 'app-root',
  imports: [IonApp, IonIcon, IonMenu, RouterOutlet],
  templateUrl: './app.component.html',
})
export class AppComponent {
  private readonly auth = inject(AuthService);
  private readonly menu = inject(MenuController);
  private readonly notifications = inject(NotificationsService);
  private readonly phone = inject(PhoneService);
  private readonly push = inject(PushService);
  private readonly router = inject(Router);
  private readonly toasts = inject(ToastsService);
  private readonly version = inject(VersionService);

  /** The phone as registered from the menu since the latest sign-in. */
  private readonly registered = signal<Pick<SignedInUser, 'device_token' | 'device_info'> | undefined>(
    undefined,
  );
  protected readonly device = computed(() => this.registered() ?? this.auth.listenUser()?.user);

  constructor() {
    const prompts = inject(LandingPromptsService);
    inject(PendingUploadsService);
    this.router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      // Prompts are a courtesy: without an answer there are none.
      if (event instanceof NavigationEnd)
        prompts.checkCurrentPage(event.urlAfterRedirects).catch(() => undefined);
    });
    effect(() => {
      if (!this.auth.listenUser()) return;
      this.registered.set(undefined);
      untracked(() => this.notifications.handleNewInstallation().catch(() => undefined));
    });
    void this.phone.start();
    void this.listenToFcm();
    void this.leaveOutdatedVersion();
  }

  /** An outdated client can only be updated. Without the server's word it is taken as current. */
  private async leaveOutdatedVersion(): Promise<void> {
    try {
      const installed = await installedVersion();
      if (isNewerVersion(installed, await this.version.getVersion())) {
        await this.router.navigateByUrl('/version', { replaceUrl: true });
      }
    } catch {
      return;
    }
  }

  private async listenToFcm(): Promise<void> {
    void this.push.requestPermission();
    await this.push.listen(({ title, body }) => {
      void this.toasts.show({ header: title, message: body, position: 'top', duration: 5000 });
    });
    await this.notifications.cehckIfNewInstallation();
  }

  protected async onRegisterNotification(): Promise<void> {
    const position = 'top';
    try {
      this.registered.set(await this.notifications.registerNotificationToken());
      await this.menu.close();
      const message = 'Your notification registration is compeleted!';
      await this.toasts.show({ header: 'Success', message, position, duration: 5000 });
    } catch (thrown) {
      await this.menu.close();
      if (!(thrown instanceof Failure)) return;
      const message = failureText(thrown);
      await this.toasts.show({ header: 'Error', message, color: 'danger', position, duration: 3000 });
    }
  }
}
