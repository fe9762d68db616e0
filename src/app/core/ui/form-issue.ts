/** Something to fix in a form. */
export interface FormIssue {
  text: string;
  /** The label or id of the field where it is fixed; undefined if the user can only wait. */
  target?: string;
  /** What a tap does, instead of leading to the target. */
  fix?: () => unknown;
  /** It isn't only missing, but dangerous. */
  isDanger?: boolean;
}

export const issueAt = (target: string, text = `${target} is missing`): FormIssue => ({ text, target });
