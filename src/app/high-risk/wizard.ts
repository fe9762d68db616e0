import { inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { UserError } from '../core/api/failure';
import { isEquivalent } from '../core/merging';
import { FormDraftsService } from '../core/session/form-drafts.service';
import { type FormDraft, formDraft } from '../core/ui/form-draft';
import type { FormIssue } from '../core/ui/form-issue';
import type { CertifiedWork } from '../high-risk-work/certificates';
import { HOSTS, type Host } from '../high-risk-work/hosts';
import { PAGES, type PageId, type Segment } from '../high-risk-work/items';
import type { HighRiskWork } from '../high-risk-work/high-risk-work';
import { withoutDeclarations } from '../high-risk-work/rules';
import { type categoriesToSave, mergeWork, readWork, comparableWork } from '../high-risk-work/stored-work';
import type { WorkForm } from '../high-risk-work/work-form';
import { type OpenPermit, OpenPermitService } from '../permits/open-permit';
import { type PermitRecord, mayBeDraft } from '../permits/permit-record';
import { PermitsService } from '../permits/permits.service';
import { changeTo } from '../permits/unfinished-draft.service';
import type { Submission } from '../records/open-record';
import { ChangeRequestsService } from './change-requests.service';
import { allWords } from '../permits/comments';

interface Wizard {
  host: Host;
  /** The id of what is written. */
  record: string;
  isCertified: (work: CertifiedWork) => Promise<boolean>;
}

/** Three wizards share the pages about the work: they write a new permit, correct one, or ask for a change to one. */
export function wizard(): Wizard {
  const { changeId } = inject(ActivatedRoute).snapshot.queryParams;
  const changes = inject(ChangeRequestsService);
  const permits = inject(PermitsService);
  const { _id, permit_status } = inject(OpenPermitService).record;
  if (changeId) {
    return {
      host: HOSTS.change,
      record: changeTo(_id),
      isCertified: (work) => changes.getRequestorChangePermitTeamMemberRoleEligibilityCheck(changeId, work),
    };
  }
  const isCertified = (work: CertifiedWork) => permits.teamMembersRoleEligibilityCheck(_id, work);
  return { host: mayBeDraft(permit_status) ? HOSTS.creation : HOSTS.edit, record: _id, isCertified };
}

const workIn = ({ permit_forms }: PermitRecord) =>
  permit_forms?.permit_form_work_type_high_risk as HighRiskWork | undefined;

/** What a page of the form shows of a permit. */
export function partOf(page: PageId, permit: PermitRecord): unknown {
  return comparableWork(PAGES[page].segments, readWork(workIn(permit)));
}

/**
 * What is entered about the work. Protective equipment and safety measures are one form on two pages; a change request
 * is one on all three, and begins empty.
 */
export function workEntries(form: 'work' | 'equipment'): FormDraft<WorkForm> {
  const { host, record } = wizard();
  if (host === HOSTS.change) {
    return formDraft<WorkForm>({
      form: 'high-risk-work',
      recordId: record,
      fromRecord: () => ({}),
      expire: withoutDeclarations,
    });
  }
  const open = inject(OpenPermitService);
  const unsent = inject(FormDraftsService);
  // Whoever gives up here gives up what he had entered on the other pages, too.
  const others = unsent.storageKey(form === 'work' ? 'high-risk-equipment' : 'high-risk-work', record);
  unsent.onDiscard(() => unsent.remove(others));
  const { work, equipment, measures } = PAGES;
  const segments: Segment[] = form === 'work' ? work.segments : [...equipment.segments, ...measures.segments];
  const ids = segments.flatMap(({ items }) => items.map(({ id }) => id));
  const begin = (): WorkForm => {
    const stored = readWork(workIn(open.record));
    return Object.fromEntries(ids.map((id) => [id, stored[id]]));
  };
  const isKept = !!unsent.read(unsent.storageKey(`high-risk-${form}`, record));
  const entered = formDraft<WorkForm>({
    form: `high-risk-${form}`,
    recordId: record,
    fromRecord: begin,
    merge: mergeWork,
    compareBy: (entered) => comparableWork(segments, entered),
    dependsOn: () => wordsOn(open.record),
    expire: withoutDeclarations,
  });
  // The record doesn't say when its declarations were made.
  if (!isKept && unsent.isExpired(open.record.created_at)) entered.update(withoutDeclarations);
  return entered;
}

/** Before all is handed in: leads to the first step that lacks something, and says what. */
export function leadBack(): (steps: Record<string, FormIssue | undefined>) => Promise<void> {
  const open = inject(OpenPermitService);
  return async (steps) => {
    for (const [step, lack] of Object.entries(steps)) {
      if (!lack) continue;
      await open.openStep(step);
      throw new UserError(lack.text);
    }
  };
}

const wordsOn = ({ permit_forms }: PermitRecord) => allWords(permit_forms ?? {});

interface Saving {
  handsIn?: boolean;
  /** On what else of the permit he stands. */
  about?: Submission<OpenPermit>['dependsOn'];
}

/**
 * Saves what was entered on a page about the work; with the last one, `handsIn`, the permit goes to whoever decides next.
 * Requestor and Supervisor may correct it at the same time: each sees first what the other has changed, and why it was
 * rejected again.
 */
export function saveWork(
  form: FormDraft<WorkForm>,
  toSave: typeof categoriesToSave,
  save: (permitId: string, work: HighRiskWork) => Promise<void>,
  { handsIn = false, about }: Saving = {},
): () => Promise<void> {
  const open = inject(OpenPermitService);
  open.watch(form);
  // Some servers call a rejected permit created again with the first page that is saved.
  const isOpen = ({ permit_status }: PermitRecord) =>
    mayBeDraft(permit_status) || permit_status === 'CREATED' || permit_status === 'REJECTED';
  return async () => {
    const words = wordsOn(open.record);
    await open.submit({
      draft: form,
      dependsOn: about,
      isDone: ({ record }) => {
        const { permit_status } = record;
        if (!isOpen(record)) return handsIn && permit_status !== 'CANCELLED';
        // With new words it was sent back again.
        return isEquivalent(wordsOn(record), words) && !(handsIn && mayBeDraft(permit_status));
      },
      send: async () => {
        const { _id, permit_number } = open.record;
        if (isOpen(open.record)) return save(_id, toSave(form(), workIn(open.record)));
        await open.openStep('/modalpopup');
        throw new UserError(`${permit_number} can no longer be edited: its status has changed.`);
      },
    });
  };
}
