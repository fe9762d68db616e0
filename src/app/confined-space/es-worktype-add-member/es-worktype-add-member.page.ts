import { Location } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { Told } from '../../core/api/failure';
import { action } from '../../core/ui/action';
import { ScreenComponent } from '../../core/ui/screen.component';
import { copiedFieldTeam } from '../../people/field-team';
import { FieldTeamComponent } from '../../people/field-team.component';
import type { FieldTeamMember } from '../../people/person';
import { ProfileComponent } from '../../people/profile.component';
import { CopySwitchComponent } from '../../permits/copy-switch.component';
import { PermitContextService } from '../../permits/permit-context.service';
import type { ConfinedSpaceTeam, PermitRecord } from '../../permits/permit-record';
import { PermitsService } from '../../permits/permits.service';

/** Adds the field team to the role team that was chosen before, and saves both. */
@Component({
  selector: 'app-es-worktype-add-member',
  imports: [CopySwitchComponent, FieldTeamComponent, ProfileComponent, ScreenComponent],
  template: `
    <app-screen heading="Field Team Members">
      <app-profile />
      <app-field-team #fieldTeam [(team)]="selectedMembers" [exclude]="roleHolders">
        <app-copy-switch [fill]="copy" [clear]="fieldTeam.clear" />
      </app-field-team>
      <div class="footer" footer>
        @if (fieldTeam.registering()) {
          <p class="warning">The On-Site registration is not finished</p>
        }
        <button
          class="primary"
          [disabled]="!validity() || fieldTeam.registering() || submit.busy()"
          (click)="submit()"
        >
          Next
        </button>
      </div>
    </app-screen>
  `,
})
export class EsWorktypeAddMemberPage {
  private readonly permits = inject(PermitsService);
  private readonly router = inject(Router);
  private readonly permitId = inject(PermitContextService).selectedActivePermit()!._id;
  private readonly teamMembers = (inject(Location).getState() as { teamMembers: ConfinedSpaceTeam })
    .teamMembers;

  protected readonly roleHolders = [
    this.teamMembers.agt_id,
    this.teamMembers.sp_id,
    ...this.teamMembers.ae_team_members.map(({ ae_id }) => ae_id),
  ];
  protected readonly selectedMembers = signal<FieldTeamMember[]>([]);
  protected readonly validity = computed(() =>
    this.selectedMembers().every((member) => member.team_member_image_url),
  );

  protected readonly copy = (earlier: PermitRecord) =>
    this.selectedMembers.update((team) => [...team, ...copiedFieldTeam(earlier)]);

  protected readonly submit = action(
    async () => {
      const team = { ...this.teamMembers, field_team_members: this.selectedMembers() };
      await this.permits.updateTeamMembers(this.permitId, team);
      if (!(await this.permits.teamMembersRoleEligibilityCheck(this.permitId, 'CONFINEDSPACE_PERMITTYPE'))) {
        throw new Told('Team members are not eligible to continue this permit!');
      }
      await this.router.navigate(['/tabs/select-pi'], { replaceUrl: true });
    },
    { words: 'permit' },
  );
}
