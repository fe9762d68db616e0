import { Component, booleanAttribute, computed, input } from '@angular/core';
import type { Position } from '../core/device/position.service';
import { directedPosition } from './site';

/** In metres. If the user allows only the approximate location, the position may be off by some kilometres. */
const PRECISE = 100;

/** Shows a position, and how accurate it is. */
@Component({
  selector: 'app-coordinate',
  template: `
    {{ coordinate() || (searching() ? 'Please wait...' : 'Not located yet') }}
    @if (metres(); as metres) {
      @if (metres > PRECISE) {
        <p class="warning">
          Accurate to {{ metres }} m only. Allow Zuvo the precise location in this phone's settings, or go
          outside, and locate again
        </p>
      } @else {
        <p class="note">Accurate to {{ metres }} m</p>
      }
    }
  `,
})
export class CoordinateComponent {
  readonly position = input<Position>();
  readonly searching = input(false);
  /** Shows two numbers instead of compass directions. */
  readonly plain = input(false, { transform: booleanAttribute });
  protected readonly PRECISE = PRECISE;
  /** While a new position is being searched, the earlier one isn't shown. */
  private readonly found = computed(() => (this.searching() ? undefined : this.position()));
  protected readonly coordinate = computed(() => {
    const position = this.found();
    if (!position) return '';
    return this.plain() ? `${position.latitude} / ${position.longitude}` : directedPosition(position);
  });
  protected readonly metres = computed(() => Math.ceil(this.found()?.accuracy ?? 0));
}
