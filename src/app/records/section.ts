import { isEquivalent } from '../core/merging';
import type { Person } from '../people/person';
import type { ObjectDetection } from '../photos/photo';
import { isUnrecognised } from '../photos/recognition';

/** One piece of information in a record. */
export interface Detail {
  /** A heading above this detail and those that follow. */
  group?: string;
  label: string;
  /** A short text beside the label, or one for each column. */
  value?: string | string[];
  /** The values that are shown in red; the label itself, if there is no value. */
  wrong?: string[];
  lines?: (string | undefined)[];
  warning?: string;
  /** The warning is about a danger to people, or something unknown that may be one. Other warnings are about gaps. */
  isDanger?: boolean;
  /** One photo or several, as the record has them. */
  photos?: string | string[] | null;
  /** Shown even while its section is folded, because the user has to see it before a decision. */
  alwaysVisible?: boolean;
  /** The title of the enlarged photo, if it isn't the label. */
  title?: string;
  found?: ObjectDetection[] | null;
  /** What should be on the photo, if it isn't the label. */
  object?: string;
  place?: { lat: number | string; long: number | string };
  /** A person whom the user can call. */
  contact?: Person;
  /** Whom the detail is about, for comparisons: a certificate that now belongs to another member is a change. */
  personId?: string;
  /** Names the detail in messages about changes, if its label may change: a member's number does. */
  name?: string;
}

export interface Section {
  heading: string;
  /** The content in one line. A section with a summary is folded at first. */
  summary?: string;
  /** Warnings about the whole section. Each detail has its own. */
  warnings?: string[];
  /** An explanation that the user can open. */
  info?: string | null;
  details: Detail[];
}

/** Up to this number, changes and warnings are named. More are counted, except dangers. */
const MAX_NAMED = 3;

/** A section with a record's status. */
export function statusIn(value: string): Section {
  return { heading: 'Status', details: [{ label: 'Status', value }] };
}

/**
 * What users read and see in a record, to compare two versions of it. Leaves out data that the server changes by itself, such as
 * what it recognises on photos, and `data:` photos, which show people's faces and aren't part of the record.
 */
export function comparableSections(sections: Section[]): Section[] {
  return sections.map(({ heading, details }) => ({
    heading,
    details: details.map(({ label, name = label, value, lines, warning, photos, personId }) => ({
      label: name,
      personId,
      value,
      lines,
      warning,
      photos: [photos ?? []].flat().filter((address) => address && !address.startsWith('data:')),
    })),
  }));
}

/**
 * The warnings of all details, to show above folded sections. Dangers come first, and each is named. A detail with the same name
 * as the heading `under` isn't named.
 */
export function warningsIn(sections: Section[], under = ''): string[] {
  const dangers = dangersIn(sections, under);
  const gaps = sections
    .flatMap(({ details }) => details)
    .filter(({ warning, found, isDanger }) => (warning ? !isDanger : isUnrecognised(found)));
  const areNamed = gaps.length < 2 || dangers.length + gaps.length <= MAX_NAMED;
  const counted = `${gaps.length} ${dangers.length ? 'other ' : ''}things to check`;
  return [...dangers, ...(areNamed ? gaps.map((gap) => warningOf(gap, under)) : [counted])];
}

/** The dangers among the warnings. If several details have the same one, it is there once. */
export function dangersIn(sections: Section[], under = ''): string[] {
  const dangers = sections
    .flatMap(({ details }) => details)
    .filter(({ warning, isDanger }) => warning && isDanger);
  return [...new Set(dangers.map((danger) => warningOf(danger, under)))];
}

function warningOf({ label, warning = 'Unrecognised' }: Detail, under: string): string {
  return label === under ? warning : `${label}: ${warning}`;
}

/** The names of the details that differ between two versions of a record. Empty if none do. */
export function changesBetween(before: Section[], after: Section[]): string {
  const details = (sections: Section[]) => sections.flatMap(({ details }) => details);
  const [old, present] = [details(before), details(after)];
  const lacks = (list: Detail[], detail: Detail) => !list.some((other) => isEquivalent(other, detail));
  const changed = [
    ...present.filter((detail) => lacks(old, detail)),
    ...old.filter((detail) => lacks(present, detail)),
  ];
  const names = [...new Set(changed.map(({ label }) => label))];
  const more = names.length > MAX_NAMED ? [`${names.length - MAX_NAMED} more`] : [];
  return [...names.slice(0, MAX_NAMED), ...more].join(', ');
}
