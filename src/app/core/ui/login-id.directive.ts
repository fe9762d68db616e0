import { Directive } from '@angular/core';
import { InputTrimDirective } from './trim.directive';

/** Stops the phone's keyboard from correcting a login ID or an e-mail address, and removes the spaces around it. */
@Directive({
  selector: 'input[loginId]',
  hostDirectives: [InputTrimDirective],
  host: { autocapitalize: 'none', autocorrect: 'off', spellcheck: 'false' },
})
export class LoginIdDirective {}
