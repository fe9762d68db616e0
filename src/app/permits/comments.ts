import { textsIn } from '../people/person';
import { ROLE_TITLES } from '../people/role-titles';
import { type PermitForms, type PermitRecord, type PermitStatus, meaningOf } from './permit-record';

/** The comments on a permit or a change request, newest last. */
export type Comments = Pick<
  PermitForms,
  'review_comment' | 'evaluate_comment' | 'submit_comment' | 'terminate_comment'
>;

/** Whose latest comment explains each status. In any other status, it may be either role's (`EITHER`). */
const LATEST_COMMENTS: Partial<Record<PermitStatus, (keyof Comments)[]>> = {
  CREATED: ['review_comment'],
  SUBMITTED: ['review_comment'],
  APPROVED: ['evaluate_comment'],
  ACCEPTED: [],
  CLOSED: ['review_comment'],
  AUTOCLOSED: [],
  TERMINATED: ['terminate_comment'],
};
/** The record doesn't tell who rejected the permit. */
const EITHER: (keyof Comments)[] = ['evaluate_comment', 'review_comment'];
const AUTHORS: { [Name in keyof Comments]: string } = {
  evaluate_comment: ROLE_TITLES.PI,
  review_comment: ROLE_TITLES.SUPERVISOR,
};

/** The latest comments that explain a permit's status. If there are several, each begins with its author's role. */
export function latestComments(status: PermitStatus, comments: Comments, isOneOfSeveral = false): string[] {
  const words = (LATEST_COMMENTS[status] ?? EITHER).flatMap((list) => {
    const last = [comments[list]].flat().at(-1);
    return last && last !== '-' ? [{ author: AUTHORS[list], last }] : [];
  });
  return words.map(({ author, last }) => (isOneOfSeveral || words.length > 1 ? `${author}: ${last}` : last));
}

/** Why the permit was sent back, until it is submitted again. */
export function rejectionOf({ permit_status, permit_forms }: PermitRecord): string[] {
  const { isAhead, mayBeCorrected } = meaningOf(permit_status);
  return isAhead && mayBeCorrected ? latestComments(permit_status, permit_forms ?? {}, true) : [];
}

/**
 * The comments that a role should read. Before a decision these are all earlier ones of the same role, and the other role's
 * latest one, which may contain a condition.
 */
export function commentsFor(role: string, { permit_status, permit_forms }: PermitRecord): string[] {
  const forms = permit_forms ?? {};
  const { evaluate_comment, review_comment, submit_comment } = forms;
  if (role === 'PI' && ['SUBMITTED', 'APPROVED', 'REJECTED'].includes(permit_status)) {
    return [...commentsIn(evaluate_comment), ...latestComments(permit_status, { review_comment }, true)];
  }
  if (role === 'SUPERVISOR' && ['CREATED', 'APPROVED'].includes(permit_status)) {
    const own = commentsIn(submit_comment).length ? commentsIn(review_comment) : [];
    return [...own, ...latestComments(permit_status, { evaluate_comment }, true)];
  }
  return latestComments(permit_status, forms);
}

/** All comments with their authors, to compare two versions of a record. */
export function allComments({ evaluate_comment, review_comment }: Comments): string[] {
  return [
    ...commentsIn(evaluate_comment).map((words) => `${AUTHORS.evaluate_comment}: ${words}`),
    ...commentsIn(review_comment).map((words) => `${AUTHORS.review_comment}: ${words}`),
  ];
}

/** The comments without empty ones, for which the server has a "-". */
function commentsIn(comments: string | string[] | null | undefined): string[] {
  return textsIn(comments).filter((words) => words !== '-');
}
