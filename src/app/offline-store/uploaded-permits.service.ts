import { Injectable, inject, signal } from '@angular/core';
import { DurableStoreService } from '../core/device/durable-store.service';
import { MutexService } from '../core/device/mutex.service';
import { RetriedWritesService } from '../core/device/retried-writes.service';
import type { OfflinePermitRecord } from './offline-permit';

const KEY = 'offline-permits-on-server';

/** What the user has to know about a permit that is no longer on the phone. */
export interface UploadedPermit extends Pick<
  OfflinePermitRecord,
  '_id' | 'permit_type' | 'permit_type_name'
> {
  name?: string;
  /** Whom to contact. Only confined-space permits hold a phone number: the supervisor's. */
  issuer?: string;
  supervisor?: string;
  phone?: string;
}

/** Tells where uploaded permits are: people may still be working under them, and this phone can't end them any more. */
@Injectable({ providedIn: 'root' })
export class UploadedPermitsService {
  private readonly store = inject(DurableStoreService);
  private readonly mutex = inject(MutexService);
  private readonly writes = inject(RetriedWritesService);
  private readonly stored = signal<readonly UploadedPermit[]>([]);
  private readonly latest = signal<readonly UploadedPermit[]>([]);
  /** Uploaded while open. The phone keeps them until the user has dismissed each. */
  readonly open = this.stored.asReadonly();
  /** Uploaded after their end, since the client started. */
  readonly ended = this.latest.asReadonly();

  constructor() {
    // Reads what an earlier run stored.
    void this.change('all', (permits) => permits);
  }

  /** Resolves to false if an open permit would be missing here after a restart. */
  async add(permit: OfflinePermitRecord): Promise<boolean> {
    const added = noticeAbout(permit);
    const add = (permits: readonly UploadedPermit[]) => [
      ...permits.filter(({ _id }) => _id !== added._id),
      added,
    ];
    if (permit.permit_status === 'approved') return this.change(added._id, add);
    this.latest.update(add);
    return true;
  }

  async dismiss(id: string): Promise<void> {
    await this.change(id, (permits) => permits.filter(({ _id }) => _id !== id));
  }

  /** Changes the stored notices. If the phone is full, retries once there is room. */
  private change(
    id: string,
    change: (permits: readonly UploadedPermit[]) => readonly UploadedPermit[],
  ): Promise<boolean> {
    const write = async () => {
      const before = (await this.store.get<UploadedPermit[]>(KEY)) ?? [];
      const after = change(before);
      try {
        if (after !== before) await this.store.set(KEY, after);
      } finally {
        // If the phone is full, they are shown until the app is closed.
        this.stored.set(after);
      }
    };
    return this.writes.persist(`${KEY} ${id}`, () => this.mutex.runExclusive(KEY, write));
  }
}

function noticeAbout({
  _id,
  permit_type,
  permit_type_name,
  permit_forms,
}: OfflinePermitRecord): UploadedPermit {
  // An incomplete permit is uploaded as well.
  const { permit_form_permit_issuer: issuer, permit_form_project_details: project } = permit_forms ?? {};
  const supervisor = project && 'kq_supervisor' in project ? project : undefined;
  return {
    _id,
    permit_type,
    permit_type_name,
    name: project?.project_title,
    issuer: issuer?.permit_issuer.full_name,
    supervisor: supervisor?.kq_supervisor,
    phone: supervisor?.kq_contact_number,
  };
}
