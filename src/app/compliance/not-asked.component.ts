import { Component, inject } from '@angular/core';
import { OpenChecklistService } from './open-checklist';

/** Stands where the items would be, and loads them again. */
@Component({
  selector: 'app-not-asked',
  template: `
    <section class="card centred">
      <p class="title">What is asked could not be loaded</p>
      <button class="secondary" [disabled]="open.loaded.loading()" (click)="open.loaded.reload()">
        Try again
      </button>
    </section>
  `,
})
export class NotAskedComponent {
  protected readonly open = inject(OpenChecklistService);
}
