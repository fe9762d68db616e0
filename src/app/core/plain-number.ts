const DECIMAL = /^-?(\d+[.,]?\d*|[.,]\d+)$/;
/** That may mean more than a thousand. */
const AMBIGUOUS = /,\d{3}/;

/** What was typed, as a number; NaN where it may not mean just one. Many phones have a comma for a decimal key. */
export function plainNumber(typed: number | string | null | undefined): number {
  const text = String(typed ?? '').trim();
  return DECIMAL.test(text) && !AMBIGUOUS.test(text) ? Number(text.replace(',', '.')) : NaN;
}
