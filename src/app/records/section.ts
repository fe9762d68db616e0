import { isEquivalent } from '../core/merging';
import type { Person } from '../people/person';
import type { ObjectDetection } from '../photos/photo';
import { isUnrecognised } from '../photos/recognition';

/** One thing that a record says. */
export interface Detail {
  /** Stands above this detail and those that follow. */
  group?: string;
  label: string;
  /** A word beside the label, or one for each column. */
  value?: string | string[];
  /** Which of these are red; the label itself, if it has no value. */
  wrong?: string[];
  lines?: (string | undefined)[];
  warning?: string;
  /** One photo or several, as the record has them. */
  photos?: string | string[] | null;
  /** Also while its section is closed: who decides has to look at it. */
  inSight?: boolean;
  /** Over the enlarged photo, if it isn't the label. */
  title?: string;
  found?: ObjectDetection[] | null;
  /** What should be on the photo, if it isn't the label. */
  object?: string;
  place?: { lat: number | string; long: number | string };
  /** Somebody who can be called. */
  contact?: Person;
}

export interface Section {
  heading: string;
  /** What is in it, in a line. Such a section stays closed until it is wanted. */
  summary?: string;
  /** What is wrong in it as a whole; what is wrong with a detail stands there. */
  warnings?: string[];
  /** More about it, for whoever asks. */
  info?: string | null;
  details: Detail[];
}

/** So many changes are named, or things that are wrong; more are counted. */
const MOST_NAMED = 3;

/** How a record stands. */
export function statusIn(value: string): Section {
  return { heading: 'Status', details: [{ label: 'Status', value }] };
}

/**
 * What people read and see in it. A server notes more beside photos, places and people, and changes that by itself; a face
 * that comes with a person is his, not the record's.
 */
export function saidIn(sections: Section[]): Section[] {
  return sections.map(({ heading, details }) => ({
    heading,
    details: details.map(({ label, value, lines, warning, photos }) => ({
      label,
      value,
      lines,
      warning,
      photos: [photos ?? []].flat().filter((address) => address && !address.startsWith('data:')),
    })),
  }));
}

/** What is wrong there, for whoever hasn't opened all sections. `under` a heading, what that names isn't named again. */
export function warningsIn(sections: Section[], under = ''): string[] {
  const wrong = sections
    .flatMap(({ details }) => details)
    .filter(({ warning, found }) => warning || isUnrecognised(found));
  if (wrong.length > MOST_NAMED) return [`${wrong.length} things to check`];
  return wrong.map(({ label, warning = 'Unrecognised' }) =>
    label === under ? warning : `${label}: ${warning}`,
  );
}

/** What the one says and the other doesn't, by its names; empty where they say the same. */
export function changesBetween(before: Section[], now: Section[]): string {
  const details = (sections: Section[]) => sections.flatMap(({ details }) => details);
  const [old, present] = [details(before), details(now)];
  const lacks = (list: Detail[], detail: Detail) => !list.some((other) => isEquivalent(other, detail));
  const changed = [
    ...present.filter((detail) => lacks(old, detail)),
    ...old.filter((detail) => lacks(present, detail)),
  ];
  const names = [...new Set(changed.map(({ label }) => label))];
  const more = names.length > MOST_NAMED ? [`${names.length - MOST_NAMED} more`] : [];
  return [...names.slice(0, MOST_NAMED), ...more].join(', ');
}
