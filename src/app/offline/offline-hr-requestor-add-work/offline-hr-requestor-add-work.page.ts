import { Component } from '@angular/core';
import { OfflineWorkComponent } from '../offline-work.component';

/** Which high-risk work the permit is for, and the evidence that it calls for. */
@Component({
  selector: 'app-offline-hr-requestor-add-work',
  imports: [OfflineWorkComponent],
  template: `<app-offline-work page="work" />`,
})
export class OfflineHrRequestorAddWorkPage {}
