/*
 * Takes one photo into a locally held permit, saves that permit and sends what is pending. The
 * photo slot and the page share no photo state: `keep` writes the URL into the active permit and
 * `team` reads it back from there. Without an active 'cs' permit the page offers to prepare one
 * instead of showing the slot. Sending is a separate step from saving, and its button is there in
 * both cases.
 */
import { JsonPipe } from '@angular/common';
import { Component, computed, inject } from '@angular/core';
import { action } from '../src/app/core/ui/action';
import { ScreenComponent } from '../src/app/core/ui/screen.component';
import { OfflinePermitService } from '../src/app/offline-store/offline-permit.service';
import { OfflinePhotosService } from '../src/app/offline-store/offline-photos.service';
import { PermitUploadService } from '../src/app/offline-store/permit-upload.service';
import { type UploadResult, photoOf } from '../src/app/photos/photo';
import { PhotoSlotComponent } from '../src/app/photos/photo-slot.component';
import { PhotosService } from '../src/app/photos/photos.service';

/** A permit with a single photo, from its capture to the server. */
@Component({
  imports: [JsonPipe, PhotoSlotComponent, ScreenComponent],
  providers: [{ provide: PhotosService, useClass: OfflinePhotosService }],
  template: `
    <app-screen heading="Offline permit">
      @if (offline.active('cs')) {
        <section class="card">
          <app-photo-slot label="Team Photo" [photo]="team()" (photoChange)="keep($event)" />
        </section>
        <button class="primary" [disabled]="save.busy()" (click)="save()">Submit</button>
      } @else {
        <button class="primary" (click)="offline.prepareCsPermit()">New Permit</button>
      }
      <button class="secondary" [disabled]="send.busy()" (click)="send()">Send</button>
      <output>{{ uploads.progress() | json }}</output>
    </app-screen>
  `,
})
export class OfflinePermitWorkbenchPage {
  protected readonly offline = inject(OfflinePermitService);
  protected readonly uploads = inject(PermitUploadService);

  /**
   * Every step down to the URL is optional, because there may be no active permit or its form
   * segment may not be filled yet. `photoOf` then receives undefined.
   */
  protected readonly team = computed(() => {
    const work = this.offline.active('cs')?.permit_forms.permit_form_work_type_confined_space;
    return photoOf(work?.form_segment_es?.team_image_url);
  });

  /**
   * A removed photo arrives as undefined and is stored as an explicit null, so the change still
   * carries the `team_image_url` key.
   */
  protected keep(photo?: UploadResult): void {
    this.offline.change({ form_segment_es: { team_image_url: photo?.url ?? null } });
  }

  /**
   * The wrapper supplies `busy()`, which the template uses to disable the button while the save
   * runs.
   */
  protected readonly save = action(() => this.offline.savePermitToLocalStorage(), { overlay: false });
  /**
   * Has its own busy state, so a running upload disables Send but leaves Submit usable.
   */
  protected readonly send = action(() => this.uploads.uploadPendingPermits(), { overlay: false });
}
