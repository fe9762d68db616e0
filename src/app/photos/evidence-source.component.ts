/*
 * Offers a fixed set of sources as buttons and closes the dialog with the `from` value of the
 * tapped one, so whoever opened it works with that value and not with the visible name.
 */
import { Component, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { DialogsService } from '../core/ui/dialogs.service';
import type { PhotoOptions } from './photos.service';

/**
 * Tapping 'Gallery', for example, closes with 'library'. Each `from` must be unique, because the
 * template tracks the buttons by it. The grid has three columns, so a fourth entry would start a
 * second row.
 */
const SOURCES: { from: NonNullable<PhotoOptions['from']>; name: string; icon: string }[] = [
  { from: 'camera', name: 'Camera', icon: 'camera-outline' },
  { from: 'library', name: 'Gallery', icon: 'images-outline' },
  { from: 'files', name: 'Document', icon: 'document-text-outline' },
];

/** Asks the user where evidence comes from: the camera, the gallery or a document. */
@Component({
  selector: 'app-evidence-source',
  imports: [IonIcon],
  template: `
    <h2 class="title">Take Picture</h2>
    <div>
      @for (source of sources; track source.from) {
        <button class="secondary" (click)="dialogs.close(source.from)">
          <ion-icon [name]="source.icon" />{{ source.name }}
        </button>
      }
    </div>
  `,
  styles: `
    :host {
      display: grid;
      gap: 16px;
      padding: 16px;
    }
    div {
      display: grid;
      grid-template-columns: repeat(3, 1fr);
      gap: 8px;
    }
    button {
      gap: 6px;
      padding: 16px 2px;
      font-size: 0.875rem;
    }
    ion-icon {
      font-size: 1.75rem;
    }
  `,
})
export class EvidenceSourceComponent {
  protected readonly dialogs = inject(DialogsService);
  protected readonly sources = SOURCES;
}
