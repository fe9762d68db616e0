import { Component, computed, inject } from '@angular/core';
import { action } from '../../core/ui/action';
import { FormEndComponent } from '../../core/ui/form-end.component';
import { load } from '../../core/ui/load';
import { WaitingComponent } from '../../core/ui/waiting.component';
import { FieldTeamComponent } from '../../people/field-team.component';
import { type FieldTeamMember, faceOf, nameOf, presentIn } from '../../people/person';
import { UsersService } from '../../people/users.service';
import { OpenPermitService } from '../../permits/open-permit';
import { PermitFormComponent } from '../../permits/permit-form.component';
import { EvidenceComponent } from '../../photos/evidence.component';
import { PhotosService } from '../../photos/photos.service';
import { DeclarationComponent, undeclared } from '../declaration.component';
import { withLastDay } from '../field-team';
import { askForChange } from './ask-for-change';
import { changedTeam, changesFor, changesTo, leavingIn, teamForms, teamWith } from './changed-team';

/** The first step of a change request: who joins the running permit's team, and who leaves it. */
@Component({
  selector: 'app-modifypermit-team',
  imports: [
    DeclarationComponent,
    EvidenceComponent,
    FieldTeamComponent,
    FormEndComponent,
    PermitFormComponent,
    WaitingComponent,
  ],
  template: `
    <app-permit-form heading="Supervisor and Team Members" highRisk>
      @if (supervisor; as supervisor) {
        <section class="card">
          <app-evidence label="Supervisor" [photos]="faceOf(supervisor)">
            <p class="note">Supervisor</p>
            <p class="title">{{ supervisor.full_name }}</p>
            <p class="note">Identity No. {{ supervisor.ic }}</p>
          </app-evidence>
        </section>
      }
      <app-waiting what="The team" [of]="stored" />
      @if (stored.value()) {
        <app-field-team
          highRisk
          asTyped
          [team]="members()"
          (teamChange)="changeTo($event)"
          [begun]="team().begun"
          (begunChange)="enter({ begun: $event })"
          [roleHolders]="[supervisor?._id ?? '']"
        />
        @if (leaving(); as names) {
          <p class="warning">Leaves the team: {{ names }}</p>
        }
        <app-declaration
          [disabled]="!!team().begun?.registration"
          [declared]="team()"
          (declaredChange)="enter($event)"
        />
      }
      <app-form-end
        footer
        [missing]="missing()"
        [busy]="!stored.value() || next.busy() || photos.busy()"
        (goOn)="next()"
      >
        Next
      </app-form-end>
    </app-permit-form>
  `,
})
export class ChangeTeamPage {
  private readonly open = inject(OpenPermitService);
  private readonly users = inject(UsersService);
  private readonly permitted = this.open.record.permit_forms?.permit_form_team_members;
  protected readonly photos = inject(PhotosService);
  protected readonly supervisor = this.permitted?.supervisor_id;
  protected readonly faceOf = faceOf;

  /** The permit's own, with their names. */
  protected readonly stored = load(
    () => presentIn(this.permitted?.field_team_members),
    (members) => Promise.all(members.map((member) => this.named(member))),
  );
  protected readonly team = changedTeam();
  private readonly askFor = askForChange(this.team);
  protected readonly enter = this.team.enter;
  protected readonly members = computed(() => teamWith(this.team(), this.stored.value() ?? []));
  protected readonly leaving = computed(() =>
    leavingIn(this.team(), this.stored.value() ?? [])
      .map((member) => (member.team_member_type === 1 ? member.name : member.full_name))
      .join(', '),
  );

  protected readonly missing = computed(() => undeclared(this.team(), !!this.team().begun?.registration));

  protected changeTo(members: FieldTeamMember[]): void {
    this.enter(changesTo(this.stored.value()!, members));
  }

  protected readonly next = action(async () => {
    // The next step asks what this team is certified for.
    await this.askFor(teamForms(changesFor(this.open.record, this.team())));
    await this.open.goOn('work');
  });

  /** Somebody about whom nothing can be learnt can leave the team all the same. */
  private async named(member: FieldTeamMember): Promise<FieldTeamMember> {
    if (member.team_member_type === 2) {
      return { ...member, certifications: presentIn(member.certifications).map(withLastDay) };
    }
    const user = await this.users
      .getSelectedHighRiskPermitUserById(member.team_member_id)
      .catch(() => undefined);
    return {
      ...member,
      name: (user && nameOf(user)) || 'Registered member',
      id: user?.ic ?? '',
      team_member_image_url: member.team_member_image_url || faceOf(user) || '',
    };
  }
}
