import { KeyValuePipe } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { RouterLink } from '@angular/router';
import { installedVersion } from '../core/device/device-facts';
import { LinksService, isWebAddress } from '../core/device/links.service';
import { SETTINGS } from '../core/settings';
import { VersionService } from '../core/shell/version.service';
import { action } from '../core/ui/action';
import { ScreenComponent } from '../core/ui/screen.component';
import { kindOf } from '../offline-store/offline-permit';
import { OfflinePermitService } from '../offline-store/offline-permit.service';
import { StoredPermitsService } from '../offline-store/stored-permits.service';

/** Where an outdated client ends: it can only be updated, once what was begun without a network is finished. */
@Component({
  selector: 'app-version',
  imports: [KeyValuePipe, RouterLink, ScreenComponent],
  template: `
    <app-screen heading="ZUVO" logo>
      <section class="card centred">
        <p class="note">Your current version {{ versionNumber() }}</p>
        <p class="title">New version available. Please update to the new version!</p>
        <button class="primary" [disabled]="update.busy()" (click)="update()">Update</button>
        @for (list of unfinished() | keyvalue; track list.key) {
          <a class="secondary" [routerLink]="list.key">Back to {{ list.value }}</a>
        }
      </section>
    </app-screen>
  `,
})
export class VersionPage {
  private readonly links = inject(LinksService);
  private readonly offline = inject(OfflinePermitService);
  private readonly settings = inject(SETTINGS);
  private readonly stored = inject(StoredPermitsService).permits;
  private readonly version = inject(VersionService);
  protected readonly versionNumber = signal('');
  /** The lists in which a permit is open, or begun: nobody can update where no network is. */
  protected readonly unfinished = computed(() => {
    const drafts = [this.offline.draftOf('cs') ?? [], this.offline.draftOf('hr') ?? []].flat();
    const open = [...this.stored(), ...drafts].filter(({ permit_status }) => permit_status === 'approved');
    return new Map(
      open.map((permit) => [`/tabs-offline/offline-${kindOf(permit)}-main`, permit.permit_type_name]),
    );
  });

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
