import { TitleCasePipe } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { AuthService } from '../../core/session/auth.service';
import { tenantOf } from '../../core/session/sign-in-record';
import { action } from '../../core/ui/action';
import { entries } from '../../core/ui/entries';
import { FormEndComponent } from '../../core/ui/form-end.component';
import { lacks } from '../../core/ui/lack';
import { load } from '../../core/ui/load';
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

/** In which state and division the site lies. */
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
            <option value="">{{ states.loading() ? 'Please wait...' : 'Select State' }}</option>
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
  private readonly id = this.open.present.record._id;

  protected readonly states = load(
    () => true,
    async () => {
      const states = await this.checklists.getStates(tenantOf(this.auth.currentUserHR()!.user));
      return states.sort((one, other) => (one.name < other.name ? -1 : 1));
    },
  );
  protected readonly place = entries<{ stateId: string; division: ChosenIds }>({
    form: 'checklist-place',
    record: this.id,
    begin: () => ({ stateId: '', division: NOTHING_CHOSEN }),
  });
  protected readonly enter = this.place.enter;
  protected readonly division = signal<DivisionChoice | undefined>(undefined);
  protected readonly missing = computed(() => {
    if (!this.place().stateId) return lacks('State');
    return this.division() ? undefined : INCOMPLETE;
  });

  protected readonly next = action(async () => {
    const { division_id, values } = this.division()!;
    const place = {
      division_value_ids: values.map(({ _id }) => _id),
      division_id,
      administrative_division_id: this.place().stateId,
    };
    await this.checklists.updateRegionalInfo(this.id, place);
    await this.open.refresh();
    this.place.forget();
    await this.open.goOn('qa-cm-info');
  });
}
