import { Component, booleanAttribute, computed, input } from '@angular/core';
import type { Position } from '../core/device/position.service';
import { directedPosition } from './site';

/** Whoever lets the client see his approximate location alone is put a kilometre away, or ten: in metres. */
const PRECISE = 100;

/** A position as people read it, and how far it can be trusted. */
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
  /** As two numbers, not by their directions. */
  readonly plain = input(false, { transform: booleanAttribute });
  protected readonly PRECISE = PRECISE;
  /** While it is looked for again, the earlier one doesn't count. */
  private readonly found = computed(() => (this.searching() ? undefined : this.position()));
  protected readonly coordinate = computed(() => {
    const position = this.found();
    if (!position) return '';
    return this.plain() ? `${position.latitude} / ${position.longitude}` : directedPosition(position);
  });
  protected readonly metres = computed(() => Math.ceil(this.found()?.accuracy ?? 0));
}
