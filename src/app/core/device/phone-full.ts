import { UserError } from '../api/failure';

/** The phone could not write something that must not be lost. */
export class PhoneFull extends UserError {
  constructor() {
    super('This phone is full. Make room on it, then try again.');
  }
}
