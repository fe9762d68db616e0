import { Component, computed, inject, input } from '@angular/core';
import { PendingPhotosService } from './pending-photos.service';

/** Shows how far the photos in a draft, or in a part of one, are uploaded. Empty once the server has them all. */
@Component({
  selector: 'app-upload-state',
  template: `
    @if (photo(); as photo) {
      @if (photo.refusal) {
        <p class="warning">{{ photo.refusal }}</p>
      } @else if (photo.hasFailed) {
        <button type="button" class="link" (click)="pending.retry()">Not uploaded yet. Retry</button>
      } @else {
        <p class="note" role="status">Uploading...</p>
      }
    }
  `,
  styles: `
    /* Above a label whose whole line reacts to taps. */
    .link {
      position: relative;
      z-index: 1;
      padding: 0;
      font-size: 0.875rem;
      font-weight: 600;
      text-align: start;
    }
  `,
})
export class UploadStateComponent {
  readonly of = input.required<unknown>();
  protected readonly pending = inject(PendingPhotosService);
  protected readonly photo = computed(() => this.pending.pendingIn(this.of()).at(0));
}
