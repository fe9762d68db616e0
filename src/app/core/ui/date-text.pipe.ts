import { Pipe, type PipeTransform } from '@angular/core';
import { dateText } from '../dates';

/** Formats a time in one of the formats that all screens use: `{{ permit.created_at | dateText }}`. */
@Pipe({ name: 'dateText' })
export class DateTextPipe implements PipeTransform {
  readonly transform = dateText;
}
