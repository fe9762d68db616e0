/** What a form still lacks, in a few words, and the place where that is mended: how it is called there, or its id. */
export interface FormIssue {
  text: string;
  /** None where he can only wait. */
  target?: string;
  /** What a tap does in place of leading there. */
  mend?: () => unknown;
}

export const issueAt = (place: string, text = `${place} is missing`): FormIssue => ({ text, target: place });
