import { Component, input } from '@angular/core';

/** Shows what is put inside while it is `expanded`. Closed, it keeps its content and what was entered there. */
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
