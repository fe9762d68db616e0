import { Component, computed, inject, input, signal } from '@angular/core';
import { isExpired } from '../core/dates';
import { DateFieldComponent } from '../core/ui/date-field.component';
import { DialogsService } from '../core/ui/dialogs.service';
import { ScreenComponent } from '../core/ui/screen.component';
import { InputTrimDirective } from '../core/ui/trim.directive';
import type { UploadResult } from '../photos/photo';
import { PhotoSlotComponent } from '../photos/photo-slot.component';
import { PhotosService } from '../photos/photos.service';
import type { CertificateEntry, CertificateType } from './person';

/** Records one certificate. Open it as a dialog with its type as `data`; it resolves to the entry, or to nothing. */
@Component({
  selector: 'app-cert-modal',
  imports: [DateFieldComponent, InputTrimDirective, PhotoSlotComponent, ScreenComponent],
  template: `
    <app-screen heading="Certificate Registration">
      <section class="card">
        <label>Certificate Type <input disabled [value]="data().name" /></label>
        <label>
          Certificate No. <input #number trim maxlength="30" (input)="certNo.set(number.value)" />
        </label>
        <app-date-field label="Certificate Expiry Date" [(value)]="certExpiry">
          @if (onsiteCertExpired()) {
            <p class="warning" role="alert">The selected date has expired!</p>
          }
        </app-date-field>
        <app-photo-slot label="Take Certificate Photo" size="evidence" filedAs="evidence" [(photo)]="photo" />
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
  protected readonly certExpiry = signal<number | null | undefined>(undefined);
  protected readonly photo = signal<UploadResult | undefined>(undefined);

  /** Only a warning: an expired certificate can be registered. */
  protected readonly onsiteCertExpired = computed(() => isExpired(this.certExpiry()));
  protected readonly entry = computed<CertificateEntry | undefined>(() => {
    const { _id, name } = this.data();
    const [certNo, certExpiry, imgUrl] = [this.certNo(), this.certExpiry(), this.photo()?.url];
    return certNo && certExpiry && imgUrl ? { _id, name, certNo, certExpiry, imgUrl } : undefined;
  });
}
