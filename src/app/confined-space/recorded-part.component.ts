import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { Failure } from '../core/api/failure';
import { DialogsService } from '../core/ui/dialogs.service';
import { type Loadable, loadable } from '../core/ui/loadable';
import { RetryComponent } from '../core/ui/retry.component';
import { ScreenComponent } from '../core/ui/screen.component';
import { UpdatedComponent } from '../core/ui/updated.component';
import { ProfileComponent } from '../people/profile.component';
import { RecordSectionsComponent } from '../records/record-sections.component';
import type { OpenPermit } from '../permits/open-permit';
import type { PermitRecord } from '../permits/permit-record';
import { partsOf } from '../confined-work/confined-space-work';
import { type TeamRole, holdersOf } from './crew';
import { RECORDED_PARTS } from './recorded-parts';
import { RajahService, type TrafficControlSign, unknownSign } from '../confined-work/traffic-signs.service';

/** Loads the traffic-control sign that the stand-by person chose. A sign that the server doesn't know has no photo. */
export function loadSign(permit: () => PermitRecord | undefined): Loadable<Partial<TrafficControlSign>> {
  const signs = inject(RajahService);
  return loadable(
    () => partsOf(permit()).form_segment_sp?.input_rajah,
    async (sign) => {
      const found = signs.getRajahById(sign).catch((thrown) => {
        if (!(thrown instanceof Failure && thrown.httpStatus)) throw thrown;
      });
      return (await found) ?? unknownSign(sign);
    },
  );
}

/** A dialog with everything that a role holder has recorded in the permit. `userId` selects one of several entrants. */
@Component({
  selector: 'app-recorded-part',
  imports: [ProfileComponent, RecordSectionsComponent, RetryComponent, ScreenComponent, UpdatedComponent],
  templateUrl: './recorded-part.component.html',
})
export class RecordedPartComponent {
  protected readonly dialogs = inject(DialogsService);

  readonly of = input.required<Loadable<OpenPermit>>();
  readonly role = input.required<TeamRole>();
  readonly userId = input.required<string>();
  /** The record as it was loaded last: the dialog keeps showing it if a refresh fails. */
  private readonly record = linkedSignal<PermitRecord | undefined, PermitRecord>({
    source: () => this.of().value()?.record,
    computation: (record, before) => record ?? before!.value,
  });

  /** Who is shown on a card: no entrants, and nothing while the permit is still being filled in, without sign-in photos. */
  protected readonly holder = computed(() => {
    const hasCard = this.role() !== 'AE' && this.record().permit_status !== 'CREATED';
    return hasCard ? holdersOf(this.record(), this.role())[0] : undefined;
  });

  protected readonly sign = loadSign(() => (this.role() === 'SP' ? this.record() : undefined));

  protected readonly sections = computed(() =>
    RECORDED_PARTS[this.role()](this.record(), { userId: this.userId(), sign: this.sign.value() }),
  );
}
