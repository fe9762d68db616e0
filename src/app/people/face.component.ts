import { Component, input, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { StoredPhotoPipe } from '../core/ui/stored-photo.pipe';

/** A person's photo in a circle. If there is none, or it can't be loaded, an icon is shown. `--size` is the width. */
@Component({
  selector: 'app-face',
  imports: [IonIcon, StoredPhotoPipe],
  template: `
    @let address = photo() | storedPhoto;
    @if (address && address !== broken()) {
      <img [src]="address" alt="" (error)="broken.set(address)" />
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
  protected readonly broken = signal<string | undefined>(undefined);
}
