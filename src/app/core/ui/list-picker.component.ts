/*
 * Lets the user pick one of several entries of any type, without knowing what an entry is. The
 * caller passes the entries with two functions: one turns an entry into the texts and photo to
 * show, the other handles a tap on a photo. A tap elsewhere on a card dismisses the modal with
 * that entry as its data, while "Done" dismisses it without data, so the caller must expect
 * `undefined`.
 */
import { Component, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { ModalController } from '@ionic/angular/modal-controller';
import { ScreenComponent } from './screen.component';
import { StoredPhotoPipe } from './stored-photo.pipe';

/** How the list shows an entry. */
export interface PickerRow {
  title: string | null;
  /**
   * Null or undefined leaves the line blank.
   */
  note?: string | null;
  /** A tap on the photo enlarges it, and doesn't choose the entry. */
  photo?: string;
}

/** A dialog with the entries that a search found; a tap chooses one. Opened by `choose` of `DialogsService`. */
@Component({
  selector: 'app-list-picker',
  imports: [IonIcon, ScreenComponent, StoredPhotoPipe],
  template: `
    <app-screen [heading]="heading()">
      @for (entry of entries(); track entry) {
        @let shown = row()(entry);
        <div class="card row">
          @if (shown.photo; as photo) {
            <button class="square" [attr.aria-label]="'See photo: ' + shown.title" (click)="see()(photo)">
              <img [src]="photo | storedPhoto" alt="" />
            </button>
          }
          <button class="row" (click)="modals.dismiss(entry)">
            <span>
              <span class="title">{{ shown.title }}</span>
              <span class="note">{{ shown.note }}</span>
            </span>
            <ion-icon name="chevron-forward" />
          </button>
        </div>
      } @empty {
        <p class="card">No items found</p>
      }
      <div class="footer" footer>
        <button class="secondary" (click)="modals.dismiss()">Done</button>
      </div>
    </app-screen>
  `,
  styles: `
    .card {
      position: relative;
    }
    .row > .row {
      flex: 1;

      /* The whole card chooses the entry, except its photo. */
      &::after {
        position: absolute;
        inset: 0;
        content: '';
      }
    }
    .square {
      z-index: 1;
    }
  `,
})
export class ListPickerComponent<Entry> {
  readonly heading = input.required<string>();
  /**
   * Tracked by identity, so new objects with the same content get new cards. An empty array shows
   * "No items found".
   */
  readonly entries = input.required<Entry[]>();
  /**
   * Called in the template whenever it is checked, so it must be quick and change nothing.
   */
  readonly row = input.required<(entry: Entry) => PickerRow>();
  /**
   * Gets `photo` as `row` returned it, before the pipe. Its result is ignored and the dialog stays
   * open.
   */
  readonly see = input.required<(photo: string) => unknown>();
  protected readonly modals = inject(ModalController);
}
