/*
 * Tells the user that the questions are missing and offers to refresh the open checklist. The
 * button is disabled during the refresh, so a second one can't be started meanwhile.
 */
import { Component, inject } from '@angular/core';
import { action } from '../core/ui/action';
import { OpenChecklistService } from './open-checklist';

/** Stands where the items would be, and loads them again. */
@Component({
  selector: 'app-not-asked',
  template: `
    <section class="card centred">
      <p class="title">The checklist's questions couldn't be loaded</p>
      <button class="secondary" [disabled]="retry.busy()" (click)="retry()">Try again</button>
    </section>
  `,
})
export class NotAskedComponent {
  private readonly open = inject(OpenChecklistService);
  protected readonly retry = action(() => this.open.refresh(), { overlay: false });
}
