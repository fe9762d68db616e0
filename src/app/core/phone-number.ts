/** The longest phone number that forms accept. */
const MAX_LENGTH = 12;

export const isTooLong = (phoneNumber?: string | null) => (phoneNumber?.length ?? 0) > MAX_LENGTH;

/** Digits in brackets, or after a last dash: without their separator, they would belong to the number. */
const EXTENSION = /[(\p{Dash}]\s*\d{1,3}\)?$/u;

/**
 * Shortens a phone number that is too long: removes its separators, and writes 0 for the country code 60. Returns it unchanged if
 * it is still too long: without its last digits, it would be another number. Some address books copy invisible characters, too.
 */
export function shortNumber(typed: string): string {
  const visible = typed.replace(/\p{Format}/gu, '');
  if (!isTooLong(visible) || EXTENSION.test(visible)) return visible;
  const short = visible.replace(/[\s().\p{Dash}]/gu, '').replace(/^(\+|00)?600?/, '0');
  return isTooLong(short) ? visible : short;
}

/** Whether an entry is a number: where there is none, people enter "-" or "N/A". */
export const isPhoneNumber = (entry?: string | null) => /[1-9]/.test(entry ?? '');

/** The "1)" and "2)" in "1) 012-345 6789 2) 019-876 5432". */
const LIST_NUMBER = /(?<![\d(+])\d(?:\)|[:.]\s)/g;
/** At least 7 digits, up to a character that isn't used within a number, such as "/" or a letter. */
const FIRST_NUMBER = /^(?:\D*\d){7,}?(?=\s*(?:[^\s\d.\p{Dash}]|$))/u;
/** Another number after a space. */
const NEXT_NUMBER = /^((?:\D*\d){9,}?)\s+(?:\D*\d){8,}$/;
/** The extension of a Malaysian landline, after a dash. Mobile numbers begin with 01, and have none. */
const DASHED_EXTENSION = /^(\D*(?:0(?!0)|(?:00)?60)\D*[2-9](?:\D*\d){7,}?)\s*\p{Dash}\s*\d{1,4}$/u;

/** Returns the first number in the entry, without its extension, and without the 0 that some people write after a country code. */
export function numberToDial(entry: string): string {
  const text = String(entry)
    .replace(/\p{Format}/gu, '')
    .replace(LIST_NUMBER, '/')
    .replace(/(\d\d\s*)\(0\)/, '$1');
  const [first] = FIRST_NUMBER.exec(text) ?? [text];
  const number = first.replace(NEXT_NUMBER, '$1').replace(DASHED_EXTENSION, '$1');
  return number.replace(/[^\d+]/g, '').replace(/^((?:\+|00)?60)0/, '$1');
}
