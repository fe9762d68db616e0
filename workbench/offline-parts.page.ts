/*
 * Draws permits as a scrolling list of buttons and hosts that list, beside a placeholder, on a
 * screen with fixed data. The page hands its permits down through `data`. The id of a tapped row
 * comes back through `voted` and lands in a signal that the page prints under the list. The list
 * keeps no state of its own, so what it shows depends on its inputs alone.
 */
import { Component, booleanAttribute, input, output, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { DateTextPipe } from '../src/app/core/ui/date-text.pipe';
import { ScreenComponent } from '../src/app/core/ui/screen.component';
import type { RoleAssignment } from '../src/app/permits/permit-record';

/** A list of permits, each with the time that `select` names. A tap emits the permit's id. `open` adds an arrow to each row. */
@Component({
  selector: 'app-offline-records',
  imports: [DateTextPipe, IonIcon],
  template: `
    @for (permit of data(); track permit.permit_id) {
      <button class="card row" (click)="voted.emit(permit.permit_id)">
        <span>
          <span class="title">Permit No: {{ permit.permit_number }}</span>
          <span class="note">
            Created: <time>{{ permit.created_at | dateText }}</time>
          </span>
          <span class="note">
            {{ select() }}: <time>{{ permit.updated_at | dateText }}</time>
          </span>
        </span>
        @if (open()) {
          <ion-icon name="chevron-forward" />
        }
      </button>
    }
  `,
  host: { '[style.max-height]': '`calc(100vh - ${active() ? 322 : 363}px)`' },
  styles: `
    :host {
      display: grid;
      gap: 12px;
      overflow-y: auto;
    }
  `,
})
class OfflineRecordsComponent {
  /**
   * Rows are tracked by `permit_id`, so the ids have to be unique within one list. An empty array
   * draws no rows.
   */
  readonly data = input<Pick<RoleAssignment, 'permit_id' | 'permit_number' | 'created_at' | 'updated_at'>[]>(
    [],
  );
  readonly select = input.required<string>();
  /**
   * The transform lets a bare `open` attribute, which arrives as an empty string, count as true.
   */
  readonly open = input(false, { transform: booleanAttribute });
  /**
   * Decides how much height the list leaves to the rest of the screen: 322px when true, 363px when
   * false.
   */
  readonly active = input(false, { transform: booleanAttribute });
  readonly voted = output<string>();
}

@Component({ selector: 'app-offline-details', template: `<p>offline-details works!</p>` })
class OfflineDetailsComponent {}

/** Components of the offline module that none of its screens uses. */
@Component({
  imports: [OfflineDetailsComponent, OfflineRecordsComponent, ScreenComponent],
  template: `
    <app-screen heading="Offline">
      <app-offline-records select="Closed" open [data]="permits" (voted)="tapped.set($event)" />
      <output>{{ tapped() }}</output>
      <app-offline-details />
    </app-screen>
  `,
})
export class OfflinePartsWorkbenchPage {
  /**
   * Months in `Date.UTC` count from zero, so place 1 gives CS-2026-00401, created on 1 June 2026
   * and updated on 1 July 2026.
   */
  protected readonly permits = [1, 2, 3].map((place) => ({
    permit_id: `permit-${place}`,
    permit_number: `CS-2026-0040${place}`,
    created_at: Date.UTC(2026, 5, place),
    updated_at: Date.UTC(2026, 6, place),
  }));
  protected readonly tapped = signal('');
}
