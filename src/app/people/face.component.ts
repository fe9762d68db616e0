import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { StoredPhotoPipe } from '../core/ui/stored-photo.pipe';

/** Somebody's photo as a circle; a drawn person while there is none. `--size` is its width. */
@Component({
  selector: 'app-face',
  imports: [IonIcon, StoredPhotoPipe],
  template: `
    @if (photo() | storedPhoto; as address) {
      <img [src]="address" alt="" />
    } @else {
      <ion-icon name="person" />
    }
  `,
  styles: `
    :host {
      flex: none;
      display: grid;
      place-items: center;
      width: var(--size, 60px);
      height: var(--size, 60px);
      overflow: hidden;
      border-radius: 50%;
      background: var(--tint);
      color: #8fa3c4;
      font-size: calc(var(--size, 60px) / 2);
    }
    img {
      width: 100%;
      height: 100%;
      object-fit: cover;
    }
  `,
})
export class FaceComponent {
  readonly photo = input<string>();
}
