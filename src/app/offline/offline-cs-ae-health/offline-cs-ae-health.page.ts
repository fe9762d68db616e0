/*
 * Shows a card for each entrant of the permit's team, where the name can be corrected and a health
 * answer chosen. The cards edit a draft that is filled from the team and the earlier declarations,
 * and that keeps its answers when the team changes meanwhile. `missing` finds the first gap in
 * this draft, and `sections` turns the draft back into the permit's form. Entrants and
 * declarations are matched by place, so the order must stay the same all the way.
 */
import { Component, computed, inject, untracked } from '@angular/core';
import { MinuteClockService } from '../../core/device/minute-clock.service';
import { DateTextPipe } from '../../core/ui/date-text.pipe';
import { issueAt } from '../../core/ui/form-issue';
import { InputTrimDirective } from '../../core/ui/trim.directive';
import type { OfflineSections } from '../../offline-store/offline-permit';
import { ROLE_TITLES } from '../../people/role-titles';
import { OfflineStepComponent } from '../offline-step.component';
import { stepDraft } from '../step-draft';
import { WizardService } from '../wizard.service';
import { type HealthDeclaration, declarations, keptByPerson } from './declarations';

/**
 * Compared with `===` in the template, so neither answer is checked while an entrant's `isHealthy`
 * is undefined.
 */
const ANSWERS = [
  { label: 'Healthy', isHealthy: true },
  { label: 'Unhealthy', isHealthy: false },
];

/** Every entrant declares whether they are fit to go in. */
@Component({
  selector: 'app-offline-cs-ae-health',
  imports: [DateTextPipe, InputTrimDirective, OfflineStepComponent],
  template: `
    <app-offline-step button="Submit" [missing]="missing()" [sections]="sections" [draft]="entrants">
      @for (entrant of entrants(); track index; let index = $index) {
        <section class="card">
          <h2 class="title">{{ title }}{{ $count > 1 ? ' ' + (index + 1) : '' }}</h2>
          <label>
            Name
            <input
              #name
              trim
              autocorrect="off"
              spellcheck="false"
              [id]="'name-' + index"
              [value]="entrant.name"
              (input)="change(index, { name: name.value })"
            />
          </label>
          <label>
            IC Number
            <output>{{ entrant.number }}</output>
          </label>
          <fieldset class="answers" [id]="'health-' + index">
            <legend>
              I hereby declare today
              @if (!isReadonly) {
                <time>{{ now() | dateText: 'second' }}</time>
              }
            </legend>
            @for (answer of ANSWERS; track answer.label) {
              <label class="tick">
                <input
                  type="radio"
                  [name]="'health-' + index"
                  [checked]="entrant.isHealthy === answer.isHealthy"
                  (change)="change(index, { isHealthy: answer.isHealthy })"
                />
                {{ answer.label }}
              </label>
            }
          </fieldset>
          <p>to enter and work in the confined space</p>
        </section>
      }
    </app-offline-step>
  `,
})
export class OfflineCsAeHealthPage {
  protected readonly ANSWERS = ANSWERS;
  protected readonly title = ROLE_TITLES.AE;
  protected readonly now = inject(MinuteClockService).now;
  /** Then the time is hidden: the permit doesn't say when it was declared. */
  protected readonly isReadonly = untracked(inject(WizardService).isReadonly);

  /**
   * The first function builds the entrants from a permit, the second reduces them to name and
   * number without the answer, and the third merges local edits into a changed team.
   */
  protected readonly entrants = stepDraft<HealthDeclaration[]>(
    ({ permit_forms }) =>
      declarations(
        permit_forms.permit_form_team_members?.ae_team_members ?? [],
        permit_forms.permit_form_work_type_confined_space?.form_segment_ae ?? [],
      ),
    (entrants) => entrants.map(({ name, number }) => ({ name, number })),
    // Keeps the declarations of those who are still in the team.
    (local, base, remote) => {
      // Compares the entrants in `base` and `remote`, never those in `local`: a name corrected on
      // this screen would no longer match.
      const isSame = (one: HealthDeclaration, other: HealthDeclaration) =>
        one.name === other.name && one.number === other.number;
      // `local` has the same places as `base`, as edits here neither add nor remove entrants.
      // Example: if `base` is Kumar, Jamal and `remote` only Jamal, he is found at place 1 of
      // `base` and gets `local[1]`. Someone new has nothing to keep and is taken from `remote`.
      return keptByPerson(local, base, remote, isSame).map((kept, index) => kept ?? remote[index]);
    },
  );
  protected readonly missing = computed(() => {
    const entrants = this.entrants();
    if (!entrants.length) return { text: 'The team has no Authorised Entrants' };
    // Tests for undefined, as false is a valid answer: Unhealthy.
    const index = entrants.findIndex(
      ({ name, number, isHealthy }) => !name || !number || isHealthy === undefined,
    );
    if (index < 0) return undefined;
    const { name, number } = entrants[index];
    // The ids given to `issueAt` must match those in the template. If only the second entrant
    // hasn't chosen, the index is 1 and the issue is at `health-1`.
    if (!name) return issueAt(`name-${index}`, 'The name of an entrant is missing');
    // Has no field to point to, as the number is only displayed here.
    if (!number) return { text: `${name}: the IC Number is missing` };
    return issueAt(`health-${index}`, `${name}: Healthy or Unhealthy?`);
  });

  protected change(index: number, changed: Partial<HealthDeclaration>): void {
    // Makes a new array and a new entrant, since a signal doesn't notify its readers when its
    // value is changed in place.
    this.entrants.update((entrants) => entrants.with(index, { ...entrants[index], ...changed }));
  }

  /**
   * An arrow function keeps `this` when the template hands it over. The `!` relies on `missing`:
   * once that is undefined, each entrant has an answer.
   */
  protected readonly sections = (): OfflineSections => ({
    form_segment_ae: this.entrants().map(({ name, isHealthy }) => ({
      is_healthy: isHealthy!,
      ae_full_name: name,
    })),
  });
}
