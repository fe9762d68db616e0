/*
 * Shows the profile card in several variants on one screen and opens the search for people from a
 * button. Two cards get no person and no role code, one gets only a role code, and one gets a
 * complete person with a photo. The search runs in a dialog.
 */
import { Component, inject } from '@angular/core';
import { DialogsService } from '../src/app/core/ui/dialogs.service';
import { ScreenComponent } from '../src/app/core/ui/screen.component';
import { EsSearchComponent } from '../src/app/people/es-search.component';
import type { Person } from '../src/app/people/person';
import { ProfileComponent } from '../src/app/people/profile.component';

const FACE = 'assets/icon.svg';

@Component({
  imports: [ProfileComponent, ScreenComponent],
  template: `
    <app-screen heading="Confined Space" settings>
      <app-profile />
      <app-profile highRisk />
      <app-profile roleCode="AGT" [person]="farid" [photo]="face" />
      <app-profile roleCode="SP" />
      <button class="secondary" (click)="search()">Search</button>
    </app-screen>
  `,
})
export class ProfileWorkbenchPage {
  private readonly dialogs = inject(DialogsService);
  /**
   * Makes the module constant reachable from the template.
   */
  protected readonly face = FACE;
  /**
   * Combines a long name with one valid and one invalid certificate, so a single card covers both
   * states.
   */
  protected readonly farid: Person = {
    _id: 'farid',
    full_name: 'Farid bin Hassan Al-Muhammad Shah bin Abdul Rahman Putra',
    username: 'farid',
    certificates: [
      { certificate_type_name: 'Authorised Gas Tester', expire_date: '01-02-2027', status: 'VALID' },
      { certificate_type_name: 'Authorised Entrant', expire_date: '01-02-2024', status: 'NOT VALID' },
    ],
  };

  /**
   * Waits for the dialog to close and drops its result, so choosing somebody leaves the cards
   * unchanged.
   */
  protected async search(): Promise<void> {
    await this.dialogs.open(EsSearchComponent);
  }
}
