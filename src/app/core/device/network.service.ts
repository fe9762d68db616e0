import { Injectable, computed, inject, signal } from '@angular/core';
import { App } from '@capacitor/app';
import { type ConnectionStatus, Network } from '@capacitor/network';
import { InterruptionService } from './interruption.service';
import { SteadyClockService } from './steady-clock.service';

/** On Android, a look at the camera or the dialer ends with a return to the app, too. */
const AWHILE = 5 * 60_000;
/** After this time in a pocket, other users may have changed what the screen shows. */
const STALE_AFTER = 10_000;

/** Whether the phone has a connection, and when data on it may be out of date. */
@Injectable({ providedIn: 'root' })
export class NetworkService {
  private readonly clock = inject(SteadyClockService);
  private readonly interruption = inject(InterruptionService);
  private readonly changes = signal(0);
  private readonly returns = signal(0);
  /** Changes with each reason to retry uploads: another connection or none, or a return to the app after a while. */
  readonly changed = this.changes.asReadonly();
  /** Changes with each reason to refresh what is on screen: the same, and every return after some seconds. */
  readonly refreshDue = computed(() => this.changes() + this.returns());
  private latest = this.clock.mark();
  private known?: ConnectionStatus;
  private leftAt?: number;

  constructor() {
    void Network.addListener('networkStatusChange', (status) => {
      // Android also reports how strong the signal is, and again whenever the app is in front.
      const { known } = this;
      this.known = status;
      if (status.connected !== known?.connected || status.connectionType !== known.connectionType)
        this.report();
    });
    // Android delivers a photo before it resumes the app: by then, the camera counts as closed.
    void App.addListener('pause', () => {
      this.leftAt = this.interruption.isOpen ? undefined : this.clock.mark();
    });
    void App.addListener('resume', async () => {
      const { latest, leftAt } = this;
      this.leftAt = undefined;
      const isAwhile = (await this.clock.age(latest)) >= AWHILE;
      if (isAwhile && latest === this.latest) return this.report();
      const isStale = leftAt && (await this.clock.age(leftAt)) >= STALE_AFTER;
      if (isStale) this.returns.update((count) => count + 1);
    });
    Network.getStatus().then(
      (status) => (this.known ??= status),
      () => undefined,
    );
  }

  /** False also when the phone can't tell. */
  async isConnected(): Promise<boolean> {
    const { connected, connectionType } = await Network.getStatus();
    return connected && connectionType !== 'unknown';
  }

  /** Then nothing leaves the phone. Android calls itself connected only where it reaches the whole internet. */
  async isOff(): Promise<boolean> {
    return (await Network.getStatus()).connectionType === 'none';
  }

  private report(): void {
    this.latest = this.clock.mark();
    this.changes.update((count) => count + 1);
  }
}
