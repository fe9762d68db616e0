import { Component, booleanAttribute, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { timeText } from '../dates';
import { AuthService } from '../session/auth.service';
import { MinuteClockService } from '../device/minute-clock.service';
import type { Loadable } from './loadable';

const OLD_AFTER = 10 * 60_000;

/** Whether data about running work is so old that the screen has to warn of it. No timer reloads it. */
function isOld(updatedAt: number | undefined, now: number): boolean {
  return now - (updatedAt ?? now) >= OLD_AFTER;
}

/** A line below the header of `<app-screen>`: when what is on screen was loaded, and whether it may be out of date. */
@Component({
  selector: 'app-updated',
  imports: [IonIcon],
  template: `
    <!-- Screen readers only announce what appears in a region that they know. -->
    <div role="status">
      @if (stale()) {
        <p class="warning"><ion-icon name="warning-outline" />{{ stale() }}</p>
      }
    </div>
    @if (!stale()) {
      <p class="note">{{ current() }}</p>
    }
  `,
  styles: `
    :host {
      flex: none;
      padding: 4px 16px;
      background: var(--ion-background-color);
    }
    p {
      width: fit-content;
      margin-inline: auto;
      font-size: 0.8125rem;
    }
  `,
})
export class UpdatedComponent {
  private readonly auth = inject(AuthService);
  private readonly now = inject(MinuteClockService).now;
  /** All data on screen that comes from the server. */
  readonly of = input.required<Loadable<unknown>[]>();
  /** What may have happened since a failed refresh. */
  readonly risk = input('');
  /** Work is running, so there is the same risk once the data is old. */
  readonly expires = input(false, { transform: booleanAttribute });
  /** A text beside the time, unless a refresh has failed without a risk. */
  readonly hint = input('');

  /** When the oldest of the data was loaded. */
  private readonly updatedAt = computed(() => {
    const times = this.of().flatMap((load) => load.updatedAt() ?? []);
    return times.length ? Math.min(...times) : undefined;
  });
  private readonly time = computed(() => timeText(this.updatedAt(), this.now()));
  protected readonly current = computed(() => this.withHint(this.time() && `Updated ${this.time()}`));
  protected readonly stale = computed(() => {
    const isExpired = this.expires() && !!this.risk() && isOld(this.updatedAt(), this.now());
    const isStale = this.of().some((load) => load.isStale());
    if (!this.time() || !(isStale || isExpired)) return '';
    if (this.risk()) return this.withHint(`Updated ${this.time()}. ${this.risk()}`);
    return this.auth.needsSignIn()
      ? `Updated ${this.time()}. Sign in again to update`
      : `Not updated since ${this.time()}`;
  });

  private withHint(text: string): string {
    return [text, this.hint()].filter(Boolean).join(' · ');
  }
}
