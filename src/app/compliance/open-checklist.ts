import { Injectable, computed, inject, signal } from '@angular/core';
import { relatedData, liveView } from '../core/api/related-data';
import { AuthService } from '../core/session/auth.service';
import { addressQuery } from '../core/ui/address';
import { OpenRecord } from '../records/open-record';
import type { Section } from '../records/section';
import { type Assessment, begin, hasAnswers, toMend } from './assessment';
import type { CmChecklistListRow, CmChecklistRecord } from './checklist-record';
import { ChecklistCmService } from './checklist-cm.service';
import { type ListedFor, isCancelled, isHandedIn, isOpen } from './checklist-status';
import { tellChecklist } from './recorded-checklist';

export interface OpenChecklist {
  record: CmChecklistRecord;
  /** The checklist's row in the user's list. It may be missing or load later, because stopping work doesn't wait for lists. */
  row?: CmChecklistListRow;
  /** The user's list has it. Without the list: as before, or by how the checklist was opened. */
  isOwn: boolean;
  /** The questions, as long as the record has no answers. They may be missing or load later, too. */
  asked?: Assessment;
  /** When it was requested, by `performance.now()`. */
  askedAt: number;
}

/** The inspection is submitted, or a colleague is working on it. A cancelled one can be started again. */
export function isToRead({ record, isOwn }: OpenChecklist): boolean {
  const { checklist_segment, checklist_status: status } = record;
  const isHis = isOwn && !isHandedIn(status, 'CI');
  return hasAnswers(checklist_segment?.ci) && !isHis && !status.startsWith('QA') && !isCancelled(status);
}

/** The checklist that the address names: `?id=…`, or `?checklistId=…` where an inspection is read. */
@Injectable()
export class OpenChecklistService extends OpenRecord<OpenChecklist> {
  private readonly checklists = inject(ChecklistCmService);
  private readonly isSaved = addressQuery('isEditingSavedChecklist');
  private readonly role = inject(AuthService).loginRole;
  /** The list from which it was opened: "Close" leads back there. */
  readonly list = signal<string | undefined>(undefined);
  /** The rows of that list, used until the list has loaded again, or if that fails. */
  readonly listed: CmChecklistListRow[] = [];
  readonly record = computed(() => this.loaded.value()?.record);
  /** The checklist's number, status and company, for headings. */
  readonly name = computed(() =>
    [this.record()?.checklist_number, this.record()?.checklist_status, this.record()?.company_name]
      .filter(Boolean)
      .join(' · '),
  );
  /** Whether the questions have loaded. The record's answers contain them, but not those for a rework. */
  readonly isAskedKnown = computed(() => {
    const { record, asked } = this.current;
    return !!asked || (this.role() !== 'REWORK' && hasAnswers(record.checklist_segment?.qa));
  });

  constructor() {
    const [id, checklistId] = [addressQuery('id'), addressQuery('checklistId')];
    super(computed(() => id() ?? checklistId()));
  }

  protected override async read(id: string, last?: OpenChecklist): Promise<OpenChecklist> {
    const askedAt = performance.now();
    const shown = this.listed.splice(0);
    const reading = this.checklists.getChecklistDetails(id);
    const listed =
      this.role() === 'REWORK'
        ? this.checklists.getChecklistRework()
        : this.checklists.getChecklistActive(this.role() as ListedFor);
    const details = relatedData({ rows: listed, asked: reading.then((record) => this.questionsOf(record)) });
    const read = await reading;
    await details.waitBriefly();
    // What can't be loaded again stays as it was: the user goes on answering.
    const before = last && { ...last };
    const isInspected = ({ checklist_status }: CmChecklistRecord) => isOpen(checklist_status, 'CI');
    // Only the list tells who has begun an inspection since.
    if (before && !isInspected(before.record) && isInspected(read)) await listed;
    const now = computed((): OpenChecklist => {
      const { rows, asked = before?.asked } = details();
      const row = (rows ?? shown).find(({ checklist_id }) => checklist_id === id);
      const checklist_status = read.checklist_status || (row?.checklist_status ?? '');
      const isOwn = rows ? !!row : (before?.isOwn ?? !!this.isSaved());
      return { record: { ...read, checklist_status }, row, isOwn, asked, askedAt };
    });
    return liveView(now);
  }

  private async questionsOf(record: CmChecklistRecord): Promise<Assessment | undefined> {
    if (this.role() === 'REWORK') return toMend(await this.checklists.getQaciReworkSegment(record._id));
    const { checklist_segment, checklist_type_id, tenant_id } = record;
    if (hasAnswers(checklist_segment?.qa) || !checklist_type_id) return undefined;
    return begin(await this.checklists.getSegment(tenant_id?._id ?? '', checklist_type_id));
  }

  protected override describe({ record, asked }: OpenChecklist): Section[] {
    return tellChecklist(record, this.role() === 'REWORK' ? asked : undefined);
  }
}
