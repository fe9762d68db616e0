import { Component, inject, input } from '@angular/core';
import { ModalController } from '@ionic/angular';

/** One picture, as large as the screen allows. */
@Component({
  selector: 'app-photo-viewer',
  template: `
    <img [src]="address()" [alt]="name()" />
    <button class="primary" (click)="modals.dismiss()">OK</button>
  `,
  styles: `
    :host {
      display: grid;
      gap: 12px;
      padding: 16px;
    }
    img {
      width: 100%;
      max-height: 70vh;
      object-fit: contain;
      border-radius: 2px;
    }
  `,
})
export class PhotoViewerComponent {
  readonly address = input.required<string>();
  readonly name = input('Photo');
  protected readonly modals = inject(ModalController);
}
