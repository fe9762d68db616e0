import { Injectable, computed, inject } from '@angular/core';
import { AuthService } from '../core/session/auth.service';
import { addressQuery } from '../core/ui/address';
import { OpenRecord } from '../records/open-record';
import { type Assessment, begin, hasAnswers, toMend } from './assessment';
import type { CmChecklistRecord } from './checklist-record';
import { ChecklistCmService } from './checklist-cm.service';

interface OpenChecklist {
  record: CmChecklistRecord;
  /** What is still to be answered, before anybody has. Stopping work doesn't wait for it: it may be missing. */
  asked?: Assessment;
}

/** The checklist that the address names: `?id=…`, or `?checklistId=…` where an inspection is read. */
@Injectable()
export class OpenChecklistService extends OpenRecord<OpenChecklist> {
  readonly record = computed(() => this.loaded.value()?.record);
  /** How screens name it. */
  readonly name = computed(() =>
    [this.record()?.checklist_number, this.record()?.company_name].filter(Boolean).join(' · '),
  );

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
    super(
      computed(() => id() ?? checklistId()),
      async (id) => {
        const record = await checklists.getChecklistDetails(id);
        return { record, asked: await ask(record).catch(() => undefined) };
      },
    );
  }

  protected override contentOf({ record }: OpenChecklist): unknown {
    return [record.checklist_status, record.checklist_segment, record.qaci_checklist_assessment];
  }
}
