import { Injectable, computed, inject, signal } from '@angular/core';
import { relatedData, liveView } from '../core/api/related-data';
import { AuthService } from '../core/session/auth.service';
import { addressQuery } from '../core/ui/address';
import { OpenRecord } from '../records/open-record';
import type { Section } from '../records/section';
import { type Assessment, unansweredAssessment, hasAnswers, withoutAnswers } from './assessment';
import type { CmChecklistListRow, CmChecklistRecord } from './checklist-record';
import { ChecklistCmService } from './checklist-cm.service';
import { type ListedFor, isCancelled, isSubmitted, isOpen } from './checklist-status';
import { describeChecklist } from './recorded-checklist';

export interface OpenChecklist {
  record: CmChecklistRecord;
  /** The checklist's row in the user's list. It may be missing or load later, because stopping work doesn't wait for lists. */
  row?: CmChecklistListRow;
  /**
   * The user's list has it. If the list can't be loaded, the last known answer counts, or how the checklist was opened.
   * Undefined if neither tells.
   */
  isOwn?: boolean;
  /** The questions, as long as the record has no answers. They may be missing or load later, too. */
  questions?: Assessment;
  /** When it was requested, by `performance.now()`. */
  requestedAt: number;
}

/** The inspection is read-only: it is submitted, or a colleague is working on it. A cancelled one can be started again. */
export function isToRead({ record, isOwn }: OpenChecklist): boolean {
  const { checklist_segment, checklist_status: status } = record;
  const isEditable = isOwn && !isSubmitted(status, 'CI');
  return hasAnswers(checklist_segment?.ci) && !isEditable && !status.startsWith('QA') && !isCancelled(status);
}

/** A colleague has started the inspection, and hasn't submitted it. */
export function isWithColleague({ record, isOwn }: OpenChecklist): boolean {
  return isOwn === false && isOpen(record.checklist_status, 'CI');
}

/** The checklist that the address names: `?id=…`, or `?checklistId=…` where an inspection is read. */
@Injectable()
export class OpenChecklistService extends OpenRecord<OpenChecklist> {
  private readonly checklists = inject(ChecklistCmService);
  private readonly isSaved = addressQuery('isEditingSavedChecklist');
  private readonly role = inject(AuthService).loginRole;
  /** The inspector's list from which it was opened: "Close" leads back to that tab. */
  readonly list = signal<string | undefined>(undefined);
  /** The row that the Quality Assessor has opened, used until the list has loaded again, or if that fails. */
  readonly listed: CmChecklistListRow[] = [];
  readonly record = computed(() => this.loaded.value()?.record);
  /** The checklist's number, status and company, for headings. */
  readonly name = computed(() =>
    [this.record()?.checklist_number, this.record()?.checklist_status, this.record()?.company_name]
      .filter(Boolean)
      .join(' · '),
  );
  /** Whether the questions have loaded. The record's answers contain them, but not those for a rework. */
  readonly hasQuestions = computed(() => {
    const { record, questions } = this.current;
    return !!questions || (this.role() !== 'REWORK' && hasAnswers(record.checklist_segment?.qa));
  });

  constructor() {
    const [id, checklistId] = [addressQuery('id'), addressQuery('checklistId')];
    super(computed(() => id() ?? checklistId()));
  }

  protected override async read(id: string, last?: OpenChecklist): Promise<OpenChecklist> {
    const requestedAt = performance.now();
    const knownRows = this.listed.splice(0);
    const recordRequest = this.checklists.getChecklistDetails(id);
    const rowsRequest =
      this.role() === 'REWORK'
        ? this.checklists.getChecklistRework()
        : this.checklists.getChecklistActive(this.role() as ListedFor);
    const details = relatedData({
      rows: rowsRequest,
      questions: recordRequest.then((record) => this.questionsOf(record)),
    });
    const loaded = await recordRequest;
    await details.waitBriefly();
    // Questions that can't be reloaded stay as they were, so that the user can go on answering.
    const before = last && { ...last };
    const isInspected = ({ checklist_status }: CmChecklistRecord) => isOpen(checklist_status, 'CI');
    // An inspection has been started since. Only the list tells whether by this user.
    if (before && !isInspected(before.record) && isInspected(loaded)) await rowsRequest;
    const current = computed((): OpenChecklist => {
      const { rows, questions = before?.questions } = details();
      const row = (rows ?? knownRows).find(({ checklist_id }) => checklist_id === id);
      const checklist_status = loaded.checklist_status || (row?.checklist_status ?? '');
      const isOwn = rows ? !!row : (before?.isOwn ?? (this.isSaved() ? true : undefined));
      return { record: { ...loaded, checklist_status }, row, isOwn, questions, requestedAt };
    });
    return liveView(current);
  }

  private async questionsOf(record: CmChecklistRecord): Promise<Assessment | undefined> {
    if (this.role() === 'REWORK')
      return withoutAnswers(await this.checklists.getQaciReworkSegment(record._id));
    const { checklist_segment, checklist_type_id, tenant_id } = record;
    if (hasAnswers(checklist_segment?.qa) || !checklist_type_id) return undefined;
    return unansweredAssessment(await this.checklists.getSegment(tenant_id?._id ?? '', checklist_type_id));
  }

  protected override obstacle(): string {
    return isWithColleague(this.current) ? 'A colleague is inspecting it now.' : '';
  }

  protected override describe({ record, questions }: OpenChecklist): Section[] {
    return describeChecklist(record, this.role() === 'REWORK' ? questions : undefined);
  }
}
