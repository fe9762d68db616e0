import { Injectable, inject } from '@angular/core';
import { AuthService } from '../core/session/auth.service';
import { UnsentService } from '../core/session/unsent.service';
import type { PermitRecord } from './permit-record';
import { PermitsService } from './permits.service';

/** Where somebody stands in drafting a permit. */
interface Draft {
  id: string;
  number: string;
  /** Of the step that he had reached. */
  address: string;
}

/**
 * The permit that the signed-in user was drafting on this phone, as long as it is a draft and he has not given it up.
 */
@Injectable({ providedIn: 'root' })
export class UnfinishedDraftService {
  private readonly auth = inject(AuthService);
  private readonly permits = inject(PermitsService);
  private readonly unsent = inject(UnsentService);

  remember({ _id, permit_number }: PermitRecord, address: string): void {
    this.unsent.write(this.key, '', { id: _id, number: permit_number, address } satisfies Draft);
  }

  forget(): void {
    this.unsent.remove(this.key);
  }

  async find(): Promise<Draft | undefined> {
    const draft = this.unsent.read<Draft>(this.key)?.entries;
    if (!draft) return undefined;
    const record = await this.permits.getPermit(draft.id).catch((failure) => {
      if (failure.httpStatus === 401) throw failure;
    });
    // What can't be read now may well be there: another one must not take its place unasked.
    if (!record || record.permit_status === 'DRAFT') return draft;
    this.forget();
    return undefined;
  }

  private get key(): string {
    // One in each module: a step opens only for whoever signed in there.
    return this.unsent.keyOf('draft', `${this.auth.currentUserHR()?.permit_type}`);
  }
}
