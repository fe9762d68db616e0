import { Injectable, inject } from '@angular/core';
import { Failure } from '../core/api/failure';
import { AuthService } from '../core/session/auth.service';
import { FormDraftsService } from '../core/session/form-drafts.service';
import { type PermitRecord, mayBeDraft } from './permit-record';
import { PermitsService } from './permits.service';

/** An unfinished permit or change request. */
interface Draft {
  id: string;
  number: string;
  /** The address of the step that the user had reached. */
  address: string;
}

/** The id under which the phone stores the drafts of a change request for a running permit. */
export const changeTo = (permitId: string) => `change-${permitId}`;

/**
 * Remembers which step the signed-in user has reached on this phone in a new permit, or in a change request for a running one,
 * until it is submitted or discarded.
 */
@Injectable({ providedIn: 'root' })
export class UnfinishedDraftService {
  private readonly auth = inject(AuthService);
  private readonly permits = inject(PermitsService);
  private readonly formDrafts = inject(FormDraftsService);

  remember(permit: PermitRecord, address: string): void {
    const draft: Draft = { id: permit._id, number: permit.permit_number, address };
    this.formDrafts.write(this.keyOf(permit), { value: draft });
  }

  /** Also removes everything that was entered for it. */
  forget({ _id, permit_status }: PermitRecord): void {
    this.formDrafts.removeAll(permit_status === 'DRAFT' ? _id : changeTo(_id));
  }

  /** The address of the step that the user had reached in a change request for this permit. It may have been submitted since. */
  changeOf(permitId: string): string | undefined {
    return this.formDrafts.read<Draft>(this.formDrafts.storageKey('step', changeTo(permitId)))?.value.address;
  }

  /**
   * The unfinished permit, if it is still a draft on the server. Throws if there is no response, or if the server is busy: the user
   * could start another permit and lose this one. A draft for which the server returns another error is skipped, but found again
   * later.
   */
  async find(): Promise<Draft | undefined> {
    for (const draft of this.formDrafts.list<Draft>(this.form)) {
      const record = await this.permits.getPermit(draft.id).catch(goneIfRefused);
      if (record && mayBeDraft(record.permit_status)) return draft;
      if (record) this.formDrafts.remove(this.formDrafts.storageKey(this.form, draft.id));
    }
    return undefined;
  }

  private keyOf({ _id, permit_status }: PermitRecord): string {
    return permit_status === 'DRAFT'
      ? this.formDrafts.storageKey(this.form, _id)
      : this.formDrafts.storageKey('step', changeTo(_id));
  }

  /** Each module has its own, because its steps only open after a sign-in there. */
  private get form(): string {
    return `draft-${this.auth.currentUserHR()?.permit_type}`;
  }
}

/**
 * Returns undefined if the server has refused to return a record, or has failed. Rethrows the error if there is no response, or if
 * the server is busy (503): a later attempt may work.
 */
export function goneIfRefused(thrown: unknown): undefined {
  const isGone = thrown instanceof Failure && (thrown.isRefusal || thrown.httpStatus >= 500);
  if (!isGone || thrown.httpStatus === 503) throw thrown;
}
