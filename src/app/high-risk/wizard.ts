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
import { allComments } from '../permits/comments';

interface Wizard {
  host: Host;
  /** The id under which the phone stores the drafts. */
  recordId: string;
  isCertified: (work: CertifiedWork) => Promise<boolean>;
}

/** The wizard that is open. Three share the pages about the work: for a new permit, an edited one, and a change request. */
export function wizard(): Wizard {
  const { changeId } = inject(ActivatedRoute).snapshot.queryParams;
  const changes = inject(ChangeRequestsService);
  const permits = inject(PermitsService);
  const { _id, permit_status } = inject(OpenPermitService).record;
  if (changeId) {
    return {
      host: HOSTS.change,
      recordId: changeTo(_id),
      isCertified: (work) => changes.getRequestorChangePermitTeamMemberRoleEligibilityCheck(changeId, work),
    };
  }
  const isCertified = (work: CertifiedWork) => permits.teamMembersRoleEligibilityCheck(_id, work);
  return {
    host: mayBeDraft(permit_status) ? HOSTS.creation : HOSTS.edit,
    recordId: _id,
    isCertified,
  };
}

const workIn = ({ permit_forms }: PermitRecord) =>
  permit_forms?.permit_form_work_type_high_risk as HighRiskWork | undefined;

/** The part of a permit that a page about the work shows, to compare it. */
export function partOf(page: PageId, permit: PermitRecord): unknown {
  return comparableWork(PAGES[page].segments, readWork(workIn(permit)));
}

/**
 * The draft of the pages about the work. Equipment and safety measures share a draft. A change request has one draft for all
 * three pages, and starts empty.
 */
export function workDraft(form: 'work' | 'equipment'): FormDraft<WorkForm> {
  const { host, recordId } = wizard();
  if (host === HOSTS.change) {
    return formDraft<WorkForm>({
      form: 'high-risk-work',
      recordId,
      fromRecord: () => ({}),
      expire: withoutDeclarations,
    });
  }
  const open = inject(OpenPermitService);
  const formDrafts = inject(FormDraftsService);
  // Discarding this draft also discards that of the other pages.
  const otherDraft = formDrafts.storageKey(
    form === 'work' ? 'high-risk-equipment' : 'high-risk-work',
    recordId,
  );
  formDrafts.registerOpenForm(() => formDrafts.remove(otherDraft));
  const { work, equipment, measures } = PAGES;
  const segments: Segment[] = form === 'work' ? work.segments : [...equipment.segments, ...measures.segments];
  const ids = segments.flatMap(({ items }) => items.map(({ id }) => id));
  const fromRecord = (): WorkForm => {
    const stored = readWork(workIn(open.record));
    return Object.fromEntries(ids.map((id) => [id, stored[id]]));
  };
  return formDraft<WorkForm>({
    form: `high-risk-${form}`,
    recordId,
    fromRecord,
    merge: mergeWork,
    compareBy: (work) => comparableWork(segments, work),
    dependsOn: () => commentsOn(open.record),
    expire: withoutDeclarations,
    // The record has no time for its declarations.
    declaredAt: () => open.record.created_at,
  });
}

/** To be called before submitting. Opens the first incomplete step, and throws an error that says what is missing. */
export function openIncompleteStep(): (steps: Record<string, FormIssue | undefined>) => Promise<void> {
  const open = inject(OpenPermitService);
  return async (steps) => {
    for (const [step, issue] of Object.entries(steps)) {
      if (!issue) continue;
      await open.openStep(step);
      throw new UserError(issue.text);
    }
  };
}

const commentsOn = ({ permit_forms }: PermitRecord) => allComments(permit_forms ?? {});

interface SaveOptions {
  /** Saving the page also submits the permit. */
  submits?: boolean;
  /** What else in the permit the user relies on. */
  dependsOn?: Submission<OpenPermit>['dependsOn'];
}

/**
 * Saves a page about the work. Requestor and Supervisor may edit the same permit at the same time. Nothing is sent until the
 * user has seen what the other one has changed, and why the permit was rejected again.
 */
export function saveWork(
  form: FormDraft<WorkForm>,
  toSave: typeof categoriesToSave,
  save: (permitId: string, work: HighRiskWork) => Promise<void>,
  { submits = false, dependsOn }: SaveOptions = {},
): () => Promise<void> {
  const open = inject(OpenPermitService);
  open.watch(form);
  // On some servers, a rejected permit is CREATED again as soon as its first page is saved.
  const isOpen = ({ permit_status }: PermitRecord) =>
    mayBeDraft(permit_status) || permit_status === 'CREATED' || permit_status === 'REJECTED';
  return async () => {
    const comments = commentsOn(open.record);
    await open.submit({
      draft: form,
      dependsOn,
      isDone: ({ record }) => {
        const { permit_status } = record;
        if (!isOpen(record)) return submits && permit_status !== 'CANCELLED';
        // With a new comment, it was returned again.
        return isEquivalent(commentsOn(record), comments) && !(submits && mayBeDraft(permit_status));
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
