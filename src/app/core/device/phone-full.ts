import { UserError } from '../api/failure';

/** The phone couldn't store data that must not be lost. */
export class PhoneFull extends UserError {
  constructor() {
    super("This phone's storage is full. Free up space, then try again.");
  }
}
