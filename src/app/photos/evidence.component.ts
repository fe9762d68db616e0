import { Component, computed, inject, input } from '@angular/core';
import { DialogsService } from '../core/ui/dialogs.service';
import type { ObjectDetection } from './photo';
import { PhotoSquaresComponent } from './photo-squares.component';
import { RecognitionComponent } from './recognition.component';

/**
 * Evidence in a record: its name, what was recognised on it, and its photos, which a tap enlarges. Content that is put inside
 * replaces the name. Forms use `app-photo-slot`.
 */
@Component({
  selector: 'app-evidence',
  imports: [PhotoSquaresComponent, RecognitionComponent],
  template: `
    <div class="text">
      <ng-content>
        <p class="title">{{ label() }}</p>
      </ng-content>
      @if (shown().length) {
        <app-recognition [found]="found()" [name]="object() || label()" />
      }
    </div>
    @for (version of shown().length ? [version()] : []; track version) {
      <app-photo-squares
        [label]="label()"
        [photos]="shown()"
        [several]="shown().length > 1"
        (tapped)="dialogs.popupImage(shown()[$event], title() || label())"
      />
    }
  `,
  styleUrl: './photo-slot.component.css',
})
export class EvidenceComponent {
  readonly label = input.required<string>();
  /** One address or several, as the record has them. */
  readonly photos = input<string | string[] | null>();
  readonly found = input<ObjectDetection[] | null>();
  /** What should be on the photo, and the title of the enlarged photo. The default for both is the label. */
  readonly object = input<string>();
  readonly title = input<string>();
  /**
   * The photos are loaded anew whenever this changes. Otherwise, the browser would show the earlier photo until a new one has
   * loaded, and a photo that failed would stay missing.
   */
  readonly version = input<unknown>();
  protected readonly shown = computed(() => [this.photos() ?? []].flat().filter((photo) => photo));
  protected readonly dialogs = inject(DialogsService);
}
