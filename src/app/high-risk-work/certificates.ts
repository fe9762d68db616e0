import type { ItemId, Segment } from './items';
import { applies } from './rules';
import type { WorkForm } from './work-form';

/** Work for which a team member has to hold a certificate: the server's names, and the names on screen. */
const CERTIFIED = {
  TOWER_SUBWORKTYPE: 'Tower',
  SCAFFOLD_SUBWORKTYPE: 'Scaffold',
  MOBILECRANE_SUBWORKTYPE: 'Mobile Crane Operator',
};
export type CertifiedWork = keyof typeof CERTIFIED;

/**
 * Whether a team member holds each certificate. One that hasn't been checked, or whose check has failed, has no entry: it
 * locks nothing, and is checked when its card is opened next.
 */
export type Certificates = { [Work in CertifiedWork]?: 'loading' | 'held' | 'missing' };

/** The certificates to check when a card is opened. */
export function certificatesToCheck({ items }: Segment, known: Certificates): CertifiedWork[] {
  return items.flatMap(({ certificate }) => (certificate && !known[certificate] ? [certificate] : []));
}

/** The certificates that ticked work requires, and that no team member is known to hold. */
export function unconfirmedCertificates(
  form: WorkForm,
  { items }: Segment,
  known: Certificates,
): CertifiedWork[] {
  return items.flatMap(({ id, certificate }) =>
    certificate && known[certificate] !== 'held' && applies(form, id) ? [certificate] : [],
  );
}

/** The ticked items for which no team member is certified. They can be ticked before the server has responded. */
export function uncertified(form: WorkForm, { items }: Segment, known: Certificates): ItemId[] {
  return items
    .filter(({ id, certificate }) => certificate && known[certificate] === 'missing' && applies(form, id))
    .map(({ id }) => id);
}

/** The message about a card's missing certificates. */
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
