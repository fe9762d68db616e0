import { Component, computed, inject, input, signal } from '@angular/core';
import { DialogsService } from '../core/ui/dialogs.service';
import { ScreenComponent } from '../core/ui/screen.component';
import { InputTrimDirective } from '../core/ui/trim.directive';
import type { UploadResult } from '../photos/photo';
import { PhotoSlotComponent } from '../photos/photo-slot.component';
import { PhotosService } from '../photos/photos.service';
import type { CertificateEntry, CertificateType } from './person';

const DAY = 86_400_000;

/** Records one certificate. Open it as a dialog with its type as `data`; it resolves to the entry, or to nothing. */
@Component({
  selector: 'app-cert-modal',
  imports: [InputTrimDirective, PhotoSlotComponent, ScreenComponent],
  template: `
    <app-screen heading="Certificate Registration">
      <section class="card">
        <label>Certificate Type <input disabled [value]="data().name" /></label>
        <label>
          Certificate No. <input #number trim maxlength="30" (input)="certNo.set(number.value)" />
        </label>
        <label>
          Certificate Expiry Date
          <input #day type="date" min="2000-01-01" max="2050-12-31" (input)="certExpiry.set(startOf(day))" />
        </label>
        @if (onsiteCertExpired()) {
          <p class="warning" role="alert">The selected date has expired!</p>
        }
        <app-photo-slot
          label="Take Certificate Photo"
          size="evidence"
          [(photo)]="photo"
          (dropped)="photos.drop($event)"
        />
      </section>
      <div class="footer" footer>
        <button class="primary" [disabled]="!entry() || photos.busy()" (click)="dialogs.close(entry())">
          Ok
        </button>
        <button class="secondary" (click)="dialogs.close()">Cancel</button>
      </div>
    </app-screen>
  `,
})
export class CertModalComponent {
  readonly data = input.required<CertificateType>();
  protected readonly dialogs = inject(DialogsService);
  protected readonly photos = inject(PhotosService);
  protected readonly certNo = signal('');
  protected readonly certExpiry = signal(0);
  protected readonly photo = signal<UploadResult | undefined>(undefined);

  /** Only a warning: an expired certificate can be registered. */
  protected readonly onsiteCertExpired = computed(
    () => this.certExpiry() > 0 && this.certExpiry() + DAY < Date.now(),
  );
  protected readonly entry = computed<CertificateEntry | undefined>(() => {
    const { _id, name } = this.data();
    const [certNo, certExpiry, imgUrl] = [this.certNo(), this.certExpiry(), this.photo()?.url];
    return certNo && certExpiry && imgUrl ? { _id, name, certNo, certExpiry, imgUrl } : undefined;
  });

  /** The chosen day's first moment here; 0 while there is none. */
  protected startOf({ value, validity }: HTMLInputElement): number {
    return value && validity.valid ? new Date(`${value}T00:00`).getTime() : 0;
  }
}
