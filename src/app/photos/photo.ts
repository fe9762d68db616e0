import { OWN_FILE } from '../core/local-photos';
import { type FormIssue, issueAt } from '../core/ui/form-issue';

/** One object that the server recognised on a photo. */
export interface ObjectDetection {
  /** In lower case with underscores, such as "fire_extinguisher"; may be empty. */
  object: string;
  /** The grade as a word. If it is empty, `confidence` (0 to 1) counts. */
  label_confidence: string;
  confidence?: number;
}

/** The server's response to an upload, and a photo in a form. */
export interface UploadResult {
  url: string;
  /** What was recognised on the photo; missing if that wasn't requested. */
  objDetection?: ObjectDetection[];
  /** Where the file was on the phone, for records that contain it. */
  file?: string;
}

/** Returns a photo from a record that has its address and what was recognised in two separate fields. */
export function photoOf(url?: string | null, found?: ObjectDetection[] | null): UploadResult | undefined {
  return url ? { url, objDetection: found ?? undefined } : undefined;
}

/**
 * Whether the photo that an `<app-photo-slot>` emits was just taken: then it is only on the phone. If the server refuses a
 * retake, the slot emits the earlier photo again, as it was bound before.
 */
export const isNewPhoto = ({ url }: UploadResult): boolean => OWN_FILE.test(url);

/** The issue to show if the `<app-photo-slot>` with this label has no photo. */
export const photoNeeded = (label: string, name = label): FormIssue =>
  issueAt(`Take photo: ${label}`, `Photo needed: ${name}`);
