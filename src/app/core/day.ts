/** The first moment of the day that a date field holds, on this phone's clock; nothing while it holds none. */
export function dayOf({ value, validity }: HTMLInputElement): number | undefined {
  return value && validity.valid ? new Date(`${value}T00:00`).getTime() : undefined;
}

/** What expires on a day may be used until that day is over. */
export function isExpired(day: number | null | undefined): boolean {
  return !!day && day < new Date().setHours(0, 0, 0, 0);
}
