import { Component, DestroyRef, inject, input, output } from '@angular/core';
import { Router } from '@angular/router';
import { UserError } from '../core/api/failure';
import { isEquivalent } from '../core/merging';
import { AuthService } from '../core/session/auth.service';
import { FormDraftsService } from '../core/session/form-drafts.service';
import { action } from '../core/ui/action';
import { readWork } from '../high-risk-work/stored-work';
import type { WorkForm } from '../high-risk-work/work-form';
import type { HighRiskWork } from '../high-risk-work/high-risk-work';
import { mayBeDraft } from '../permits/permit-record';
import { PermitsService } from '../permits/permits.service';
import { UnfinishedDraftService, changeTo, goneIfRefused } from '../permits/unfinished-draft.service';
import {
  ChangeRequestsService,
  type PermitChangeRecord,
  cameBack,
  isHandedIn,
} from './change-requests.service';
import { offersTo } from './decisions/offers';
import { changeForms } from './modifypermit/ask-for-change';
import type { EnteredTeam } from './modifypermit/changed-team';

/** Where a permit that isn't approved is corrected, and a change to a running one is asked for. */
@Component({
  selector: 'app-amending',
  template: `
    @if (offer() === 'edit') {
      <button [class]="isNext() ? 'primary' : 'secondary'" [disabled]="edit.busy()" (click)="edit()">
        Edit Permit
      </button>
    } @else {
      <button class="secondary" [disabled]="modify.busy()" (click)="modify()">Modify Permit</button>
    }
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class AmendingComponent {
  private readonly changes = inject(ChangeRequestsService);
  private readonly drafts = inject(UnfinishedDraftService);
  private readonly permits = inject(PermitsService);
  private readonly role = inject(AuthService).loginRole;
  private readonly router = inject(Router);
  private readonly screen = inject(DestroyRef);
  private readonly unsent = inject(FormDraftsService);
  readonly permitId = input.required<string>();
  readonly permitNumber = input.required<string>();
  readonly offer = input.required<'edit' | 'modify'>();
  /** Editing the permit is the user's next step. */
  readonly isNext = input(false);
  /** It can't be amended: the permit may have moved on. */
  readonly failed = output();

  private readonly telling = { failed: () => this.screen.destroyed || this.failed.emit() };
  protected readonly edit = action(async () => {
    const permitId = this.permitId();
    const { permit_forms, permit_status } = await this.permits.getPermit(permitId);
    // He has gone to stop other work meanwhile.
    if (this.screen.destroyed) return;
    // Where the record doesn't say how it stands, the list does.
    if (permit_status && !offersTo(this.role(), permit_status).includes('edit')) {
      throw new UserError(`${this.permitNumber()} can no longer be edited: its status has changed.`);
    }
    // What can't be read is told here, before anything could be saved over it.
    readWork(permit_forms?.permit_form_work_type_high_risk as HighRiskWork | undefined);
    await this.router.navigate(['/editpermit'], { queryParams: { permitId }, replaceUrl: true });
  }, this.telling);

  /** A change that was begun and neither handed in nor given up is gone on with. */
  protected readonly modify = action(async () => {
    const permitId = this.permitId();
    const begun = this.drafts.changeOf(permitId) ?? '';
    const { changeId: lastId } = this.router.parseUrl(begun).queryParams;
    const last = lastId && (await this.changes.getSelectedHighRiskChangePermit(lastId).catch(goneIfRefused));
    if (last && mayBeDraft(last.permit_change_status)) {
      return void (await this.router.navigateByUrl(begun, { replaceUrl: true }));
    }
    const permit = { permit_id: permitId, permit_number: this.permitNumber() };
    const { _id: changeId } = await this.changes.createDraftRequestorPermitModification(permit);
    if (lastId) this.beginNext(lastId, last);
    await this.router.navigate(['/modifypermit'], { queryParams: { permitId, changeId }, replaceUrl: true });
  }, this.telling);

  /** What one request asks for, the next one doesn't. With one that came back he goes on, and declares all anew. */
  private beginNext(lastId: string, last?: PermitChangeRecord): void {
    const record = changeTo(this.permitId());
    if (last && cameBack(last)) return this.unsent.expireAll(record);
    const kept = <T>(form: string) => this.unsent.read<T>(this.unsent.storageKey(form, record))?.value;
    const team = kept<EnteredTeam>('changed-team');
    const forms = team && changeForms(team, kept<WorkForm>('high-risk-work') ?? {});
    // He has learnt it, or the record tells: then something may have been changed since.
    const isIn = team?.handedIn === lastId || (!!last && isHandedIn(last));
    if (isIn && isEquivalent(team?.sent, forms)) this.unsent.removeAll(record);
    // It was handed in unnoticed, decided on, and given up in the list.
    else if (last?.permit_change_status === 'CANCELLED' && last.review_comment?.length) {
      this.unsent.expireAll(record);
    }
  }
}
