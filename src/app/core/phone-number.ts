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
