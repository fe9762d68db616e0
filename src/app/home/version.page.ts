import { Component, inject, signal } from '@angular/core';
import { installedVersion } from '../core/device/device-facts';
import { LinksService, isWebAddress } from '../core/device/links.service';
import { SETTINGS } from '../core/settings';
import { VersionService } from '../core/shell/version.service';
import { action } from '../core/ui/action';
import { ScreenComponent } from '../core/ui/screen.component';

/** Where an outdated client ends: it can only be updated. */
@Component({
  selector: 'app-version',
  imports: [ScreenComponent],
  template: `
    <app-screen heading="ZUVO" logo>
      <section class="card centred">
        <p class="note">Your current version {{ versionNumber() }}</p>
        <p class="title">New version available. Please update to the new version!</p>
        <button class="primary" [disabled]="update.busy()" (click)="update()">Update</button>
      </section>
    </app-screen>
  `,
})
export class VersionPage {
  private readonly links = inject(LinksService);
  private readonly settings = inject(SETTINGS);
  private readonly version = inject(VersionService);
  protected readonly versionNumber = signal('');

  constructor() {
    installedVersion().then(
      (version) => this.versionNumber.set(version),
      () => undefined, // the line then stands without a number
    );
  }

  protected readonly update = action(() => {
    const link = this.version.url();
    return this.links.open(isWebAddress(link) ? link : this.settings.fallbackDownloadUrl);
  });
}
