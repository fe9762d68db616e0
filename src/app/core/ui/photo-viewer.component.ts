/*
 * Shows one photo or document in a modal, and picks the view from the address alone. The raw
 * address decides whether it is a document and whether it is still local, while the address that
 * `storedPhoto` returns is what gets displayed or opened. A photo that fails to load gives way to
 * a warning. The buttons below stay in each case, and tapping one closes the dialog.
 */
import { Component, inject, input, signal } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { LinksService } from '../device/links.service';
import { localPhotosIn } from '../local-photos';
import { StoredPhotoPipe } from './stored-photo.pipe';

/** Whether a file is a document and not a photo. Only the system's browser can show it. The address may be signed. */
export function isDocument(address: string): boolean {
  // The query is cut off first, so "scan.pdf?key=1" is tested as "scan.pdf" and counts as a
  // document. "a.JPG" doesn't, because case is ignored, and neither does an address without an
  // extension: it is tried as a photo.
  return /\.(?!jpe?g$|png$|heic$|webp$|gif$|svg$)[a-z]\w{1,9}$/i.test(address.split('?')[0]);
}

/** A dialog with a photo or document. */
@Component({
  selector: 'app-photo-viewer',
  imports: [StoredPhotoPipe],
  template: `
    @let source = address() | storedPhoto;
    @if (name()) {
      <p class="title wide">{{ name() }}</p>
    }
    @if (isDocument(address())) {
      @if (isLocal(address())) {
        <p class="note wide">This document can be opened once it is uploaded.</p>
      } @else {
        <button class="link wide" (click)="links.open(source!)">Open document</button>
      }
    } @else if (broken()) {
      <p class="warning wide">The photo could not be loaded</p>
    } @else {
      <a
        class="wide"
        role="button"
        tabindex="0"
        [class.large]="isLarge()"
        [attr.aria-pressed]="isLarge()"
        (click)="isLarge.set(!isLarge())"
        (keydown.enter)="isLarge.set(!isLarge())"
      >
        <img [src]="source" [alt]="name() || 'Photo'" (error)="broken.set(true)" />
      </a>
    }
    @for (choice of choices(); track choice) {
      <button class="secondary" (click)="modals.dismiss(choice)">{{ choice }}</button>
    }
    <button class="primary wide" (click)="modals.dismiss()">OK</button>
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: 1fr 1fr;
      gap: 12px;
      padding: 16px;
    }
    .link {
      display: grid;
      place-items: center;
    }
    .wide {
      grid-column: 1 / -1;
    }
    a {
      max-height: 60vh;
      overflow: auto;
      border-radius: 2px;
    }
    img {
      display: block;
      width: 100%;
      max-height: min(60vh, 100%);
      object-fit: contain;
    }
    .large img {
      width: 250%;
      max-width: none;
      max-height: none;
    }
  `,
})
export class PhotoViewerComponent {
  readonly address = input.required<string>();
  readonly name = input('');
  /** Further buttons. The dialog's result is the one that was tapped. */
  readonly choices = input<string[]>([]);
  /**
   * Set by the image's error event.
   */
  protected readonly broken = signal(false);
  /** A tap enlarges the photo, so that a letter can be read. */
  protected readonly isLarge = signal(false);
  protected readonly isDocument = isDocument;
  /**
   * Such a document gets a note in place of the button that opens it.
   */
  protected readonly isLocal = (address: string) => localPhotosIn(address).length > 0;
  protected readonly links = inject(LinksService);
  /**
   * OK dismisses without data, which tells it apart from a choice.
   */
  protected readonly modals = inject(ModalController);
}
