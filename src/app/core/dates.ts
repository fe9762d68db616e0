import { formatDate } from '@angular/common';

/** The forms in which dates and times are shown, whatever the phone's language. */
const FORMS = {
  moment: 'dd-MM-yyyy HH:mm',
  time: 'HH:mm',
  second: 'dd/MM/yyyy HH:mm:ss',
  /** In a declaration that is confirmed at that moment. */
  declared: 'HH:mm:ss dd-MM-yyyy',
  day: 'dd/MM/yyyy',
  /** What the server is sent beside a certificate: nobody reads it here. */
  shortDay: 'dd/MM/yy',
  dayInWords: 'dd MMM yyyy',
};
export type DateForm = keyof typeof FORMS;

/** A time as text, however the server wrote it. What a record lacks, or what is no time, reads as nothing. */
export function dateText(time: unknown, form: DateForm = 'moment'): string {
  const milliseconds = timeOf(time);
  return milliseconds === undefined ? '' : formatDate(milliseconds, FORMS[form], 'en-US');
}

/** When something was, with its date unless that is today. */
export function timeText(time: unknown, now = Date.now()): string {
  return dateText(time, dateText(time, 'day') === dateText(now, 'day') ? 'time' : 'moment');
}

/** Days as servers write them. The place of the month is certain in each: none is ever guessed. */
const DAYS = [
  /^(?<year>\d{4})-(?<month>\d\d)-(?<day>\d\d)(?:[T ](?<clock>\d.*))?$/,
  /^(?<year>\d{4})\/(?<month>\d\d)\/(?<day>\d\d)$/,
  /^(?<day>\d\d)([-/])(?<month>\d\d)\2(?<year>\d{4})$/,
];

/**
 * The milliseconds of a time that is written as such, or as a day. A day without a clock begins here, not in Greenwich.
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

/** What expires on a day may be used until that day is over; what expires nobody knows when, isn't good either. */
export function isExpired(day: unknown): boolean {
  return !!day && !(timeOf(day)! >= new Date().setHours(0, 0, 0, 0));
}

/** As long as a shift: work that goes on past midnight isn't interrupted. */
const DECLARATION_LASTS = 8 * 3_600_000;

/** Whether something has to be declared again: it was on another day, and more than 8 hours ago. */
export function isDeclarationExpired(declaredAt: number, now = Date.now()): boolean {
  const isFromToday = new Date(declaredAt).toDateString() === new Date(now).toDateString();
  return !isFromToday && Math.abs(now - declaredAt) > DECLARATION_LASTS;
}
