import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { LinksService } from '../core/device/links.service';
import { AuthService } from '../core/session/auth.service';
import { action } from '../core/ui/action';
import { type Person, nameOf } from './person';

/** Somebody's phone number, with a button that calls him where he has one; nobody calls himself. */
@Component({
  selector: 'app-contact',
  imports: [IonIcon],
  template: `
    <div class="row">
      <div>
        <p class="note">Contact No.</p>
        <p class="title">{{ number() || 'Not recorded' }}</p>
      </div>
      @if (number() && person()._id !== me) {
        <button type="button" class="icon" [attr.aria-label]="'Call ' + nameOf(person())" (click)="call()">
          <ion-icon name="call" />
        </button>
      }
    </div>
  `,
})
export class ContactComponent {
  private readonly links = inject(LinksService);
  protected readonly me = inject(AuthService).currentUserHR()?.user._id;
  protected readonly nameOf = nameOf;
  readonly person = input.required<Person>();
  protected readonly number = computed(() => this.person().contact_num || this.person().user_number);
  protected readonly call = action(() => this.links.call(this.number()), { overlay: false });
}
