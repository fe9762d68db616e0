/*
 * Shows a team that is computed from two sources: the members stored in the permit, completed with
 * their accounts' data, and a draft of additions and removals. An edited list is compared with the
 * stored members and becomes the new draft, from which the list and the names of those who leave
 * are computed again. "Next" sends the team's changes before it opens the following step.
 */
import { TitleCasePipe } from '@angular/common';
import { Component, computed, inject } from '@angular/core';
import { action } from '../../core/ui/action';
import { detailsOf } from '../../core/ui/details-of';
import { FormEndComponent } from '../../core/ui/form-end.component';
import { FieldTeamComponent } from '../../people/field-team.component';
import { type FieldTeamMember, faceOf, memberName, nameOf, presentIn } from '../../people/person';
import { UsersService } from '../../people/users.service';
import { OpenPermitService } from '../../permits/open-permit';
import { PermitFormComponent } from '../../permits/permit-form.component';
import { EvidenceComponent } from '../../photos/evidence.component';
import { PhotosService } from '../../photos/photos.service';
import { DeclarationComponent, declarationIssue } from '../declaration.component';
import { accountsIn, withLastDay } from '../high-risk-member';
import { PermitOverComponent, whyOver } from '../permit-over.component';
import { syncChangeRequest } from './sync-change-request';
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
    PermitOverComponent,
    TitleCasePipe,
  ],
  template: `
    <app-permit-form heading="Supervisor and Team Members" highRisk>
      @if (supervisor; as supervisor) {
        <section class="card">
          <app-evidence label="Supervisor" [photos]="faceOf(supervisor)">
            <p class="note">Supervisor</p>
            <p class="title">{{ supervisor.full_name | titlecase }}</p>
            <p class="note">Identity No. {{ supervisor.ic }}</p>
          </app-evidence>
        </section>
      }
      <app-field-team
        highRisk
        asTyped
        [team]="members()"
        (teamChange)="changeTo($event)"
        [begun]="team().begun"
        (begunChange)="enter({ begun: $event })"
        [roleHolders]="[supervisor]"
      />
      @if (leaving(); as names) {
        <p class="warning">Leaves the team: {{ names }}</p>
      }
      <app-declaration [declared]="team()" (declaredChange)="enter($event)" />
      @if (whyOver(open.record); as reason) {
        <app-permit-over footer [reason]="reason" />
      } @else {
        <app-form-end footer [missing]="missing() ?? photos.missing()" [busy]="next.busy()" (goOn)="next()">
          Next
        </app-form-end>
      }
    </app-permit-form>
  `,
})
export class ChangeTeamPage {
  protected readonly open = inject(OpenPermitService);
  private readonly users = inject(UsersService);
  private readonly permitted = this.open.record.permit_forms?.permit_form_team_members;
  protected readonly photos = inject(PhotosService);
  protected readonly supervisor = this.permitted?.supervisor_id;
  protected readonly faceOf = faceOf;

  /** The permit's members, and their accounts as far as those have loaded. */
  private readonly recorded = presentIn(this.permitted?.field_team_members);
  private readonly userById = detailsOf(
    () => accountsIn(this.recorded),
    (id) => this.users.getSelectedHighRiskPermitUserById(id),
  );
  /**
   * Computed anew as accounts load. The draft still matches these members, because it knows them
   * by account id or identity number, which the added data leave alone.
   */
  private readonly stored = computed(() => this.recorded.map((member) => this.named(member)));
  protected readonly team = changedTeam();
  private readonly syncRequest = syncChangeRequest(this.team);
  /**
   * A patch replaces just the fields it is given, so the team, its "begun" mark and the
   * declaration can be entered independently.
   */
  protected readonly enter = this.team.patch;
  protected readonly members = computed(() => teamWith(this.team(), this.stored()));
  /**
   * Without anyone leaving, this is an empty string, which hides the warning in the template.
   */
  protected readonly leaving = computed(() =>
    leavingIn(this.team(), this.stored()).map(memberName).join(', '),
  );

  protected readonly missing = computed(() => declarationIssue(this.team()));
  protected readonly whyOver = whyOver;

  /**
   * Takes the whole list as it should be, not a difference. With A and B stored and an empty
   * draft, the list A, C adds C and removes B.
   */
  protected changeTo(members: FieldTeamMember[]): void {
    this.enter(changesTo(this.team(), this.stored(), members));
  }

  /**
   * A team without changes is synced too, with an empty list. If the sync fails, the next step
   * isn't opened.
   */
  protected readonly next = action(async () => {
    // The next step lets the server check the certificates of this team.
    await this.syncRequest(teamForms(changesFor(this.open.record, this.team())));
    await this.open.openStep('work');
  });

  /** Adds the account's data to a member. Without them, the member is still listed, and can be removed from the team. */
  private named(member: FieldTeamMember): FieldTeamMember {
    // An onsite member has no account to look up: apart from the certificates, everything is taken
    // from the permit as it is.
    if (member.team_member_type === 2) {
      return { ...member, certifications: presentIn(member.certifications).map(withLastDay) };
    }
    const user = this.userById(member.team_member_id);
    // An empty name or photo falls through to the next source, but an empty identity number from
    // the account is kept. The photo stored with the permit goes before the account's.
    return {
      ...member,
      name: (user && nameOf(user)) || nameOf({ full_name: member.name }) || 'Registered member',
      id: user?.ic ?? member.id ?? '',
      team_member_image_url: member.team_member_image_url || faceOf(user) || '',
    };
  }
}
