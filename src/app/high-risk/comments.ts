import type { PermitForms, PermitRecord, PermitStatus } from '../permits/permit-record';

/** What was said about a permit or a change request, newest last. */
export type Comments = Pick<
  PermitForms,
  'review_comment' | 'evaluate_comment' | 'submit_comment' | 'terminate_comment'
>;

/** Whose last word on a permit counts in each state. */
const LAST_WORD: Partial<Record<PermitStatus, (keyof Comments)[]>> = {
  CREATED: ['review_comment'],
  SUBMITTED: ['review_comment'],
  APPROVED: ['evaluate_comment'],
  // The Supervisor may have rejected it himself.
  REJECTED: ['evaluate_comment', 'review_comment'],
  CLOSED: ['review_comment'],
  TERMINATED: ['terminate_comment'],
};

/** The comment by which a permit's people know where it stands; empty when there is none. */
export function lastWord(status: PermitStatus, comments: Comments): string {
  const lists = LAST_WORD[status] ?? [];
  // Each round adds one comment to every list that it reaches: a longer one has the later word.
  const latestFirst = lists.toSorted((one, other) => countOf(comments[other]) - countOf(comments[one]));
  const last = latestFirst.map((list) => [comments[list]].flat().at(-1));
  return last.find((comment) => comment && comment !== '-') ?? '';
}

/** What somebody should read of what was said. Whoever decides reads all that was said at his own desk before. */
export function commentsFor(role: string, { permit_status, permit_forms }: PermitRecord): string[] {
  const forms = permit_forms ?? {};
  const { evaluate_comment, review_comment, submit_comment } = forms;
  if (role === 'PI' && ['SUBMITTED', 'APPROVED', 'REJECTED'].includes(permit_status)) {
    return said(evaluate_comment);
  }
  if (role === 'SUPERVISOR' && ['CREATED', 'APPROVED'].includes(permit_status)) {
    return said(submit_comment).length ? said(review_comment) : [];
  }
  return [lastWord(permit_status, forms)].filter((comment) => comment);
}

/** All that was said; a lone "-" stands for nothing. */
function said(comments: string | string[] | null | undefined): string[] {
  const list = [comments ?? []].flat();
  return list.length > 1 || (list[0] && list[0] !== '-') ? list : [];
}

function countOf(comments: string | string[] | null | undefined): number {
  return [comments ?? []].flat().length;
}
