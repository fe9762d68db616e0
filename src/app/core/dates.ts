import { formatDate } from '@angular/common';

/** The forms in which dates and times are shown, whatever the phone's language. */
const FORMS = {
  moment: 'dd-MM-yyyy HH:mm',
  second: 'dd/MM/yyyy HH:mm:ss',
  day: 'dd/MM/yyyy',
  dayInWords: 'dd MMM yyyy',
};
export type DateForm = keyof typeof FORMS;

/** A time as text. What a record lacks, or what is no time, reads as nothing. */
export function dateText(time: unknown, form: DateForm = 'moment'): string {
  const milliseconds = typeof time === 'string' && time.trim() ? Number(time) : time;
  return typeof milliseconds === 'number' && Number.isFinite(milliseconds)
    ? formatDate(milliseconds, FORMS[form], 'en-US')
    : '';
}

/** What expires on a day may be used until that day is over. */
export function isExpired(day: number | null | undefined): boolean {
  return !!day && day < new Date().setHours(0, 0, 0, 0);
}
