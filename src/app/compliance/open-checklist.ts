import { Injectable, computed, inject, signal } from '@angular/core';
import { arriving, following } from '../core/api/arriving';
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
  /** Its row in the list of whoever opened it. Stopping work waits for no list: it may be missing, or come later. */
  row?: CmChecklistListRow;
  /** He has a part in it; where the list is missing, as he had before, or by how he has opened it. */
  isOwn: boolean;
  /** What is still to be answered, before anybody has. It may be missing, too. */
  asked?: Assessment;
  /** When the server was asked for it, on the clock of this page. */
  askedAt: number;
}

/** An inspection was handed in, or a colleague is at it. One that was cancelled is begun anew. */
export function isToRead({ record, isOwn }: OpenChecklist): boolean {
  const { checklist_segment, checklist_status: status } = record;
  const isHis = isOwn && !isHandedIn(status, 'CI');
  return hasAnswers(checklist_segment?.ci) && !isHis && !status.startsWith('QA') && !isCancelled(status);
}

/** The checklist that the address names: `?id=…`, or `?checklistId=…` where an inspection is read. */
@Injectable()
export class OpenChecklistService extends OpenRecord<OpenChecklist> {
  private readonly role = inject(AuthService).loginRole;
  /** The list from which it was opened: "Close" leads back there. */
  readonly list = signal<string | undefined>(undefined);
  /** What that has just said of it stands in where it can't be read again. */
  readonly listed: CmChecklistListRow[] = [];
  readonly record = computed(() => this.loaded.value()?.record);
  /** How screens name it, and say how it stands. */
  readonly name = computed(() =>
    [this.record()?.checklist_number, this.record()?.checklist_status, this.record()?.company_name]
      .filter(Boolean)
      .join(' · '),
  );
  /** An assessor goes on with his answers; whoever reworks never sees those. */
  readonly isAskedKnown = computed(() => {
    const { record, asked } = this.present;
    return !!asked || (this.role() !== 'REWORK' && hasAnswers(record.checklist_segment?.qa));
  });

  constructor() {
    const checklists = inject(ChecklistCmService);
    const role = inject(AuthService).loginRole;
    const id = addressQuery('id');
    const checklistId = addressQuery('checklistId');
    const isSaved = addressQuery('isEditingSavedChecklist');
    const ask = async (record: CmChecklistRecord): Promise<Assessment | undefined> => {
      if (role() === 'REWORK') return toMend(await checklists.getQaciReworkSegment(record._id));
      const { checklist_segment, checklist_type_id, tenant_id } = record;
      if (hasAnswers(checklist_segment?.qa) || !checklist_type_id) return undefined;
      return begin(await checklists.getSegment(tenant_id?._id ?? '', checklist_type_id));
    };
    let last: OpenChecklist | undefined;
    super(
      computed(() => id() ?? checklistId()),
      async (id) => {
        const askedAt = performance.now();
        const shown = this.listed.splice(0);
        const reading = checklists.getChecklistDetails(id);
        const listed =
          role() === 'REWORK'
            ? checklists.getChecklistRework()
            : checklists.getChecklistActive(role() as ListedFor);
        const details = arriving({ rows: listed, asked: reading.then(ask) });
        const read = await reading;
        await details.soon();
        // What can't be learnt again is as it was: whoever is answering goes on.
        const before = last?.record._id === id ? { ...last } : undefined;
        const isInspected = ({ checklist_status }: CmChecklistRecord) => isOpen(checklist_status, 'CI');
        // Who has begun an inspection meanwhile, only his list tells.
        if (before && !isInspected(before.record) && isInspected(read)) await listed;
        const now = computed((): OpenChecklist => {
          const { rows, asked = before?.asked } = details();
          const row = (rows ?? shown).find(({ checklist_id }) => checklist_id === id);
          const checklist_status = read.checklist_status || (row?.checklist_status ?? '');
          const isOwn = rows ? !!row : (before?.isOwn ?? !!isSaved());
          return { record: { ...read, checklist_status }, row, isOwn, asked, askedAt };
        });
        return (last = following(now));
      },
    );
  }

  protected override tell({ record, asked }: OpenChecklist): Section[] {
    return tellChecklist(record, this.role() === 'REWORK' ? asked : undefined);
  }
}
