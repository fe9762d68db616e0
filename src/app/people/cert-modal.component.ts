/*
 * Shows a form for one certificate whose entries live outside the dialog: the opener supplies the
 * draft through a getter and takes changes back through a callback. An edit goes through `patch`
 * to `keep`, and the form shows it once `data` returns the new draft. The issue computed from that
 * draft both tells the user what is missing and disables Ok, so the dialog can't close with an
 * incomplete entry. Cancel closes it without a result.
 */
import { Component, computed, inject, input } from '@angular/core';
import { isExpired } from '../core/dates';
import { AuthService } from '../core/session/auth.service';
import { PermitType } from '../core/session/sign-in-record';
import { DateFieldComponent } from '../core/ui/date-field.component';
import { DialogsService } from '../core/ui/dialogs.service';
import { issueAt } from '../core/ui/form-issue';
import { MissingComponent } from '../core/ui/missing.component';
import { ScreenComponent } from '../core/ui/screen.component';
import { InputTrimDirective } from '../core/ui/trim.directive';
import { photoNeeded } from '../photos/photo';
import { PhotoSlotComponent } from '../photos/photo-slot.component';
import { PhotosService } from '../photos/photos.service';
import type { CertificateDraft } from './field-team';
import type { CertificateEntry } from './person';

/**
 * Records one certificate. Open it as a dialog with its draft as `data`, and with `keep`, which changes that draft. Returns the
 * complete entry, or undefined if the user cancels.
 */
@Component({
  selector: 'app-cert-modal',
  imports: [DateFieldComponent, InputTrimDirective, MissingComponent, PhotoSlotComponent, ScreenComponent],
  template: `
    <app-screen heading="Certificate Registration">
      <section class="card">
        <label>Certificate Type <input disabled [value]="draft().name" /></label>
        <label>
          Certificate No.
          <input
            #number
            trim
            [attr.maxlength]="longest"
            [value]="draft().certNo ?? ''"
            (input)="patch({ certNo: number.value })"
          />
        </label>
        <app-date-field
          label="Certificate Expiry Date"
          placeholder="DD/MM/YYYY"
          [value]="draft().certExpiry"
          (valueChange)="patch({ certExpiry: $event })"
        >
          @if (onsiteCertExpired()) {
            <p class="warning" role="alert">The selected date has expired!</p>
          }
        </app-date-field>
        <app-photo-slot
          label="Take Certificate Photo"
          [nameInMessages]="'Certificate Photo (' + draft().name + ')'"
          size="document"
          filedAs="evidence"
          [photo]="draft().photo"
          (photoChange)="patch({ photo: $event })"
        />
      </section>
      <div class="footer" footer>
        <app-missing [issue]="missing()" />
        <button class="primary" [disabled]="!!missing() || photos.busy()" (click)="dialogs.close(entry())">
          Ok
        </button>
        <button class="secondary" (click)="dialogs.close()">Cancel</button>
      </div>
    </app-screen>
  `,
})
export class CertModalComponent {
  readonly data = input.required<() => CertificateDraft>();
  readonly keep = input.required<(draft: CertificateDraft) => void>();
  protected readonly dialogs = inject(DialogsService);
  protected readonly photos = inject(PhotosService);
  /** High-risk records accept numbers of any length. */
  protected readonly longest =
    inject(AuthService).currentUserHR()?.permit_type === PermitType.highRisk ? null : 30;
  /**
   * Calling the getter inside `computed` makes the form follow the signals that the getter reads.
   * If it read a plain variable, the form would keep showing the old draft after a change.
   */
  protected readonly draft = computed(() => this.data()());

  /** This is only a warning: an expired certificate can be registered. */
  protected readonly onsiteCertExpired = computed(() => isExpired(this.draft().certExpiry));
  /**
   * Reports only the first gap, in the order of the fields: with a number but neither date nor
   * photo, the issue is the date's. An empty number and a null date count as missing.
   */
  protected readonly missing = computed(() => {
    const { certNo, certExpiry, photo } = this.draft();
    if (!certNo) return issueAt('Certificate No.', 'Please enter your certificate number to proceed ...');
    if (!certExpiry) {
      return issueAt('Certificate Expiry Date', 'Please enter your certificate expiry date to proceed ...');
    }
    const text = 'Please take your certificate photo to proceed ...';
    // `text` comes after the spread, so it replaces any text from `photoNeeded` while the target
    // stays.
    return photo ? undefined : { ...photoNeeded('Take Certificate Photo'), text };
  });

  /**
   * Call this only while `missing` returns undefined, as the Ok button ensures. The assertions
   * check nothing at run time, and without a photo `photo!.url` would throw.
   */
  protected entry(): CertificateEntry {
    const { _id, name, certNo, certExpiry, photo } = this.draft();
    return { _id, name, certNo: certNo!, certExpiry: certExpiry!, imgUrl: photo!.url };
  }

  protected patch(changed: Partial<CertificateDraft>): void {
    // Passes on a whole new draft, so a changed number keeps the date and photo. `keep` has to
    // store it before the next change, which starts from `draft()` again and would otherwise drop
    // this one.
    this.keep()({ ...this.draft(), ...changed });
  }
}
