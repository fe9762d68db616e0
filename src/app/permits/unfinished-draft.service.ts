import { Injectable, inject } from '@angular/core';
import { Failure } from '../core/api/failure';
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

  /** Fails where the server can't tell: whoever began another permit then would lose this one. */
  async find(): Promise<Draft | undefined> {
    const draft = this.unsent.read<Draft>(this.key)?.entries;
    const record = draft && (await this.permits.getPermit(draft.id).catch(goneIfRefused));
    if (record?.permit_status === 'DRAFT') return draft;
    if (record) this.forget();
    return undefined;
  }

  private get key(): string {
    // One in each module: a step opens only for whoever signed in there.
    return this.unsent.keyOf('draft', `${this.auth.currentUserHR()?.permit_type}`);
  }
}

function goneIfRefused(thrown: unknown): undefined {
  if (!(thrown instanceof Failure && thrown.isRefusal)) throw thrown;
}
