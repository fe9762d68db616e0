const DECIMAL = /^-?(\d+[.,]?\d*|[.,]\d+)$/;
/** A comma before three digits may separate thousands. */
const AMBIGUOUS = /,\d{3}/;

/** Parses a typed number. Returns NaN if it is invalid or ambiguous. Many phones have a comma for a decimal key. */
export function plainNumber(typed: number | string | null | undefined): number {
  const text = String(typed ?? '').trim();
  return DECIMAL.test(text) && !AMBIGUOUS.test(text) ? Number(text.replace(',', '.')) : NaN;
}
