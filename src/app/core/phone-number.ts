/** The longest phone number that forms accept. */
const MAX_LENGTH = 12;

export const isTooLong = (phoneNumber?: string | null) => (phoneNumber?.length ?? 0) > MAX_LENGTH;

/**
 * Shortens a phone number that is too long: removes its separators, also invisible ones, and writes 0 for the country code 60.
 * Returns it unchanged if it is still too long: without its last digits, it would be another number.
 */
export function shortNumber(typed: string): string {
  const short = typed.replace(/[\s().\p{Dash}\p{Format}]/gu, '').replace(/^(\+|00)?600?/, '0');
  return isTooLong(typed) && !isTooLong(short) ? short : typed;
}
