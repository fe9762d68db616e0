import { Component, input } from '@angular/core';

/** Shows its content while `expanded`. Collapsed, it keeps the content and what the user has entered there. */
@Component({
  selector: 'app-ss-expandable',
  template: `<div [inert]="!expanded()"><ng-content /></div>`,
  styles: `
    :host {
      display: grid;
      grid-template-rows: 0fr;
      transition: grid-template-rows 0.2s ease-in-out;
    }
    :host(.expanded) {
      grid-template-rows: 1fr;
    }
    div {
      min-height: 0;
      overflow: hidden;
    }
  `,
  host: { '[class.expanded]': 'expanded()' },
})
export class SsExpandableComponent {
  readonly expanded = input(false);
}
