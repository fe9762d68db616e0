import { Injectable, computed, inject, signal } from '@angular/core';
import { App } from '@capacitor/app';
import { Capacitor } from '@capacitor/core';
import { type ConnectionStatus, Network } from '@capacitor/network';
import { InterruptionService } from './interruption.service';
import { SteadyClockService } from './steady-clock.service';

/** The least time between retries when the app resumes. On Android, it also resumes after the camera or the dialer. */
const RETRY_INTERVAL = 5 * 60_000;
/** After this time in the background, other users may have changed what the screen shows. */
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
  /** Changes with each reason to refresh what is on screen: those of `changed`, and each return to the app after some seconds. */
  readonly refreshDue = computed(() => this.changes() + this.returns());
  private latest = this.clock.mark();
  private known?: ConnectionStatus;
  private leftAt?: number;

  constructor() {
    void Network.addListener('networkStatusChange', (status) => {
      // Android also reports changes of the signal's strength, and repeats its report whenever the app resumes.
      const { known } = this;
      this.known = status;
      if (status.connected !== known?.connected || status.connectionType !== known.connectionType)
        this.report();
    });
    // Android delivers a photo before it resumes the app: on resuming, the camera would count as closed.
    void App.addListener('pause', () => {
      this.leftAt = this.interruption.isOpen ? undefined : this.clock.mark();
    });
    void App.addListener('resume', async () => {
      const { latest, leftAt } = this;
      this.leftAt = undefined;
      const isRetryDue = (await this.clock.age(latest)) >= RETRY_INTERVAL;
      if (isRetryDue && latest === this.latest) return this.report();
      const isStale = leftAt && (await this.clock.age(leftAt)) >= STALE_AFTER;
      if (isStale) this.returns.update((count) => count + 1);
    });
    Network.getStatus().then(
      (status) => (this.known ??= status),
      () => undefined,
    );
  }

  /** Returns false also if the phone can't tell. Browsers such as Safari never know the type of their connection. */
  async isConnected(): Promise<boolean> {
    const { connected, connectionType } = await Network.getStatus();
    return connected && (connectionType !== 'unknown' || !Capacitor.isNativePlatform());
  }

  /**
   * Whether the phone has no connection at all. `isConnected` isn't enough: Android reports it only with access to the internet.
   */
  async isOff(): Promise<boolean> {
    return (await Network.getStatus()).connectionType === 'none';
  }

  private report(): void {
    this.latest = this.clock.mark();
    this.changes.update((count) => count + 1);
  }
}
