import { TitleCasePipe } from '@angular/common';
import { Component, computed, inject, input, output } from '@angular/core';
import { loadable } from '../core/ui/loadable';
import { RetryComponent } from '../core/ui/retry.component';
import { type DivisionLevel, DivisionsService } from './divisions.service';

/** One select of the division cascade. It offers the level's values below the one that was chosen above. */
@Component({
  selector: 'app-division-level',
  imports: [RetryComponent, TitleCasePipe],
  template: `
    <label>
      {{ level().name }}
      <select #choice required [disabled]="!values.value()?.length" (change)="chosen.emit(choice.value)">
        <option value="">
          {{ values.isLoading() ? 'Please wait...' : isEmpty() ? 'No items found' : prompt() }}
        </option>
        @for (value of values.value(); track value._id) {
          <option [value]="value._id" [selected]="value === this.value()">
            {{ value.name | titlecase }}
          </option>
        }
      </select>
    </label>
    <app-retry [of]="values" />
  `,
})
export class DivisionLevelComponent {
  private readonly divisions = inject(DivisionsService);
  readonly division = input.required<string>();
  readonly level = input.required<DivisionLevel>();
  /** The value that was chosen above: empty for the top level, undefined while it is still to be chosen. */
  readonly above = input.required<string | undefined>();
  readonly choice = input<string>();
  readonly prompt = input.required<string>();
  readonly chosen = output<string>();

  protected readonly values = loadable(
    () => {
      const above = this.above();
      return above === undefined ? undefined : { division: this.division(), above, level: this.level()._id };
    },
    ({ division, above, level }) =>
      above
        ? this.divisions.getRequestorDivisionValueByParentId(division, above, level)
        : this.divisions.getRequestorDivisionRegionValue(division, level),
  );
  /** The chosen value, once the server offers it. */
  readonly value = computed(() => this.values.value()?.find(({ _id }) => _id === this.choice()));
  readonly isEmpty = computed(() => this.values.value()?.length === 0);
}
