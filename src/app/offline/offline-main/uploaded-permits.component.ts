/*
 * Shows uploaded permits of one kind, with open and ended ones treated differently. Each open
 * permit gets a group of its own, with contacts, a call button and an "OK" that dismisses it
 * through the shared service. Ended permits need no action, so their names are joined in a single
 * line. Both lists are computed from the service's signals and the `kind` input, so they follow
 * changes in either.
 */
import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { LinksService } from '../../core/device/links.service';
import { isPhoneNumber } from '../../core/phone-number';
import { SETTINGS } from '../../core/settings';
import { action } from '../../core/ui/action';
import { type OfflineKind, kindOf } from '../../offline-store/offline-permit';
import { type UploadedPermit, UploadedPermitsService } from '../../offline-store/uploaded-permits.service';
import { ROLE_TITLES } from '../../people/role-titles';

/** Lists the permits that are on the server now, and whom to contact about those that are still open. */
@Component({
  selector: 'app-uploaded-permits',
  imports: [IonIcon],
  template: `
    @if (open().length) {
      <section class="card" role="status">
        <div>
          <h2 class="title">On the server now</h2>
          <p class="note">
            Uploaded while open. You can’t close these here any more: contact the Permit Issuer.
          </p>
        </div>
        @for (permit of open(); track permit._id) {
          <div role="group" [attr.aria-label]="permit.name">
            <div class="row">
              <p class="title">{{ permit.name }}</p>
              @let hasNumber = isPhoneNumber(permit.phone);
              @if (hasNumber || office) {
                <button
                  class="icon"
                  [attr.aria-label]="'Call ' + (hasNumber ? permit.supervisor : 'the office')"
                  [disabled]="call.busy()"
                  (click)="call(hasNumber ? permit.phone! : office)"
                >
                  <ion-icon name="call" />
                </button>
              }
              <button class="secondary" (click)="uploaded.dismiss(permit._id)">OK</button>
            </div>
            @for (contact of contactsOf(permit); track contact) {
              <p class="note">{{ contact }}</p>
            }
          </div>
        }
      </section>
    }
    @if (ended()) {
      <p class="good" role="status"><ion-icon name="checkmark-circle" /> On the server now: {{ ended() }}</p>
    }
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class UploadedPermitsComponent {
  private readonly links = inject(LinksService);
  protected readonly uploaded = inject(UploadedPermitsService);
  protected readonly isPhoneNumber = isPhoneNumber;
  /**
   * Called when a permit has no usable phone number. If this is empty as well, the template leaves
   * the call button out.
   */
  protected readonly office = inject(SETTINGS).fallbackPhoneNumber;
  readonly kind = input.required<OfflineKind>();
  /**
   * An arrow function in a field, so that `this` survives when `filter` receives it. It reads
   * `kind` only when it runs: a required input throws if it is read before the parent has set it.
   */
  private readonly isOfKind = (permit: UploadedPermit) => kindOf(permit) === this.kind();
  protected readonly open = computed(() => this.uploaded.open().filter(this.isOfKind));
  /**
   * Two ended permits named A and B give "A, B". With none, the result is an empty string, which
   * hides the whole line in the template.
   */
  protected readonly ended = computed(() =>
    this.uploaded
      .ended()
      .filter(this.isOfKind)
      .map(({ name }) => name)
      .join(', '),
  );

  /**
   * A missing contact becomes an empty array, which `flat` removes. A permit with an issuer but no
   * supervisor thus gives one line, not a blank second one.
   */
  protected contactsOf({ issuer, supervisor, phone }: UploadedPermit): string[] {
    return [
      issuer ? `${ROLE_TITLES.PI}: ${issuer}` : [],
      supervisor ? `${ROLE_TITLES.SUPERVISOR}: ${supervisor}, ${phone}` : [],
    ].flat();
  }

  /**
   * One action serves all the buttons, so while a call is being started, `busy` disables every one
   * of them.
   */
  protected readonly call = action((number: string) => this.links.call(number), { overlay: false });
}
