import { inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { UserError } from '../core/api/failure';
import { same } from '../core/merging';
import { UnsentService } from '../core/session/unsent.service';
import { type Entries, entries } from '../core/ui/entries';
import type { Lack } from '../core/ui/lack';
import type { CertifiedWork } from '../high-risk-work/certificates';
import { HOSTS, type Host } from '../high-risk-work/hosts';
import { PAGES, type PageId, type Segment } from '../high-risk-work/items';
import type { HighRiskWork } from '../high-risk-work/high-risk-work';
import { withoutDeclarations } from '../high-risk-work/rules';
import { type categoriesToSave, mergedWork, readWork, workSaid } from '../high-risk-work/stored-work';
import type { WorkForm } from '../high-risk-work/work-form';
import { type OpenPermit, OpenPermitService } from '../permits/open-permit';
import { type PermitRecord, mayBeDraft } from '../permits/permit-record';
import { PermitsService } from '../permits/permits.service';
import { changeTo } from '../permits/unfinished-draft.service';
import type { Act } from '../records/open-record';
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
  return workSaid(PAGES[page].segments, readWork(workIn(permit)));
}

/**
 * What is entered about the work. Protective equipment and safety measures are one form on two pages; a change request
 * is one on all three, and begins empty.
 */
export function workEntries(form: 'work' | 'equipment'): Entries<WorkForm> {
  const { host, record } = wizard();
  if (host === HOSTS.change) {
    return entries<WorkForm>({
      form: 'high-risk-work',
      record,
      begin: () => ({}),
      anew: withoutDeclarations,
    });
  }
  const open = inject(OpenPermitService);
  const unsent = inject(UnsentService);
  // Whoever gives up here gives up what he had entered on the other pages, too.
  const others = unsent.keyOf(form === 'work' ? 'high-risk-equipment' : 'high-risk-work', record);
  unsent.opened(() => unsent.remove(others));
  const { work, equipment, measures } = PAGES;
  const segments: Segment[] = form === 'work' ? work.segments : [...equipment.segments, ...measures.segments];
  const ids = segments.flatMap(({ items }) => items.map(({ id }) => id));
  const begin = (): WorkForm => {
    const stored = readWork(workIn(open.record));
    return Object.fromEntries(ids.map((id) => [id, stored[id]]));
  };
  const isKept = !!unsent.read(unsent.keyOf(`high-risk-${form}`, record));
  const entered = entries<WorkForm>({
    form: `high-risk-${form}`,
    record,
    begin,
    merge: mergedWork,
    says: (entered) => workSaid(segments, entered),
    state: () => wordsOn(open.record),
    anew: withoutDeclarations,
  });
  // The record doesn't say when its declarations were made.
  if (!isKept && unsent.isExpired(open.record.created_at)) entered.update(withoutDeclarations);
  return entered;
}

/** Before all is handed in: leads to the first step that lacks something, and says what. */
export function leadBack(): (steps: Record<string, Lack | undefined>) => Promise<void> {
  const open = inject(OpenPermitService);
  return async (steps) => {
    for (const [step, lack] of Object.entries(steps)) {
      if (!lack) continue;
      await open.goOn(step);
      throw new UserError(lack.text);
    }
  };
}

const wordsOn = ({ permit_forms }: PermitRecord) => allWords(permit_forms ?? {});

interface Saving {
  handsIn?: boolean;
  /** On what else of the permit he stands. */
  about?: Act<OpenPermit>['about'];
}

/**
 * Saves what was entered on a page about the work; with the last one, `handsIn`, the permit goes to whoever decides next.
 * Requestor and Supervisor may correct it at the same time: each sees first what the other has changed, and why it was
 * rejected again.
 */
export function saveWork(
  form: Entries<WorkForm>,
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
    await open.asSeen({
      form,
      about,
      isDone: ({ record }) => {
        const { permit_status } = record;
        if (!isOpen(record)) return handsIn && permit_status !== 'CANCELLED';
        // With new words it was sent back again.
        return same(wordsOn(record), words) && !(handsIn && mayBeDraft(permit_status));
      },
      send: async () => {
        const { _id, permit_number } = open.record;
        if (isOpen(open.record)) return save(_id, toSave(form(), workIn(open.record)));
        await open.goOn('/modalpopup');
        throw new UserError(`${permit_number} was decided on meanwhile: it can't be corrected any more.`);
      },
    });
  };
}
