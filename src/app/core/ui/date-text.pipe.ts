import { Pipe, type PipeTransform } from '@angular/core';
import { dateText } from '../dates';

/** A time in one of the forms that all screens use: `{{ permit.created_at | dateText }}`. */
@Pipe({ name: 'dateText' })
export class DateTextPipe implements PipeTransform {
  readonly transform = dateText;
}
