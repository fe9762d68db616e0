/*
 * Picks one phone number to show and to call: the person's own if there is a valid one, otherwise
 * the office's if that is allowed. The text, the button and the call use the same two computed
 * values, so the number shown is the one called.
 */
import { Component, booleanAttribute, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { LinksService } from '../core/device/links.service';
import { isPhoneNumber } from '../core/phone-number';
import { AuthService } from '../core/session/auth.service';
import { SETTINGS } from '../core/settings';
import { action } from '../core/ui/action';
import { type Person, nameOf } from './person';

/**
 * A person's phone number, with a button that calls it unless the person is the signed-in user. With `orOffice`, the office's
 * number is the fallback.
 */
@Component({
  selector: 'app-contact',
  imports: [IonIcon],
  template: `
    <div class="row">
      <div>
        <p class="note">Contact No.</p>
        <p class="title">{{ own() || (office() ? office() + ' (office)' : 'Not recorded') }}</p>
      </div>
      @if ((own() || office()) && person()._id !== me) {
        <button
          type="button"
          class="icon"
          [attr.aria-label]="'Call ' + (own() ? nameOf(person()) : 'the office')"
          (click)="call()"
        >
          <ion-icon name="call" />
        </button>
      }
    </div>
  `,
})
export class ContactComponent {
  private readonly links = inject(LinksService);
  private readonly settings = inject(SETTINGS);
  protected readonly me = inject(AuthService).currentUserHR()?.user._id;
  protected readonly nameOf = nameOf;
  readonly person = input.required<Person>();
  readonly orOffice = input(false, { transform: booleanAttribute });
  /**
   * `contact_num` wins if both are valid; if neither is, the result is undefined.
   */
  protected readonly own = computed(() =>
    [this.person().contact_num, this.person().user_number].find(isPhoneNumber),
  );
  /**
   * The empty text counts as no number: without an own number, the template then shows "Not
   * recorded" and no button, so `call` isn't reached without a number.
   */
  protected readonly office = computed(() => (this.orOffice() ? this.settings.fallbackPhoneNumber : ''));
  protected readonly call = action(() => this.links.call(this.own() || this.office()), { overlay: false });
}
