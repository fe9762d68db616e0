import { Component, input, model, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';

/**
 * Where the user certifies tools: by default those of the SSKL, or those of another checklist with this `name` and `picture`.
 * `agreedAt` is the time of that, in whole seconds. The text can also be opened in a disabled `<fieldset>`.
 */
@Component({
  selector: 'app-sskl',
  imports: [IonIcon],
  template: `
    <details [open]="open()" (toggle)="open.set(details.open)" #details>
      <summary class="row" role="button" [attr.aria-expanded]="open()">
        <span class="title">{{ name() }}</span>
        @if (agreedAt()) {
          <img [src]="picture()" alt="Agreed" />
        } @else {
          <ion-icon name="chevron-forward" />
        }
      </summary>
      <div>
        <img [src]="picture()" alt="" />
        <p>Certified and meets the specification of Kavrena Berhad.</p>
      </div>
      <button type="button" class="secondary" (click)="agree()">Agree</button>
    </details>
  `,
  styles: `
    :host {
      display: block;
    }
    summary {
      min-height: 44px;
    }
    div {
      display: flex;
      align-items: center;
      gap: 12px;
      margin-block: 12px;
    }
    img {
      width: 64px;
    }
  `,
})
export class SsklComponent {
  readonly name = input('SSKL Confirmation');
  readonly picture = input('assets/sskl.svg');
  readonly agreedAt = model<number>();
  protected readonly open = signal(false);

  protected agree(): void {
    this.agreedAt.set(Math.floor(Date.now() / 1000) * 1000);
    this.open.set(false);
  }
}
