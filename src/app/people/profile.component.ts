import { Component, booleanAttribute, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { AuthService } from '../core/session/auth.service';
import { PermitType } from '../core/session/sign-in-record';
import { DialogsService } from '../core/ui/dialogs.service';
import { FaceRecognitionService } from '../photos/face-recognition.service';
import { FaceComponent } from './face.component';
import { type Person, faceOf } from './person';
import { ProfileModalComponent } from './profile-modal.component';
import { ROLE_TITLES } from './role-titles';

/**
 * Shows the signed-in user at the top of a role's screens; high-risk screens set `highRisk`. With `roleCode`, `person` and
 * `photo`, it shows a person on the permit instead, and a tap opens the certificates.
 */
@Component({
  selector: 'app-profile',
  imports: [FaceComponent, IonIcon],
  template: `
    <section class="card row" [class.who]="!roleCode()">
      <app-face [photo]="shown().photo" />
      <div>
        <p class="note">{{ title() }}</p>
        <p class="title">{{ shown().name }}</p>
        <p class="note">{{ shown().loginId }}</p>
      </div>
      @if (person()) {
        <button class="icon" aria-label="Certificates" (click)="viewCerts()">
          <ion-icon name="chevron-forward" />
        </button>
      }
    </section>
  `,
  styles: `
    .card {
      position: relative;
    }
    /* The whole card opens the certificates. */
    button::after {
      position: absolute;
      inset: 0;
      content: '';
    }
  `,
})
export class ProfileComponent {
  readonly roleCode = input<string>();
  readonly person = input<Person>();
  readonly photo = input<string>();
  /** Shows the photo with which the user is enrolled, and capitals in the login ID rather than in the name. */
  readonly highRisk = input(false, { transform: booleanAttribute });

  private readonly auth = inject(AuthService);
  private readonly dialogs = inject(DialogsService);
  private readonly faces = inject(FaceRecognitionService);

  protected readonly title = computed(() => ROLE_TITLES[this.roleCode() ?? this.auth.loginRole()]);
  protected readonly shown = computed(() => {
    if (this.roleCode()) {
      const person = this.person();
      return { photo: this.photo(), name: person?.full_name, loginId: person?.username };
    }
    const { user, permit_type } = this.auth.currentUserHR() ?? {};
    const name = user?.full_name;
    if (this.highRisk()) {
      return { photo: faceOf(user), name: name || user?.email, loginId: user?.username.toUpperCase() };
    }
    // Only confined-space work shows an email address in its original letters.
    const email = permit_type === PermitType.confinedSpace ? user?.email : user?.email?.toUpperCase();
    return {
      photo: this.faces.currentFaceImageUrl(),
      name: name?.toUpperCase() || email,
      loginId: user?.username,
    };
  });

  protected viewCerts(): void {
    const inputs = { data: this.person(), role: this.title(), img: this.photo() };
    void this.dialogs.open(ProfileModalComponent, inputs);
  }
}
