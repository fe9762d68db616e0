import type { ItemId, Segment } from './items';
import { applies } from './rules';
import type { WorkForm } from './work-form';

/** For what somebody in the team must hold a certificate, as the server calls it, and what people call that. */
const CERTIFIED = {
  TOWER_SUBWORKTYPE: 'Tower',
  SCAFFOLD_SUBWORKTYPE: 'Scaffold',
  MOBILECRANE_SUBWORKTYPE: 'Mobile Crane Operator',
};
export type CertifiedWork = keyof typeof CERTIFIED;

/**
 * Whether somebody in the team holds each certificate. One that nobody asked about, or whose question failed, has no
 * entry: it locks nothing and is asked for when its card is opened next.
 */
export type Certificates = { [Work in CertifiedWork]?: 'asked' | 'held' | 'missing' };

/** What has to be asked when a card is opened. */
export function certificatesToAsk({ items }: Segment, known: Certificates): CertifiedWork[] {
  return items.flatMap(({ certificate }) => (certificate && !known[certificate] ? [certificate] : []));
}

/** What is ticked and needs a certificate that nobody is known to hold. */
export function uncertain(form: WorkForm, { items }: Segment, known: Certificates): CertifiedWork[] {
  return items.flatMap(({ id, certificate }) =>
    certificate && known[certificate] !== 'held' && applies(form, id) ? [certificate] : [],
  );
}

/** What was ticked before it was known that nobody is certified for it. */
export function uncertified(form: WorkForm, { items }: Segment, known: Certificates): ItemId[] {
  return items
    .filter(({ id, certificate }) => certificate && known[certificate] === 'missing' && applies(form, id))
    .map(({ id }) => id);
}

/** What to tell about a card's missing certificates. */
export function certificateWarning(
  { title, items }: Segment,
  known: Certificates,
): { header: string; message: string } | undefined {
  const missing = items.flatMap(({ certificate }) =>
    certificate && known[certificate] === 'missing' ? [certificate] : [],
  );
  if (missing.includes('MOBILECRANE_SUBWORKTYPE')) {
    const header = CERTIFIED.MOBILECRANE_SUBWORKTYPE;
    return { header, message: `No ${header} was found. Please register ${header}.` };
  }
  if (!missing.length) return undefined;
  const names = missing.map((work) => CERTIFIED[work]);
  const name = names.join(' & ');
  return {
    header: `${name} Certificate`,
    message: `No member with ${name} certificate was found, if you wish to continue for Work Category – ${names.join('/')} start the permit anew by adding team members with certificate, if no click on OK and continue for selection of other ${title} category.`,
  };
}
