import { Component, model, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';

/** Where the stand-by person certifies the tools. `agreedAt` is when he did, in whole seconds. */
@Component({
  selector: 'app-sskl',
  imports: [IonIcon],
  template: `
    <button type="button" class="row" [attr.aria-expanded]="open()" (click)="open.set(!open())">
      <span class="title">SSKL Confirmation</span>
      @if (agreedAt()) {
        <img src="assets/sskl.svg" alt="Agreed" />
      } @else {
        <ion-icon name="chevron-forward" />
      }
    </button>
    @if (open()) {
      <div>
        <img src="assets/sskl.svg" alt="" />
        <p>Certified and meets the specification of Kavrena Berhad.</p>
      </div>
      <button type="button" class="secondary" (click)="agree()">Agree</button>
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: 12px;
    }
    div {
      display: flex;
      align-items: center;
      gap: 12px;
    }
    img {
      width: 64px;
    }
  `,
})
export class SsklComponent {
  readonly agreedAt = model<number>();
  protected readonly open = signal(false);

  protected agree(): void {
    this.agreedAt.set(Math.floor(Date.now() / 1000) * 1000);
    this.open.set(false);
  }
}
