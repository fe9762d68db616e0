import { Component, computed, inject, input } from '@angular/core';
import { DialogsService } from '../core/ui/dialogs.service';
import type { ObjectDetection } from './photo';
import { PhotoSquaresComponent } from './photo-squares.component';
import { RecognitionComponent } from './recognition.component';

/**
 * Evidence as a record holds it: its name, what was recognised on it, and its photos, which a tap enlarges. What is
 * put inside stands in place of the name. `app-photo-slot` is the one for forms.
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
    @if (shown().length) {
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
  /** What should be on the photo, and what stands over the enlarged one, if the name doesn't say it. */
  readonly object = input<string>();
  readonly title = input<string>();
  protected readonly shown = computed(() => [this.photos() ?? []].flat().filter((photo) => photo));
  protected readonly dialogs = inject(DialogsService);
}
