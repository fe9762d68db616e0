import { Component } from '@angular/core';
import { OfflineWorkComponent } from '../offline-work.component';

/** What the team wears. */
@Component({
  selector: 'app-offline-hr-requestor-add-ppe',
  imports: [OfflineWorkComponent],
  template: `<app-offline-work page="equipment" />`,
})
export class OfflineHrRequestorAddPpePage {}
