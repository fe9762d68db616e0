import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { timeText } from '../dates';
import { AuthService } from '../session/auth.service';
import { FormDraftsService } from '../session/form-drafts.service';
import type { Loadable } from './loadable';

/** A line below the header of `<app-screen>`: when what is on screen was loaded, and whether it may be out of date. */
@Component({
  selector: 'app-updated',
  imports: [IonIcon],
  template: `
    @if (stale()) {
      <p class="warning" role="status"><ion-icon name="warning-outline" />{{ stale() }}</p>
    } @else {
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
  private readonly now = inject(FormDraftsService).now;
  /** All data on screen that comes from the server. */
  readonly of = input.required<Loadable<unknown>[]>();
  /** What may have happened since a failed refresh. */
  readonly risk = input('');
  /** A text beside the time, while the data is up to date. */
  readonly hint = input('');

  /** When the oldest of the data was loaded. */
  private readonly time = computed(() => {
    const times = this.of().flatMap((load) => load.updatedAt() ?? []);
    return times.length ? timeText(Math.min(...times), this.now()) : '';
  });
  protected readonly current = computed(() =>
    [this.time() && `Updated ${this.time()}`, this.hint()].filter(Boolean).join(' · '),
  );
  protected readonly stale = computed(() => {
    if (!this.time() || !this.of().some((load) => load.isStale())) return '';
    if (this.risk()) return `Updated ${this.time()}. ${this.risk()}`;
    return this.auth.needsSignIn()
      ? `Updated ${this.time()}. Sign in again to update`
      : `Not updated since ${this.time()}`;
  });
}
