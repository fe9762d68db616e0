/*
 * Shows a checklist's number, status and creation time in a list card and passes the card's opened
 * event on to the parent. What the parent puts inside goes above the creation time, except for the
 * buttons, which are projected into the card's own slot for actions.
 */
import { Component, booleanAttribute, input, output } from '@angular/core';
import { DateTextPipe } from '../core/ui/date-text.pipe';
import { ListCardComponent } from '../core/ui/list-card.component';

/** A checklist in a list. `next` says what a tap on it opens. The content adds details, and buttons marked `actions`. */
@Component({
  selector: 'app-checklist-card',
  imports: [DateTextPipe, ListCardComponent],
  template: `
    <app-list-card
      label="Id No:"
      [number]="checklist().checklist_number"
      [status]="checklist().checklist_status"
      [statusText]="checklist().checklist_status"
      [next]="next()"
      [yours]="yours()"
      (opened)="opened.emit()"
    >
      <ng-content />
      <p class="note">
        Created: <time>{{ checklist().created_at | dateText }}</time>
      </p>
      <ng-container ngProjectAs="[actions]"><ng-content select="[actions]" /></ng-container>
    </app-list-card>
  `,
})
export class ChecklistCardComponent {
  /**
   * Asks for these fields only, so rows of different lists fit, including completed assessments,
   * which have no status.
   */
  readonly checklist = input.required<{
    checklist_number: string;
    created_at: number;
    checklist_status?: string;
  }>();
  readonly next = input.required<string>();
  /**
   * The transform lets a bare attribute without a value count as true.
   */
  readonly yours = input(false, { transform: booleanAttribute });
  readonly opened = output();
}
