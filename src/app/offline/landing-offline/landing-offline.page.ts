/*
 * Shows the form in front of an offline module and, on submit, opens that module's list. What the
 * user types only enables the button: it stays in two signals, and the navigation doesn't carry
 * it. The `type` input picks one wizard, which supplies both the heading and the target path, so
 * the two always match. On creation the page also checks that the settings are loaded and shows an
 * error toast if they aren't; the form doesn't wait for that answer.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { action } from '../../core/ui/action';
import { CreditsComponent } from '../../core/ui/credits.component';
import { ScreenComponent } from '../../core/ui/screen.component';
import { ToastsService } from '../../core/ui/toasts.service';
import { InputTrimDirective } from '../../core/ui/trim.directive';
import { OfflinePermitService } from '../../offline-store/offline-permit.service';
import { WIZARDS } from '../wizard';

/** The entrance to an offline module. Without a server, the user can't be identified: the name and number are not stored. */
@Component({
  selector: 'app-landing-offline',
  imports: [CreditsComponent, InputTrimDirective, RouterLink, ScreenComponent],
  template: `
    <app-screen [heading]="wizard().list.heading" logo>
      <form class="card" (submit)="$event.preventDefault(); enter()">
        <div class="row">
          <img class="emblem" src="assets/pictures.svg#offline" alt="" />
          <div>
            <p class="title">{{ wizard().list.heading }}</p>
            <p class="note">{{ wizard().list.role }}</p>
          </div>
        </div>
        <label>
          Name
          <input
            #name
            trim
            placeholder="Name"
            autocorrect="off"
            spellcheck="false"
            (input)="person.set(name.value)"
          />
        </label>
        <label>
          Identity No.
          <input
            #number
            placeholder="111111-11-1111 / Pelvo Id / Staff Id"
            autocorrect="off"
            spellcheck="false"
            (input)="id.set(number.value)"
          />
        </label>
        <p class="warning">Permit Issuer (PI) required on-site</p>
        <p class="note">Please contact PI before applying permit!</p>
        <button class="primary" [disabled]="!person().trim() || !id() || enter.busy()">Enter</button>
        <a class="secondary" routerLink="/landing">Back</a>
      </form>
      <app-credits />
    </app-screen>
  `,
})
export class LandingOfflinePage {
  private readonly router = inject(Router);
  readonly type = input<string>();
  /**
   * Any type but 'hr', a missing one included, gives the 'cs' wizard. It must be computed, as the
   * input has no value yet while the class is being constructed.
   */
  protected readonly wizard = computed(() => WIZARDS[this.type() === 'hr' ? 'hr' : 'cs']);
  protected readonly person = signal('');
  protected readonly id = signal('');

  constructor() {
    // Injected up here because `inject` throws in the `then` callback, which runs after the
    // constructor has returned.
    const toasts = inject(ToastsService);
    void inject(OfflinePermitService)
      .checkSettingsLoaded()
      .then((isReady) => {
        const message =
          'Require login to any online permit for the first time to enable the offline permit module';
        if (!isReady) void toasts.error(message);
      });
  }

  /**
   * `replaceUrl` puts the list in this page's place in the browser history, so going back doesn't
   * lead to the form again.
   */
  protected readonly enter = action(() =>
    this.router.navigate(['/tabs-offline', this.wizard().list.path], { replaceUrl: true }),
  );
}
