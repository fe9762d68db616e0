import { DestroyRef, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { UserError } from '../core/api/failure';
import { UnsentService } from '../core/session/unsent.service';
import { type Entries, entries } from '../core/ui/entries';
import type { CertifiedWork } from '../high-risk-work/certificates';
import { HOSTS, type Host } from '../high-risk-work/hosts';
import { PAGES, type PageId, type Segment } from '../high-risk-work/items';
import type { HighRiskWork } from '../high-risk-work/record';
import { mergedWork, withoutDeclarations } from '../high-risk-work/rules';
import { categoriesToSave, equipmentToSave, readWork } from '../high-risk-work/stored-work';
import type { WorkForm } from '../high-risk-work/work-form';
import { type OpenPermit, OpenPermitService } from '../permits/open-permit';
import type { PermitRecord } from '../permits/permit-record';
import { PermitsService } from '../permits/permits.service';
import { ChangeRequestsService } from './change-requests.service';
import { contentOf } from './modalpopup/recorded-permit';

interface Wizard {
  host: Host;
  /** The id of what is written. */
  record: string;
  isCertified: (work: CertifiedWork) => Promise<boolean>;
}

/** Three wizards share the pages about the work: they write a new permit, correct one, or ask for a change to one. */
export function wizard(): Wizard {
  const { changeId, draftId = changeId } = inject(ActivatedRoute).snapshot.queryParams;
  const changes = inject(ChangeRequestsService);
  const permits = inject(PermitsService);
  const { _id, permit_status } = inject(OpenPermitService).record;
  if (changeId) {
    return {
      host: HOSTS.change,
      record: changeId,
      isCertified: (work) => changes.getRequestorChangePermitTeamMemberRoleEligibilityCheck(draftId, work),
    };
  }
  const isCertified = (work: CertifiedWork) => permits.teamMembersRoleEligibilityCheck(_id, work);
  return permit_status === 'DRAFT'
    ? { host: HOSTS.creation, record: _id, isCertified }
    : { host: HOSTS.edit, record: _id, isCertified };
}

const workIn = ({ permit_forms }: PermitRecord) =>
  permit_forms?.permit_form_work_type_high_risk as HighRiskWork | undefined;

/** What a page of the form shows of a permit. */
export function partOf(page: PageId, permit: PermitRecord): unknown {
  const { segments }: { segments: Segment[] } = PAGES[page];
  return segments.map(({ key }) => workIn(permit)?.[key]);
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
  inject(DestroyRef).onDestroy(unsent.opened(() => unsent.remove(others)));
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
    told: form === 'work' ? categoriesToSave : equipmentToSave,
    anew: withoutDeclarations,
  });
  // Nobody knows on which day an older record's declarations were made.
  const isOfToday = new Date(open.record.created_at).toDateString() === unsent.today();
  if (!isKept && !isOfToday) entered.update(withoutDeclarations);
  return entered;
}

/** Before all is handed in: leads to the first step that lacks something, and says what. */
export function leadBack(): (gaps: Record<string, string | undefined>) => Promise<void> {
  const open = inject(OpenPermitService);
  return async (gaps) => {
    const [gap] = Object.entries(gaps).filter(([, text]) => text);
    if (!gap) return;
    await open.goOn(gap[0]);
    throw new UserError(gap[1]!);
  };
}

const TO_AMEND = ['amend and resubmit', 'pending ammendment'];

/** The server waits until the permit is handed in, or corrected. */
export function isAwaited({ record: { permit_status }, own }: OpenPermit): boolean {
  const isToAmend = !own || TO_AMEND.includes(own.role_action);
  return permit_status === 'DRAFT' || (permit_status === 'REJECTED' && isToAmend);
}

/** The server has it, and nobody has given it up. */
export function isHandedIn(open: OpenPermit): boolean {
  return !isAwaited(open) && open.record.permit_status !== 'CANCELLED';
}

/**
 * Saves what was entered on a page about the work. Requestor and Supervisor may correct a permit at the same time: each
 * sees first what the other has changed.
 */
export function saveWork(
  entered: Entries<WorkForm>,
  toSave: typeof categoriesToSave,
  save: (permitId: string, work: HighRiskWork) => Promise<void>,
): () => Promise<void> {
  const open = inject(OpenPermitService);
  const isDone = () => isHandedIn(open.present) && !entered.isChanged();
  return () =>
    open.asSeen(() => save(open.record._id, toSave(entered(), workIn(open.record))), {
      tell: ({ record }) => contentOf(record),
      isDone,
      entered,
    });
}
