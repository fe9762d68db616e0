import { Component } from '@angular/core';
import { OfflineWorkComponent } from '../offline-work.component';

/** The kinds of high-risk work, and the evidence that each requires. */
@Component({
  selector: 'app-offline-hr-requestor-add-work',
  imports: [OfflineWorkComponent],
  template: `<app-offline-work page="work" />`,
})
export class OfflineHrRequestorAddWorkPage {}
