import { textsIn } from '../people/person';
import { ROLE_TITLES } from '../people/role-titles';
import { type PermitForms, type PermitRecord, type PermitStatus, meaningOf } from './permit-record';

/** What was said about a permit or a change request, newest last. */
export type Comments = Pick<
  PermitForms,
  'review_comment' | 'evaluate_comment' | 'submit_comment' | 'terminate_comment'
>;

/** Whose last word on a permit counts in each state. In any other it may be that of either. */
const LAST_WORD: Partial<Record<PermitStatus, (keyof Comments)[]>> = {
  CREATED: ['review_comment'],
  SUBMITTED: ['review_comment'],
  APPROVED: ['evaluate_comment'],
  ACCEPTED: [],
  CLOSED: ['review_comment'],
  AUTOCLOSED: [],
  TERMINATED: ['terminate_comment'],
};
/** The record doesn't tell which of them has rejected it. */
const EITHER: (keyof Comments)[] = ['evaluate_comment', 'review_comment'];
const AUTHORS: { [Name in keyof Comments]: string } = {
  evaluate_comment: ROLE_TITLES.PI,
  review_comment: ROLE_TITLES.SUPERVISOR,
};

/** The comments by which a permit's people know where it stands. Where several have spoken, each says whose it is. */
export function lastWords(status: PermitStatus, comments: Comments, isOneOfSeveral = false): string[] {
  const words = (LAST_WORD[status] ?? EITHER).flatMap((list) => {
    const last = [comments[list]].flat().at(-1);
    return last && last !== '-' ? [{ author: AUTHORS[list], last }] : [];
  });
  return words.map(({ author, last }) => (isOneOfSeveral || words.length > 1 ? `${author}: ${last}` : last));
}

/** Why the permit was sent back, until it is submitted again. */
export function rejectionOf({ permit_status, permit_forms = {} }: PermitRecord): string[] {
  const { isAhead, mayBeCorrected } = meaningOf(permit_status);
  return isAhead && mayBeCorrected ? lastWords(permit_status, permit_forms, true) : [];
}

/**
 * What somebody should read of what was said. Whoever decides reads all that was said at his own desk before, and what
 * the other said last: it may be a condition.
 */
export function commentsFor(role: string, { permit_status, permit_forms }: PermitRecord): string[] {
  const forms = permit_forms ?? {};
  const { evaluate_comment, review_comment, submit_comment } = forms;
  if (role === 'PI' && ['SUBMITTED', 'APPROVED', 'REJECTED'].includes(permit_status)) {
    return [...said(evaluate_comment), ...lastWords(permit_status, { review_comment }, true)];
  }
  if (role === 'SUPERVISOR' && ['CREATED', 'APPROVED'].includes(permit_status)) {
    const own = said(submit_comment).length ? said(review_comment) : [];
    return [...own, ...lastWords(permit_status, { evaluate_comment }, true)];
  }
  return lastWords(permit_status, forms);
}

/** All that both have said, and who it was: by this, people learn what is new. */
export function allWords({ evaluate_comment, review_comment }: Comments): string[] {
  return [
    ...said(evaluate_comment).map((words) => `${AUTHORS.evaluate_comment}: ${words}`),
    ...said(review_comment).map((words) => `${AUTHORS.review_comment}: ${words}`),
  ];
}

/** A "-" stands for nothing. */
function said(comments: string | string[] | null | undefined): string[] {
  return textsIn(comments).filter((words) => words !== '-');
}
