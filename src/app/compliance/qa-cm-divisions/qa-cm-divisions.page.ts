/*
 * Records where the site is, as one step in filling in a checklist. The state and the division are
 * entered separately into a draft tied to the checklist's id, and `missing` names the first one
 * that is incomplete. `next` stores the place on the server, reloads the checklist, drops the
 * draft and opens the following step, in that order.
 */
import { TitleCasePipe } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { AuthService } from '../../core/session/auth.service';
import { tenantOf } from '../../core/session/sign-in-record';
import { action } from '../../core/ui/action';
import { formDraft } from '../../core/ui/form-draft';
import { FormEndComponent } from '../../core/ui/form-end.component';
import { issueAt } from '../../core/ui/form-issue';
import { loadable } from '../../core/ui/loadable';
import { RetryComponent } from '../../core/ui/retry.component';
import {
  type ChosenIds,
  DivisionCascadeComponent,
  type DivisionChoice,
  INCOMPLETE,
  NOTHING_CHOSEN,
} from '../../places/division-cascade.component';
import { ChecklistScreenComponent } from '../../records/checklist-screen.component';
import { ChecklistCmService } from '../checklist-cm.service';
import { OpenChecklistService } from '../open-checklist';

/** The state and division of the site. */
@Component({
  selector: 'app-qa-cm-divisions',
  imports: [
    ChecklistScreenComponent,
    DivisionCascadeComponent,
    FormEndComponent,
    RetryComponent,
    TitleCasePipe,
  ],
  template: `
    <app-checklist-screen heading="Divisions" [about]="open.name()">
      <section class="card">
        <label>
          State
          <select #state [disabled]="!states.value()" (change)="enter({ stateId: state.value })">
            <option value="">{{ states.isLoading() ? 'Please wait...' : 'Select State' }}</option>
            @for (offered of states.value(); track offered._id) {
              <option [value]="offered._id" [selected]="offered._id === place().stateId">
                {{ offered.name | titlecase }}
              </option>
            }
          </select>
        </label>
        <app-retry [of]="states" />
        <app-division-cascade
          [chosen]="place().division"
          (chosenChange)="enter({ division: $event })"
          (choice)="division.set($event)"
        />
      </section>
      <app-form-end footer [missing]="missing()" [busy]="next.busy()" (goOn)="next()"> Next </app-form-end>
    </app-checklist-screen>
  `,
})
export class QaCmDivisionsPage {
  private readonly auth = inject(AuthService);
  private readonly checklists = inject(ChecklistCmService);
  protected readonly open = inject(OpenChecklistService);
  /**
   * Fixed when the page is created, so the draft and the update concern the same checklist
   * throughout.
   */
  private readonly id = this.open.current.record._id;

  protected readonly states = loadable(
    () => true,
    async () => {
      const states = await this.checklists.getStates(tenantOf(this.auth.currentUserHR()!.user));
      // Sorts by the names as the server spells them, before the template changes their case.
      // Capitals come before small letters in this comparison: "Perak" precedes "johor", because
      // the code of P is 80 and that of j is 106.
      return states.sort((one, other) => (one.name < other.name ? -1 : 1));
    },
  );
  protected readonly place = formDraft<{ stateId: string; division: ChosenIds }>({
    form: 'checklist-place',
    recordId: this.id,
    // Begins blank, whatever place the record may already have.
    fromRecord: () => ({ stateId: '', division: NOTHING_CHOSEN }),
  });
  protected readonly enter = this.place.patch;
  /**
   * The resolved choice from the cascade, whereas the draft holds only the chosen ids. `next`
   * needs the division's id and values from here.
   */
  protected readonly division = signal<DivisionChoice | undefined>(undefined);
  /**
   * Choosing "Select State" again sets an empty id, which counts as missing just like the initial
   * one.
   */
  protected readonly missing = computed(() => {
    if (!this.place().stateId) return issueAt('State');
    return this.division() ? undefined : INCOMPLETE;
  });

  protected readonly next = action(async () => {
    // Relies on `missing` having reported nothing, which implies that the cascade has delivered a
    // choice.
    const { division_id, values } = this.division()!;
    // All the chosen values are sent, in the cascade's order, and not just the last one as in the
    // inspector's filter.
    const place = {
      division_value_ids: values.map(({ _id }) => _id),
      division_id,
      administrative_division_id: this.place().stateId,
    };
    // If this fails, none of the later steps run: the draft keeps the entries and the user stays
    // on this screen.
    await this.checklists.updateRegionalInfo(this.id, place);
    // Reloads before moving on, so that the next step starts from a record read after the update.
    await this.open.refresh();
    // The draft goes only after the place is stored and the checklist reloaded. Discarding it
    // earlier would lose the entries if either failed.
    this.place.discard();
    await this.open.openStep('qa-cm-info');
  });
}
