import { Injectable, computed, linkedSignal, signal } from '@angular/core';
import type { AgtSegment, EsSegment, PermitRecord } from './permit-record';

/**
 * What the confined-space screens hand to each other: the permit that they work on, and the parts of it that are
 * filled in over two screens.
 */
@Injectable({ providedIn: 'root' })
export class PermitContextService {
  /**
   * The new draft, or the permit that was opened; a screen that opens another one empties it first. The row of a
   * list alone gives it as `{...row, _id: row.permit_id}`.
   */
  readonly selectedActivePermit = signal<PermitRecord | undefined>(undefined);
  private readonly permitId = computed(() => this.selectedActivePermit()?._id);

  /** The hot work that the Entry Supervisor declares; like the gas test, empty for each permit that is opened. */
  readonly esPermitData = linkedSignal<string | undefined, EsSegment>({
    source: this.permitId,
    computation: () => ({}),
  });
  readonly agtPermit = linkedSignal<string | undefined, AgtSegment>({
    source: this.permitId,
    computation: () => ({}),
  });
}
