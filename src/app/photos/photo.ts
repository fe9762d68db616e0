import { type FormIssue, issueAt } from '../core/ui/form-issue';

/** One object that the server recognised on a photo. */
export interface ObjectDetection {
  /** In lower case with underscores, such as "fire_extinguisher"; may be empty. */
  object: string;
  /** A grade word; when it is empty, `confidence` (0 to 1) tells. */
  label_confidence: string;
  confidence?: number;
}

/** The server's answer to an uploaded photo, and the photo as forms keep it. */
export interface UploadResult {
  url: string;
  /** What was recognised travels with its photo; absent where nothing was asked for. */
  objDetection?: ObjectDetection[];
  /** Where it lies on the phone, for records that tell it. */
  file?: string;
}

/** A photo from the members of a record that keep its address and, beside it, what was recognised. */
export function photoOf(url?: string | null, found?: ObjectDetection[] | null): UploadResult | undefined {
  return url ? { url, objDetection: found ?? undefined } : undefined;
}

/** What the `<app-photo-slot>` with this label lacks. */
export const photoNeeded = (label: string, name = label): FormIssue =>
  issueAt(`Take photo: ${label}`, `Photo needed: ${name}`);
