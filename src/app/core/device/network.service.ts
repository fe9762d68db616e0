import { Injectable, inject, signal } from '@angular/core';
import { App } from '@capacitor/app';
import { type ConnectionStatus, Network } from '@capacitor/network';
import { SteadyClockService } from './steady-clock.service';

/** On Android, a look at the camera or the dialer ends with a return to the app, too. */
const AWHILE = 5 * 60_000;

/** Whether the phone has a connection, and when that is worth another try. */
@Injectable({ providedIn: 'root' })
export class NetworkService {
  private readonly clock = inject(SteadyClockService);
  private readonly count = signal(0);
  /** Changes with each reason to try again: another connection or none, or a return to the app after a while. */
  readonly changed = this.count.asReadonly();
  private latest = this.clock.mark();
  private known?: ConnectionStatus;

  constructor() {
    void Network.addListener('networkStatusChange', (status) => {
      // Android also reports how strong the signal is, and again whenever the app is in front.
      const { known } = this;
      this.known = status;
      if (status.connected !== known?.connected || status.connectionType !== known.connectionType)
        this.report();
    });
    void App.addListener('resume', async () => {
      const { latest } = this;
      const isAwhile = (await this.clock.age(latest)) >= AWHILE;
      if (isAwhile && latest === this.latest) this.report();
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
    this.count.update((count) => count + 1);
  }
}
