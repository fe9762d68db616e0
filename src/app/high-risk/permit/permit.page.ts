import { Component } from '@angular/core';
import { PermitScreenComponent } from '../../permits/permit-screen.component';
import { DecisionsComponent } from '../decisions/decisions.component';

/** The permit that the address names, and what can be decided about it. */
@Component({
  selector: 'app-permit',
  imports: [DecisionsComponent, PermitScreenComponent],
  template: `<app-permit-screen heading="Permit"><app-high-risk-decisions /></app-permit-screen>`,
})
export class PermitPage {}
