import { NgTemplateOutlet } from '@angular/common';
import { Component, input, output, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { isDocument } from '../core/ui/photo-viewer.component';
import { StoredPhotoPipe } from '../core/ui/stored-photo.pipe';

/**
 * Photos and documents as small squares. If `several` is set, they are numbered and on a line of their own. `tapped` emits the
 * index.
 */
@Component({
  selector: 'app-photo-squares',
  imports: [IonIcon, NgTemplateOutlet, StoredPhotoPipe],
  template: `
    @for (address of photos(); track $index) {
      @let name = 'See photo' + (several() ? ' ' + ($index + 1) : '') + ': ' + label();
      @if (alwaysOpen()) {
        <a
          class="square"
          role="button"
          tabindex="0"
          [attr.aria-label]="name"
          (click)="tapped.emit($index)"
          (keydown.enter)="tapped.emit($index)"
        >
          <ng-container [ngTemplateOutlet]="picture" [ngTemplateOutletContext]="{ address }" />
        </a>
      } @else {
        <button
          type="button"
          class="square"
          [attr.aria-label]="name"
          [disabled]="disabled()"
          (click)="tapped.emit($index)"
        >
          <ng-container [ngTemplateOutlet]="picture" [ngTemplateOutletContext]="{ address }" />
        </button>
      }
    }
    <ng-template #picture let-address="address">
      @if (isDocument(address)) {
        <ion-icon name="document-text-outline" />
      } @else if (broken().includes(address)) {
        <ion-icon name="warning-outline" />
      } @else {
        <img [src]="address | storedPhoto" alt="" (error)="broken.set([...broken(), address])" />
      }
    </ng-template>
  `,
  styles: `
    [name='warning-outline'] {
      color: var(--danger-text);
    }
    :host(.several) {
      display: flex;
      flex: 0 0 100%;
      flex-wrap: wrap;
      gap: 12px;
    }
  `,
  host: { '[class.several]': 'several()' },
})
export class PhotoSquaresComponent {
  readonly label = input.required<string>();
  readonly photos = input.required<string[]>();
  readonly several = input.required<boolean>();
  readonly disabled = input(false);
  /** A locked `<fieldset>` disables buttons. With this, the photos can still be enlarged. */
  readonly alwaysOpen = input(false);
  readonly tapped = output<number>();
  /** Photos that can't be loaded. They are marked, so that they aren't mistaken for evidence. */
  protected readonly broken = signal<string[]>([]);
  protected readonly isDocument = isDocument;
}
