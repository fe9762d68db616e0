import { Injectable, computed, inject, signal } from '@angular/core';
import { AuthService } from '../core/session/auth.service';
import { addressQuery } from '../core/ui/address';
import { OpenRecord } from '../records/open-record';
import type { Section } from '../records/section';
import { type Assessment, begin, hasAnswers, toMend } from './assessment';
import type { CmChecklistListRow, CmChecklistRecord } from './checklist-record';
import { ChecklistCmService } from './checklist-cm.service';
import type { ListedFor } from './checklist-status';
import { tellChecklist } from './recorded-checklist';

export interface OpenChecklist {
  record: CmChecklistRecord;
  /** Its row in the list of whoever opened it; nothing once he has no part in it any more. */
  row?: CmChecklistListRow;
  /** What is still to be answered, before anybody has. Stopping work doesn't wait for it: it may be missing. */
  asked?: Assessment;
}

/** The checklist that the address names: `?id=…`, or `?checklistId=…` where an inspection is read. */
@Injectable()
export class OpenChecklistService extends OpenRecord<OpenChecklist> {
  private readonly role = inject(AuthService).loginRole;
  /** The list from which it was opened: "Close" leads back there. */
  readonly list = signal<string | undefined>(undefined);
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
        const [record, rows] = await Promise.all([
          checklists.getChecklistDetails(id),
          role() === 'REWORK'
            ? checklists.getChecklistRework()
            : checklists.getChecklistActive(role() as ListedFor),
        ]);
        const row = rows.find(({ checklist_id }) => checklist_id === id);
        // Whoever is answering goes on, also when he can't be asked again.
        const asked = await ask(record).catch(() => (last?.record._id === id ? last.asked : undefined));
        const checklist_status = record.checklist_status || (row?.checklist_status ?? '');
        return (last = { record: { ...record, checklist_status }, row, asked });
      },
    );
  }

  protected override tell({ record, asked }: OpenChecklist): Section[] {
    return tellChecklist(record, this.role() === 'REWORK' ? asked : undefined);
  }
}
