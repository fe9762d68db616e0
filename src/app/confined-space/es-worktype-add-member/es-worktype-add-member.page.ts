import { Component, computed, inject, signal } from '@angular/core';
import { UserError } from '../../core/api/failure';
import { AuthService } from '../../core/session/auth.service';
import { action } from '../../core/ui/action';
import { FormEndComponent } from '../../core/ui/form-end.component';
import { issueAt } from '../../core/ui/form-issue';
import { copiedFieldTeam, unregistered } from '../../people/field-team';
import { type FieldTeamMember, memberName } from '../../people/person';
import { FieldTeamComponent } from '../../people/field-team.component';
import { OpenPermitService } from '../../permits/open-permit';
import { PermitFormComponent } from '../../permits/permit-form.component';
import type { PermitRecord } from '../../permits/permit-record';
import { PermitsService } from '../../permits/permits.service';
import { PhotosService } from '../../photos/photos.service';
import { requirePreviousStep } from '../previous-step';
import { CopySwitchComponent } from '../copy-switch.component';
import { chosenHolders, chosenTeam, isRoleTeamComplete, sentTeam } from '../team-member/role-team';

/** The field team. It is saved together with the role team from the previous step. */
@Component({
  selector: 'app-es-worktype-add-member',
  imports: [CopySwitchComponent, FormEndComponent, FieldTeamComponent, PermitFormComponent],
  template: `
    <app-permit-form heading="Field Team Members">
      <app-field-team
        #fieldTeam
        [team]="team().field"
        (teamChange)="patch({ field: $event })"
        [begun]="team().begun"
        (begunChange)="patch({ begun: $event })"
        [roleHolders]="roleHolders()"
      >
        <app-copy-switch
          [on]="!!team().isFieldCopied"
          (onChange)="patch({ isFieldCopied: $event })"
          [fill]="copy"
          [clear]="fieldTeam.clear"
        />
      </app-field-team>
      @if (isRefused()) {
        <button class="secondary" (click)="open.openStep('team-member')">Change the role team</button>
      }
      <app-form-end footer [missing]="missing() ?? photos.missing()" [busy]="submit.busy()" (goOn)="submit()">
        Next
      </app-form-end>
    </app-permit-form>
  `,
})
export class EsWorktypeAddMemberPage {
  private readonly auth = inject(AuthService);
  protected readonly open = inject(OpenPermitService);
  private readonly permits = inject(PermitsService);
  protected readonly photos = inject(PhotosService);

  protected readonly team = chosenTeam();
  protected readonly patch = this.team.patch;
  protected readonly roleHolders = computed(() => chosenHolders(this.team()));
  protected readonly missing = computed(() => {
    const { begun, field } = this.team();
    const faceless = field.find((member) => !member.team_member_image_url);
    return (
      unregistered(begun) ??
      (faceless &&
        issueAt(
          `Remove ${memberName(faceless)}`,
          `${memberName(faceless)} has no photo: remove and add again`,
        ))
    );
  });

  /** The server has refused the team. The person who isn't eligible may be one of the role holders from the previous step. */
  protected readonly isRefused = signal(false);

  constructor() {
    requirePreviousStep('team-member', () => isRoleTeamComplete(this.team()));
  }

  /** Leaves out people who are in the team already. */
  protected readonly copy = (earlier: PermitRecord) => {
    const { field } = this.team();
    const isKnown = ({ team_member_id: id }: FieldTeamMember) =>
      !!id && field.some(({ team_member_id }) => team_member_id === id);
    const copied = copiedFieldTeam(earlier).filter((member) => !isKnown(member));
    this.patch({ field: [...field, ...copied] });
  };

  protected readonly submit = action(async () => {
    const permitId = this.open.record._id;
    const supervisor = this.auth.currentUserHR()!.user._id;
    await this.permits.updateTeamMembers(permitId, sentTeam(this.team(), supervisor));
    if (!(await this.permits.teamMembersRoleEligibilityCheck(permitId, 'CONFINEDSPACE_PERMITTYPE'))) {
      this.isRefused.set(true);
      throw new UserError('Error: Team members are not eligible to continue this permit!');
    }
    await this.open.refresh();
    this.team.discard();
    await this.open.openStep('select-pi');
  });
}
