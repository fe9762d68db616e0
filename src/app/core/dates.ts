import { formatDate } from '@angular/common';

/** The formats in which dates and times are shown, in whatever language the phone is set to. */
const FORMS = {
  moment: 'dd-MM-yyyy HH:mm',
  time: 'HH:mm',
  second: 'dd/MM/yyyy HH:mm:ss',
  /** The time at which a declaration is confirmed. */
  declared: 'HH:mm:ss dd-MM-yyyy',
  day: 'dd/MM/yyyy',
  /** Sent to the server with a certificate, and never shown. */
  shortDay: 'dd/MM/yy',
  dayInWords: 'dd MMM yyyy',
};
export type DateForm = keyof typeof FORMS;

/** Formats a time, whichever format the server has sent it in. Returns an empty text if it is missing or invalid. */
export function dateText(time: unknown, form: DateForm = 'moment'): string {
  const milliseconds = timeOf(time);
  return milliseconds === undefined ? '' : formatDate(milliseconds, FORMS[form], 'en-US');
}

/** Formats a time, with its date unless it is today. */
export function timeText(time: unknown, now = Date.now()): string {
  return dateText(time, dateText(time, 'day') === dateText(now, 'day') ? 'time' : 'moment');
}

/** The formats in which servers send dates. In each, it is certain which number is the month. */
const DAYS = [
  /^(?<year>\d{4})-(?<month>\d\d)-(?<day>\d\d)(?:[T ](?<clock>\d.*))?$/,
  /^(?<year>\d{4})\/(?<month>\d\d)\/(?<day>\d\d)$/,
  /^(?<day>\d\d)([-/])(?<month>\d\d)\2(?<year>\d{4})$/,
];

/**
 * Returns a date or time in milliseconds, or undefined if it is invalid. A date without a time begins at midnight in the phone's
 * time zone.
 */
export function timeOf(written: unknown): number | undefined {
  const text = String(written ?? '').trim();
  const {
    year,
    month,
    day,
    clock = '00:00',
  } = DAYS.map((form) => form.exec(text)?.groups).find(Boolean) ?? {};
  if (year && new Date(+year, +month - 1, +day).getMonth() !== +month - 1) return undefined; // 30 February
  const milliseconds = year ? Date.parse(`${year}-${month}-${day}T${clock}`) : Number(text || NaN);
  return Number.isFinite(milliseconds) ? milliseconds : undefined;
}

/** Whether an expiry date has passed; on the day itself it hasn't. An invalid date counts as expired, a missing one doesn't. */
export function isExpired(day: unknown): boolean {
  return !!day && !(timeOf(day)! >= new Date().setHours(0, 0, 0, 0));
}

/** The length of a shift: work that goes on past midnight isn't interrupted. */
const DECLARATION_LIFETIME = 8 * 3_600_000;

/** Whether something has to be declared again: it was declared on another day, and more than 8 hours ago. */
export function isDeclarationExpired(declaredAt: number, now = Date.now()): boolean {
  const isFromToday = new Date(declaredAt).toDateString() === new Date(now).toDateString();
  return !isFromToday && Math.abs(now - declaredAt) > DECLARATION_LIFETIME;
}
