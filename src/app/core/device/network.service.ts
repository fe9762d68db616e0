import { Injectable, signal } from '@angular/core';
import { type ConnectionStatus, Network } from '@capacitor/network';

/** Whether the phone has a connection, and every change of it. */
@Injectable({ providedIn: 'root' })
export class NetworkService {
  private readonly status = signal<ConnectionStatus | undefined>(undefined);
  /** The latest change; nothing before the first one. */
  readonly changed = this.status.asReadonly();

  constructor() {
    void Network.addListener('networkStatusChange', (status) => this.status.set(status));
  }

  /** False also when the phone can't tell. */
  async isConnected(): Promise<boolean> {
    const { connected, connectionType } = await Network.getStatus();
    return connected && connectionType !== 'unknown';
  }
}
