import { Component, inject } from '@angular/core';
import { action } from '../core/ui/action';
import { OpenChecklistService } from './open-checklist';

/** Shown in place of the items if the questions couldn't be loaded, with a button to retry. */
@Component({
  selector: 'app-questions-error',
  template: `
    <section class="card centred">
      <p class="title">The checklist's questions couldn't be loaded</p>
      <button class="secondary" [disabled]="retry.busy()" (click)="retry()">Try again</button>
    </section>
  `,
})
export class QuestionsErrorComponent {
  private readonly open = inject(OpenChecklistService);
  protected readonly retry = action(() => this.open.refresh(), { overlay: false });
}
