import { Component, computed, inject, input } from '@angular/core';
import { DialogsService } from '../core/ui/dialogs.service';
import { StoredPhotoPipe } from '../core/ui/stored-photo.pipe';
import type { ObjectDetection } from './photo';
import { RecognitionComponent } from './recognition.component';

/**
 * Evidence as a record holds it: its name, what was recognised on it, and its photos, which a tap enlarges. What is
 * put inside stands in place of the name. `app-photo-slot` is the one for forms.
 */
@Component({
  selector: 'app-evidence',
  imports: [RecognitionComponent, StoredPhotoPipe],
  template: `
    <div class="text">
      <ng-content>
        <p class="title">{{ label() }}</p>
      </ng-content>
      @if (shown().length) {
        <app-recognition [found]="found()" [name]="label()" />
      }
    </div>
    @if (shown().length) {
      <div [class.strip]="shown().length > 1">
        @for (photo of shown(); track $index) {
          <button
            type="button"
            class="square"
            [attr.aria-label]="'See photo: ' + label()"
            (click)="dialogs.popupImage(photo, label())"
          >
            <img [src]="photo | storedPhoto" alt="" />
          </button>
        }
      </div>
    }
  `,
  styleUrl: './photo-slot.component.css',
})
export class EvidenceComponent {
  readonly label = input.required<string>();
  /** One address or several, as the record has them. */
  readonly photos = input<string | string[] | null>();
  readonly found = input<ObjectDetection[] | null>();
  protected readonly shown = computed(() => [this.photos() ?? []].flat().filter((photo) => photo));
  protected readonly dialogs = inject(DialogsService);
}
