import { Injectable, inject } from '@angular/core';
import { Failure } from '../core/api/failure';
import { AuthService } from '../core/session/auth.service';
import { FormDraftsService } from '../core/session/form-drafts.service';
import { type PermitRecord, mayBeDraft } from './permit-record';
import { PermitsService } from './permits.service';

/** Where somebody stands in drafting a permit. */
interface Draft {
  id: string;
  number: string;
  /** Of the step that he had reached. */
  address: string;
}

/** Under this, the phone keeps what somebody is about to ask for on a running permit. */
export const changeTo = (permitId: string) => `change-${permitId}`;

/**
 * The permit that the signed-in user was drafting on this phone, as long as it is a draft and he has not given it up; and
 * the change that he was about to ask for on a running permit.
 */
@Injectable({ providedIn: 'root' })
export class UnfinishedDraftService {
  private readonly auth = inject(AuthService);
  private readonly permits = inject(PermitsService);
  private readonly unsent = inject(FormDraftsService);

  remember(permit: PermitRecord, address: string): void {
    const draft: Draft = { id: permit._id, number: permit.permit_number, address };
    this.unsent.write(this.keyOf(permit), { value: draft });
  }

  /** With all that was entered for it. */
  forget({ _id, permit_status }: PermitRecord): void {
    this.unsent.removeAll(permit_status === 'DRAFT' ? _id : changeTo(_id));
  }

  /** Where somebody stood in asking for a change to this permit. He may have handed it in since. */
  changeOf(permitId: string): string | undefined {
    return this.unsent.read<Draft>(this.unsent.storageKey('step', changeTo(permitId)))?.value.address;
  }

  /**
   * Fails where the server is out of reach: whoever began another permit then would lose this one. One over which the
   * server itself fails is offered again once it doesn't.
   */
  async find(): Promise<Draft | undefined> {
    for (const draft of this.unsent.list<Draft>(this.form)) {
      const record = await this.permits.getPermit(draft.id).catch(goneIfRefused);
      if (record && mayBeDraft(record.permit_status)) return draft;
      if (record) this.unsent.remove(this.unsent.storageKey(this.form, draft.id));
    }
    return undefined;
  }

  private keyOf({ _id, permit_status }: PermitRecord): string {
    return permit_status === 'DRAFT'
      ? this.unsent.storageKey(this.form, _id)
      : this.unsent.storageKey('step', changeTo(_id));
  }

  /** One in each module: a step opens only for whoever signed in there. */
  private get form(): string {
    return `draft-${this.auth.currentUserHR()?.permit_type}`;
  }
}

/** What the server won't show any more, or can't, is nothing to go on with; without an answer nobody knows. */
export function goneIfRefused(thrown: unknown): undefined {
  if (!(thrown instanceof Failure && (thrown.isRefusal || thrown.httpStatus >= 500))) throw thrown;
}
