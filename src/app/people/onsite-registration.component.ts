/*
 * Fills in a registration draft that the parent binds as a two-way model, so the entries live
 * outside this component. Certificates come from a dialog whose unfinished entry is also kept in
 * the draft. The selfie step checks the entries, takes the photo and emits the finished team
 * member. Cancelling emits an event after a confirmation and leaves the draft as it is.
 */
import { Component, DestroyRef, afterNextRender, inject, input, model, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { UserError } from '../core/api/failure';
import { isEquivalent } from '../core/merging';
import { action } from '../core/ui/action';
import { DateTextPipe } from '../core/ui/date-text.pipe';
import { DialogsService } from '../core/ui/dialogs.service';
import { issueNavigator } from '../core/ui/scrolling';
import { loadable } from '../core/ui/loadable';
import { QuestionsService } from '../core/ui/questions.service';
import { RetryComponent } from '../core/ui/retry.component';
import { StoredPhotoPipe } from '../core/ui/stored-photo.pipe';
import { ToastsService } from '../core/ui/toasts.service';
import { InputTrimDirective } from '../core/ui/trim.directive';
import { PendingPhotosService } from '../photos/pending-photos.service';
import { PhotoSlotComponent } from '../photos/photo-slot.component';
import { PhotosService } from '../photos/photos.service';
import { UploadStateComponent } from '../photos/upload-state.component';
import { CertModalComponent } from './cert-modal.component';
import {
  type CertificateDraft,
  type RegistrationDraft,
  certification,
  missingEntries,
  onsiteMember,
} from './field-team';
import type { CertificateEntry, OnsiteTeamMember } from './person';
import { UsersService } from './users.service';

/** Registers a person without an account. The selfie is taken last, and completes the registration. */
@Component({
  selector: 'app-onsite-registration',
  imports: [
    DateTextPipe,
    InputTrimDirective,
    IonIcon,
    PhotoSlotComponent,
    RetryComponent,
    StoredPhotoPipe,
    UploadStateComponent,
  ],
  templateUrl: './onsite-registration.component.html',
  host: { '[class.as-typed]': 'asTyped()' },
  styleUrl: './onsite-registration.component.css',
})
export class OnsiteRegistrationComponent {
  readonly draft = model.required<RegistrationDraft>();
  readonly asTyped = input(false);
  readonly cancelHeader = input.required<string>();
  /** Whether a team member has this identity number: the server would take both for the same person. */
  readonly isTaken = input.required<(identityNumber: string) => boolean>();
  readonly registered = output<OnsiteTeamMember>();
  readonly cancelled = output();

  private readonly dialogs = inject(DialogsService);
  private readonly lead = issueNavigator();
  private readonly pending = inject(PendingPhotosService);
  private readonly questions = inject(QuestionsService);
  /**
   * Tells `registerCertificate` when this component goes away while its dialog is still open.
   */
  private readonly screen = inject(DestroyRef);
  private readonly toasts = inject(ToastsService);
  private readonly users = inject(UsersService);
  protected readonly photos = inject(PhotosService);

  protected readonly types = loadable(
    () => true,
    () => this.users.getRequestorCertificateTypes(),
  );

  protected readonly registerCertificate = action(
    async (begun: CertificateDraft) => {
      // Writes the unfinished certificate into the draft. It is stored once before the dialog
      // opens, so that the constructor finds it even if the user has typed nothing yet.
      const keep = (certificate: CertificateDraft) => this.patch({ certificate });
      keep(begun);
      const data = () => this.draft().certificate ?? begun;
      // The dialog closes with its screen and opens again with it, so that no entries are lost when the user has to sign in
      // again.
      const stayOpen = this.screen.onDestroy(() => void this.dialogs.close());
      const entry: CertificateEntry | undefined = await this.dialogs.open(CertModalComponent, { data, keep });
      // If the screen went away, the unfinished certificate has to stay in the draft. Going on
      // would set it to undefined, and the next instance would have nothing to reopen.
      if (this.screen.destroyed) return;
      // Unregisters the callback. Otherwise the end of the screen would call `close` once more for
      // each certificate entered before.
      stayOpen();
      const { certificates } = this.draft();
      // Without an entry the list stays the same, but the unfinished certificate is cleared in
      // both cases, so that the dialog doesn't open again by itself.
      this.patch({ certificate: undefined, certificates: entry ? [...certificates, entry] : certificates });
    },
    { overlay: false },
  );

  protected readonly delCertificateRecord = action(
    async (entry: CertificateEntry) => {
      const message = 'Are you sure you want to remove this certificate?';
      if (!(await this.questions.ask({ header: 'Remove Certificate', message }))) return;
      // The filter and the photo deletion below both work with what `latest` returns, not with the
      // entry that was passed in.
      const removed = this.pending.latest(entry);
      this.patch({
        certificates: this.draft().certificates.filter((other) => !isEquivalent(other, removed)),
      });
      // Not awaited: the certificate is already out of the draft, and the action needn't wait for
      // the deletion.
      void this.photos.deletePhoto(removed.imgUrl);
    },
    { overlay: false },
  );

  protected readonly takeOnsiteSelfie = action(async () => {
    const { fullName, identityNumber, identityPhoto, certificates } = this.draft();
    // The converted texts are used for the checks, the selfie and the record alike, so what is
    // checked is exactly what is registered.
    const full_name = this.written(fullName);
    const identity_number = this.written(identityNumber);
    const identity_number_image_url = identityPhoto?.url ?? '';
    const missing = missingEntries({ full_name, identity_number, identity_number_image_url });
    if (missing) {
      this.lead(missing);
      return void this.toasts.warning(missing.text, 3000);
    }
    // Compares the number as it will be registered: "e123k" is looked up as "E123K" unless
    // `asTyped` is set.
    if (this.isTaken()(identity_number)) {
      return void this.toasts.warning(`A person with the number ${identity_number} is already in the team`);
    }
    // A `UserError` ends in a warning and leaves `selfie` undefined, so the registration stops
    // below with the draft unchanged. Other errors go on to `action`.
    const selfie = await this.photos.takeSelfie(full_name).catch((thrown) => {
      if (!(thrown instanceof UserError)) throw thrown;
      void this.toasts.warning('The onsite registration failed. No photo captured...', 3000);
    });
    if (!selfie) return;
    // The certifications are built only now, because they take the identity number, which the user
    // can still change after adding a certificate.
    this.registered.emit(
      onsiteMember({
        full_name,
        identity_number,
        identity_number_image_url,
        team_member_image_url: selfie.url,
        certifications: certificates.map((entry) => certification(entry, identity_number)),
      }),
    );
  });

  protected readonly cancelNewMember = action(
    async () => {
      const message =
        'Are you sure you want to cancel this New Registration, you will lose your data entry if you continue!';
      if (await this.questions.ask({ header: this.cancelHeader(), message })) this.cancelled.emit();
    },
    { overlay: false },
  );

  constructor() {
    // A required input can't be read in the constructor, as it isn't bound yet. After the first
    // render, a certificate left in the draft by an earlier instance opens its dialog again.
    afterNextRender(() => {
      const { certificate } = this.draft();
      if (certificate) void this.registerCertificate(certificate);
    });
  }

  protected written(text: string): string {
    return this.asTyped() ? text : text.toUpperCase();
  }

  /**
   * Merges the changes into a new object, so that the model notices them and passes them to the
   * parent. A key that is present with undefined clears its field, which is how `certificate` is
   * reset.
   */
  protected patch(changed: Partial<RegistrationDraft>): void {
    this.draft.update((draft) => ({ ...draft, ...changed }));
  }
}
