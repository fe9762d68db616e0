import { Injectable, computed, inject } from '@angular/core';
import { Router } from '@angular/router';
import { UserError } from '../core/api/failure';
import { addressQuery } from '../core/ui/address';
import { OpenRecord } from '../records/open-record';
import { type Section, statusIn } from '../records/section';
import { ownLanding } from '../sign-in/own-landing';
import { SIGN_IN_MODULES } from '../sign-in/sign-in-modules';
import { type SsChecklistRecord, isDraft, typeName } from './checklist';
import { ChecklistService } from './checklist.service';
import { recordedSiteChecklist } from './recorded-site-checklist';

/** The checklist that the address names, `?checklistId=…`. */
@Injectable()
export class OpenSiteChecklistService extends OpenRecord<SsChecklistRecord> {
  private readonly checklists = inject(ChecklistService);
  private readonly home = ownLanding(SIGN_IN_MODULES.siteChecklists);
  private readonly navigation = inject(Router);
  /** The checklist's number, type and order, for headings. */
  readonly name = computed(() => {
    const checklist = this.loaded.value();
    const { checklist_title } = checklist?.checklist_details ?? {};
    return [checklist?.checklist_number, typeName(checklist?.checklist_type), checklist_title]
      .filter(Boolean)
      .join(' · ');
  });

  constructor() {
    super(addressQuery('checklistId'));
  }

  protected override read(id: string): Promise<SsChecklistRecord> {
    return this.checklists.getChecklistById(id);
  }

  protected override describe(checklist: SsChecklistRecord): Section[] {
    const supervisor = checklist.checklist_details?.supervisor_id;
    return [statusIn(checklist.checklist_status), ...recordedSiteChecklist(checklist, supervisor)];
  }

  /** Throws if the server refuses a member of the team, and returns to `chosen`, the step in which the team was chosen. */
  async requireEligible(chosen?: string): Promise<void> {
    const { _id } = this.current;
    if (!isDraft(this.current) || (await this.checklists.checkEligibilityForGroupTeammembers(_id))) return;
    if (chosen) await this.openStep(chosen);
    throw new UserError('User is not eligible to continue this checklist!');
  }

  /** Back to the user's list. `order` tells it that the user hasn't just signed in. */
  async backToList(): Promise<void> {
    await this.navigation.navigate([this.home()], { queryParams: { order: true }, replaceUrl: true });
  }
}
