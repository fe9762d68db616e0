/*
 * Collects a period and a division, asks the server for the eligible assessments, and hands them
 * to the selection dialog. Each input patches the draft, and `missing` works out from it, together
 * with the resolved division, what is still to be entered. The button stays disabled until nothing
 * is missing, and `find` relies on that when it reads the values without checking them again.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { AuthService } from '../../core/session/auth.service';
import { tenantOf } from '../../core/session/sign-in-record';
import { action } from '../../core/ui/action';
import { DateFieldComponent } from '../../core/ui/date-field.component';
import { DialogsService } from '../../core/ui/dialogs.service';
import { formDraft } from '../../core/ui/form-draft';
import { issueAt } from '../../core/ui/form-issue';
import { MissingComponent } from '../../core/ui/missing.component';
import { OverlayService } from '../../core/ui/overlay.service';
import {
  type ChosenIds,
  DivisionCascadeComponent,
  type DivisionChoice,
  INCOMPLETE,
  NOTHING_CHOSEN,
} from '../../places/division-cascade.component';
import { ChecklistCmService } from '../checklist-cm.service';
import { SelectQasComponent } from './select-qas.component';

/** The completed assessments that the inspector looks for. */
interface Filter {
  /**
   * Null, undefined and 0 all count as not entered.
   */
  from?: number | null;
  to?: number | null;
  division: ChosenIds;
}

/** Finds completed assessments by days and division, and lets the inspector choose among them. */
@Component({
  selector: 'app-qa-selection',
  imports: [DateFieldComponent, DivisionCascadeComponent, MissingComponent],
  template: `
    <section class="card">
      <app-date-field
        offersToday
        label="Start Date"
        [value]="filter().from"
        (valueChange)="enter({ from: $event })"
      />
      <app-date-field
        offersToday
        label="End Date"
        [value]="filter().to"
        (valueChange)="enter({ to: $event })"
      />
      <app-division-cascade
        [chosen]="filter().division"
        (chosenChange)="enter({ division: $event })"
        (choice)="division.set($event)"
      />
    </section>
    <div class="staying">
      <app-missing [issue]="missing()" />
      <button class="primary" [disabled]="!!missing() || find.busy()" (click)="find()">Filter</button>
    </div>
  `,
  styles: `
    :host:not([hidden]) {
      display: contents;
    }
  `,
})
export class QaSelectionComponent {
  private readonly auth = inject(AuthService);
  private readonly checklists = inject(ChecklistCmService);
  private readonly dialogs = inject(DialogsService);
  private readonly overlays = inject(OverlayService);
  /** A draft, so that the filter is still there after the inspector has read one of the assessments. */
  protected readonly filter = formDraft<Filter>({
    form: 'qa-selection',
    recordId: '',
    fromRecord: () => ({ division: NOTHING_CHOSEN }),
  });
  protected readonly enter = this.filter.patch;
  /**
   * The complete choice, as the cascade reports it. The draft keeps only the chosen ids, so after
   * a return to this page the filter stays incomplete until the cascade has reported the choice
   * again.
   */
  protected readonly division = signal<DivisionChoice | undefined>(undefined);

  /**
   * Reports one issue at a time, in the order of the fields on the screen: start, end, then
   * division.
   */
  protected readonly missing = computed(() => {
    const { from, to } = this.filter();
    if (!from) return issueAt('Start Date');
    if (!to) return issueAt('End Date');
    return this.division() ? undefined : INCOMPLETE;
  });

  protected readonly find = action(
    async () => {
      const { from, to } = this.filter();
      // Defined here, because the button is disabled while `missing` reports an incomplete
      // division.
      const { division_id, values } = this.division()!;
      // The end is moved to the last millisecond of its day in local time, so that the day itself
      // is included: an end of 5 March, 00:00 becomes 5 March, 23:59:59.999. Of the division's
      // values, only the last one is sent.
      const found = await this.overlays.during(() =>
        this.checklists.getEligibleQa(
          tenantOf(this.auth.currentUserHR()!.user),
          from!,
          new Date(to!).setHours(23, 59, 59, 999),
          division_id,
          values.at(-1)!._id,
        ),
      );
      // The overlay covers only the search above, and is over before the dialog opens. An empty
      // result opens it too, and it then says that no items were found.
      await this.dialogs.open(SelectQasComponent, { data: found });
    },
    { overlay: false },
  );
}
