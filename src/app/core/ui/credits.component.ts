import { Component } from '@angular/core';

/** The product's name and slogan, for the `footer` of a sign-in. */
@Component({
  selector: 'app-credits',
  template: `Zuvo — permits to work.<br />Safe home, every day.`,
  host: { class: 'note centred' },
})
export class CreditsComponent {}
