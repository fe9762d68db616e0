/*
 * Shows one person's photo, role, names and certificates in a dialog, entirely from the inputs
 * passed when it is opened. It loads nothing itself and returns no result on closing.
 */
import { TitleCasePipe } from '@angular/common';
import { Component, inject, input } from '@angular/core';
import { DialogsService } from '../core/ui/dialogs.service';
import { ScreenComponent } from '../core/ui/screen.component';
import { FaceComponent } from './face.component';
import { type Person, presentIn } from './person';

/** Shows a person on a permit, with the certificates. */
@Component({
  selector: 'app-profile-modal',
  imports: [FaceComponent, ScreenComponent, TitleCasePipe],
  template: `
    <app-screen heading="Field Team Profile">
      <section class="card person">
        <app-face [photo]="img()" />
        <p class="title">{{ role() }}</p>
        <p>Name: {{ data().full_name }}</p>
        <p>Username: {{ data().username }}</p>
      </section>
      <section class="card">
        <h2 class="title">Certificates</h2>
        @for (certificate of presentIn(data().certificates); track certificate) {
          <div class="row">
            <div>
              <p class="title">{{ certificate.certificate_type_name }}</p>
              <p>Expiry Date: {{ certificate.expire_date }}</p>
              <p>Status: {{ certificate.status | titlecase }}</p>
            </div>
          </div>
        }
      </section>
      <div class="footer" footer>
        <button class="primary" (click)="dialogs.close()">Close</button>
      </div>
    </app-screen>
  `,
  styles: `
    app-face {
      --size: 120px;
    }
    .person {
      align-items: center;
      text-align: center;
    }
  `,
})
export class ProfileModalComponent {
  readonly data = input.required<Person>();
  /**
   * The title as it is shown, not a role code: `ProfileComponent` passes the text it has already
   * looked up.
   */
  readonly role = input('');
  readonly img = input<string>();
  /**
   * Templates reach only members of the class, hence this field. It turns a missing certificate
   * list into an empty one and drops null entries, whose fields the template would otherwise fail
   * to read.
   */
  protected readonly presentIn = presentIn;
  protected readonly dialogs = inject(DialogsService);
}
