import { DatePipe } from '@angular/common';
import { Component, inject, output, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { Failure } from '../core/api/failure';
import { action } from '../core/ui/action';
import { DialogsService } from '../core/ui/dialogs.service';
import { load } from '../core/ui/load';
import { QuestionsService } from '../core/ui/questions.service';
import { RetryComponent } from '../core/ui/retry.component';
import { StoredPhotoPipe } from '../core/ui/stored-photo.pipe';
import { ToastsService } from '../core/ui/toasts.service';
import { InputTrimDirective } from '../core/ui/trim.directive';
import { FaceRecognitionService } from '../photos/face-recognition.service';
import type { UploadResult } from '../photos/photo';
import { PhotoSlotComponent } from '../photos/photo-slot.component';
import { PhotosService } from '../photos/photos.service';
import { CertModalComponent } from './cert-modal.component';
import { certification, missingEntries, onsiteMember } from './field-team';
import type { CertificateEntry, OnsiteTeamMember } from './person';
import { UsersService } from './users.service';

/** Records somebody without an account. His selfie is the last thing taken, and registers him. */
@Component({
  selector: 'app-onsite-registration',
  imports: [DatePipe, InputTrimDirective, IonIcon, PhotoSlotComponent, RetryComponent, StoredPhotoPipe],
  templateUrl: './onsite-registration.component.html',
  styleUrl: './onsite-registration.component.css',
})
export class OnsiteRegistrationComponent {
  readonly registered = output<OnsiteTeamMember>();
  readonly cancelled = output();

  private readonly dialogs = inject(DialogsService);
  private readonly faces = inject(FaceRecognitionService);
  private readonly questions = inject(QuestionsService);
  private readonly toasts = inject(ToastsService);
  private readonly users = inject(UsersService);
  protected readonly photos = inject(PhotosService);

  protected readonly types = load(
    () => true,
    () => this.users.getRequestorCertificateTypes(),
  );
  protected readonly fullName = signal('');
  protected readonly identityNumber = signal('');
  protected readonly identityPhoto = signal<UploadResult | undefined>(undefined);
  protected readonly certificates = signal<CertificateEntry[]>([]);

  protected readonly registerCertificate = action(
    async (choice: HTMLSelectElement) => {
      const data = this.types.value()![choice.selectedIndex - 1];
      // The same type can be chosen again at once.
      choice.value = '';
      const entry: CertificateEntry | undefined = await this.dialogs.open(CertModalComponent, { data });
      if (entry) this.certificates.update((entries) => [...entries, entry]);
    },
    { overlay: false },
  );

  protected readonly delCertificateRecord = action(
    async (entry: CertificateEntry) => {
      const message = 'Are you sure you want to remove this certificate?';
      if (!(await this.questions.ask({ header: 'Remove Certificate', message }))) return;
      await this.photos.deleteEvidencePhotoByURL(entry.imgUrl);
      this.certificates.update((entries) => entries.filter((other) => other !== entry));
    },
    { overlay: false },
  );

  protected readonly takeOnsiteSelfie = action(async () => {
    const full_name = this.fullName();
    const identity_number = this.identityNumber();
    const identity_number_image_url = this.identityPhoto()?.url ?? '';
    const missing = missingEntries({ full_name, identity_number, identity_number_image_url });
    if (missing) return void this.toasts.warning(missing, 3000);
    const selfie = await this.faces.takePhotoForEvidenceUsingFile().catch((thrown) => {
      // A refusal has the server's own words.
      if (thrown instanceof Failure) throw thrown;
    });
    if (!selfie) {
      return void this.toasts.warning('The onsite registration failed. No photo captured...', 3000);
    }
    this.registered.emit(
      onsiteMember({
        full_name,
        identity_number,
        identity_number_image_url,
        team_member_image_url: selfie.url,
        certifications: this.certificates().map((entry) => certification(entry, identity_number)),
      }),
    );
  });

  protected readonly cancelNewMember = action(
    async () => {
      const message =
        'Are you sure you want to cancel this New Registration, you will lose your data entry if you continue!';
      if (await this.questions.ask({ header: 'Cancel Add On-site Team Member', message }))
        this.cancelled.emit();
    },
    { overlay: false },
  );
}
