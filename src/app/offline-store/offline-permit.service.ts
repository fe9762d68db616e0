import { Injectable, inject } from '@angular/core';
import { ApiHttpService } from '../core/api/api-http.service';
import { StoreService } from '../core/device/store.service';

export type OfflinePermitStatus =
  'pending' | 'approved' | 'closed' | 'terminated' | 'rejected' | 'submitted' | 'canceled';

/** Who takes part in an offline permit. */
export type OfflineRole = 'es' | 'agt' | 'sp' | 'pi' | 'ae';

/** A permit captured without a connection, as it waits on the phone. */
export interface OfflinePermitRecord {
  _id: string;
  permit_type: number;
  /** The server knows it in capitals. */
  permit_status: OfflinePermitStatus;
}

const PERMITS = 'offline-permits';

/** The lists that offline steps offer, with the keys under which the phone keeps them, in loading order. */
const REFERENCE_LISTS = [
  { endpoint: 'tenants/public', key: 'tenants' },
  { endpoint: 'administrative-division/public', key: 'adminstrative-divisions' },
  { endpoint: 'divisions/public', key: 'divisions' },
  { endpoint: 'contractors/public', key: 'contractors' },
];

/** What the phone keeps for work without a connection, and its way to the server. */
@Injectable({ providedIn: 'root' })
export class OfflinePermitService {
  private readonly api = inject(ApiHttpService);
  private readonly store = inject(StoreService);
  private run?: Promise<void>;
  /** The ids of what the server has: a phone that can't store the shorter list must not send them again. */
  private readonly sent = new Set<string>();

  async getPermitsFromLocalStorage(): Promise<OfflinePermitRecord[]> {
    const stored = (await this.store.get<OfflinePermitRecord[]>(PERMITS)) ?? [];
    return stored.filter(({ _id }) => !this.sent.has(_id));
  }

  async loadSettings(): Promise<void> {
    for (const { endpoint, key } of REFERENCE_LISTS) {
      const list = await this.api.get<unknown[] | undefined>(endpoint);
      if (list) await this.store.set(key, list).catch(() => undefined); // the next may be shorter
    }
  }

  async checkSettingsLoaded(): Promise<boolean> {
    const lists = await Promise.all(REFERENCE_LISTS.map(({ key }) => this.store.get<unknown[]>(key)));
    return lists.every((list) => list?.length);
  }

  /** Sends what is stored, one permit after the other. A call during a run ends with that run. */
  uploadPendingPermits(): Promise<void> {
    this.run ??= this.upload().finally(() => (this.run = undefined));
    return this.run;
  }

  private async upload(): Promise<void> {
    for (const permit of await this.getPermitsFromLocalStorage()) {
      const { _id, ...record } = permit;
      const address = this.api.baseUrl.replace('v1', 'offline-zuvo/permit');
      const body = { ...record, permit_status: record.permit_status.toUpperCase() };
      await this.api.post(body, address, { overrideBaseUrl: true });
      this.sent.add(_id);
      await this.store.set(PERMITS, await this.getPermitsFromLocalStorage()).catch(() => undefined);
    }
  }
}
