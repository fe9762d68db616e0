import { Component } from '@angular/core';
import { OfflineWorkComponent } from '../offline-work.component';

/** The personal protective equipment of the team. */
@Component({
  selector: 'app-offline-hr-requestor-add-ppe',
  imports: [OfflineWorkComponent],
  template: `<app-offline-work page="equipment" />`,
})
export class OfflineHrRequestorAddPpePage {}
