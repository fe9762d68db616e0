import { Component } from '@angular/core';

/** The product's name and slogan: the last lines of a screen's content. */
@Component({
  selector: 'app-credits',
  template: `Zuvo — permits to work.<br />Safe home, every day.`,
  host: { class: 'note centred' },
  styles: `
    :host {
      margin-top: auto;
    }
  `,
})
export class CreditsComponent {}
