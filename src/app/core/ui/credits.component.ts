import { Component } from '@angular/core';

/** Whose product it is; marked `footer`, below a sign-in. */
@Component({
  selector: 'app-credits',
  template: `Zuvo — permits to work.<br />Safe home, every day.`,
  host: { class: 'note centred' },
})
export class CreditsComponent {}
