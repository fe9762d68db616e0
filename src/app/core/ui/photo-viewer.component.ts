import { Component, inject, input } from '@angular/core';
import { ModalController } from '@ionic/angular';
import { StoredPhotoPipe } from './stored-photo.pipe';

/** One picture, as large as the screen allows. */
@Component({
  selector: 'app-photo-viewer',
  imports: [StoredPhotoPipe],
  template: `
    <img [src]="address() | storedPhoto" [alt]="name()" />
    @for (choice of choices(); track choice) {
      <button class="secondary" (click)="modals.dismiss(choice)">{{ choice }}</button>
    }
    <button class="primary" (click)="modals.dismiss()">OK</button>
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: 1fr 1fr;
      gap: 12px;
      padding: 16px;
    }
    img,
    .primary {
      grid-column: 1 / -1;
    }
    img {
      width: 100%;
      max-height: 60vh;
      object-fit: contain;
      border-radius: 2px;
    }
  `,
})
export class PhotoViewerComponent {
  readonly address = input.required<string>();
  readonly name = input('Photo');
  /** Closes with one of these, or with nothing. */
  readonly choices = input<string[]>([]);
  protected readonly modals = inject(ModalController);
}
