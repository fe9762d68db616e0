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
  isReturned,
  isSubmitted,
} from './change-requests.service';
import { offersTo } from './decisions/offers';
import { changeForms } from './modifypermit/sync-change-request';
import type { EnteredTeam } from './modifypermit/changed-team';

/** The button to edit a permit that isn't approved yet, or to request a change to a running one. */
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
  private readonly unfinishedDrafts = inject(UnfinishedDraftService);
  private readonly permits = inject(PermitsService);
  private readonly role = inject(AuthService).loginRole;
  private readonly router = inject(Router);
  private readonly screen = inject(DestroyRef);
  private readonly formDrafts = inject(FormDraftsService);
  readonly permitId = input.required<string>();
  readonly permitNumber = input.required<string>();
  readonly offer = input.required<'edit' | 'modify'>();
  /** Editing the permit is the user's next step. */
  readonly isNext = input(false);
  /** The permit can't be edited or changed: its status may be outdated. */
  readonly failed = output();

  private readonly options = { failed: () => this.screen.destroyed || this.failed.emit() };
  protected readonly edit = action(async () => {
    const permitId = this.permitId();
    const { permit_forms, permit_status } = await this.permits.getPermit(permitId);
    // The user has left the screen meanwhile, perhaps to stop other work.
    if (this.screen.destroyed) return;
    // If the record has no status, the one in the list counts.
    if (permit_status && !offersTo(this.role(), permit_status).includes('edit')) {
      throw new UserError(`${this.permitNumber()} can no longer be edited: its status has changed.`);
    }
    // Throws if the recorded work can't be read: the form would overwrite it.
    readWork(permit_forms?.permit_form_work_type_high_risk as HighRiskWork | undefined);
    await this.router.navigate(['/editpermit'], { queryParams: { permitId }, replaceUrl: true });
  }, this.options);

  /** Continues the change request that the user has started on this phone, or starts a new one if that is no longer a draft. */
  protected readonly modify = action(async () => {
    const permitId = this.permitId();
    const lastStep = this.unfinishedDrafts.changeOf(permitId) ?? '';
    const { changeId: lastId } = this.router.parseUrl(lastStep).queryParams;
    const last = lastId && (await this.changes.getSelectedHighRiskChangePermit(lastId).catch(goneIfRefused));
    if (last && mayBeDraft(last.permit_change_status)) {
      return void (await this.router.navigateByUrl(lastStep, { replaceUrl: true }));
    }
    const permit = { permit_id: permitId, permit_number: this.permitNumber() };
    const { _id: changeId } = await this.changes.createDraftRequestorPermitModification(permit);
    if (lastId) this.prepareDraftsAfter(lastId, last);
    await this.router.navigate(['/modifypermit'], { queryParams: { permitId, changeId }, replaceUrl: true });
  }, this.options);

  /**
   * Prepares the stored drafts for a new request. After a submitted request they are removed, so that nothing is requested
   * twice. After a returned one they stay, without their declarations.
   */
  private prepareDraftsAfter(lastId: string, last?: PermitChangeRecord): void {
    const recordId = changeTo(this.permitId());
    if (last && isReturned(last)) return this.formDrafts.expireAll(recordId);
    const stored = <T>(form: string) =>
      this.formDrafts.read<T>(this.formDrafts.storageKey(form, recordId))?.value;
    const team = stored<EnteredTeam>('changed-team');
    const forms = team && changeForms(team, stored<WorkForm>('high-risk-work') ?? {});
    // It was submitted, as this phone or the record knows. The user may have changed the drafts since.
    const wasSubmitted = team?.handedIn === lastId || (!!last && isSubmitted(last));
    if (wasSubmitted && isEquivalent(team?.sent, forms)) this.formDrafts.removeAll(recordId);
    // It was submitted without a response. Then it was reviewed, and cancelled in the list.
    else if (last?.permit_change_status === 'CANCELLED' && last.review_comment?.length) {
      this.formDrafts.expireAll(recordId);
    }
  }
}
