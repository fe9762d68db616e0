/*
 * Shows the field team editor with members taken over from an earlier permit. The team and the
 * members that are still being entered are two separate drafts, both bound two ways to the editor.
 * Copying converts the stored team and adds it to the draft, while clearing is left to the editor
 * itself.
 */
import { Component } from '@angular/core';
import { formDraft } from '../src/app/core/ui/form-draft';
import { ScreenComponent } from '../src/app/core/ui/screen.component';
import { type BegunMembers, type StoredFieldTeam, copiedFieldTeam } from '../src/app/people/field-team';
import { FieldTeamComponent } from '../src/app/people/field-team.component';
import type { FieldTeamMember } from '../src/app/people/person';

/**
 * One registered member and one onsite member with a certificate. The onsite name has no spaces,
 * so a line can't break between words. Months count from 0 in Date.UTC, so (2027, 1, 1) is 1
 * February 2027, the same day as 01/02/27.
 */
const EARLIER: StoredFieldTeam = {
  registered_team_members: [
    { _id: 'bala', full_name: 'Balasubramaniam a/l Thirunavukkarasu Ramanathan', ic: '790215-08-5123' },
  ],
  onsite_team_members: [
    {
      full_name: 'WANMUHAMMADHAFIZUDDINSHAHBINWANABDULRAHMAN',
      identity_number: 'A123456789012345',
      identity_number_image_url: 'assets/icon.svg',
      team_member_image_url: 'assets/icon.svg',
      certifications: [
        {
          cert_expireddateformatted: '01/02/27',
          certification_expiry_date: Date.UTC(2027, 1, 1),
          certification_image_url: 'assets/icon.svg',
          certification_number: 'AE-1',
          certification_owner_id: 'A123456789012345',
          certification_type_id: 'type-1',
          certification_type_name: 'Authorised Entrant and Stand-by Person for Confined Spaces',
        },
      ],
    },
  ],
};

/** A screen with a field team; Siti holds another role. */
@Component({
  imports: [FieldTeamComponent, ScreenComponent],
  template: `
    <app-screen heading="Confined Space">
      <app-field-team #fieldTeam [(team)]="team" [(begun)]="begun" [roleHolders]="[{ _id: 'person-siti' }]">
        <button class="link" (click)="copy()">Copy</button>
        <button class="link" (click)="fieldTeam.clear()">Clear</button>
      </app-field-team>
    </app-screen>
  `,
})
export class FieldTeamWorkbenchPage {
  protected readonly team = formDraft<FieldTeamMember[]>({
    form: 'team',
    recordId: 'workbench',
    fromRecord: () => [],
  });
  protected readonly begun = formDraft<BegunMembers | undefined>({
    form: 'begun',
    recordId: 'workbench',
    fromRecord: () => undefined,
  });

  /**
   * Puts the copied members after the present ones in a new array. Duplicates aren't looked for
   * here, so a second press appends them again.
   */
  protected copy(): void {
    this.team.update((team) => [...team, ...copiedFieldTeam(EARLIER)]);
  }
}
