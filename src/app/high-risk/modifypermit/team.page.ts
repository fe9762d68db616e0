import { Component, computed, inject } from '@angular/core';
import { action } from '../../core/ui/action';
import { entries } from '../../core/ui/entries';
import { FormEndComponent } from '../../core/ui/form-end.component';
import { load } from '../../core/ui/load';
import { WaitingComponent } from '../../core/ui/waiting.component';
import { FaceComponent } from '../../people/face.component';
import type { BegunMembers } from '../../people/field-team';
import { FieldTeamComponent } from '../../people/field-team.component';
import { type FieldTeamMember, faceOf, nameOf } from '../../people/person';
import { UsersService } from '../../people/users.service';
import { OpenPermitService } from '../../permits/open-permit';
import { PermitFormComponent } from '../../permits/permit-form.component';
import { PhotosService } from '../../photos/photos.service';
import { ChangeRequestsService } from '../change-requests.service';
import { DeclarationComponent, type Declared, undeclared } from '../declaration.component';
import { wizard } from '../hrpermit/work-step.component';
import { type ChangedTeam, changesTo, teamForms, teamWith } from './changed-team';

interface Team extends ChangedTeam, Declared {
  /** Who is about to join it. */
  begun?: BegunMembers;
}

/** The first step of a change request: who joins the running permit's team, and who leaves it. */
@Component({
  selector: 'app-modifypermit-team',
  imports: [
    DeclarationComponent,
    FaceComponent,
    FieldTeamComponent,
    FormEndComponent,
    PermitFormComponent,
    WaitingComponent,
  ],
  template: `
    <app-permit-form heading="Supervisor and Team Members" highRisk>
      @if (supervisor; as supervisor) {
        <section class="card">
          <p class="row">
            <app-face [photo]="faceOf(supervisor)" />
            <span>
              <span class="note">Supervisor</span>
              <span class="title">{{ supervisor.full_name }}</span>
              <span class="note">Identity No. {{ supervisor.ic }}</span>
            </span>
          </p>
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
          [exclude]="[supervisor?._id ?? '']"
        />
        @if (leaving(); as names) {
          <p class="warning">Leaves the team: {{ names }}</p>
        }
        <app-declaration [declared]="team()" (declaredChange)="enter($event)" />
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
  private readonly changes = inject(ChangeRequestsService);
  private readonly open = inject(OpenPermitService);
  private readonly users = inject(UsersService);
  private readonly changeId = wizard().record;
  private readonly permitted = this.open.record.permit_forms?.permit_form_team_members;
  protected readonly photos = inject(PhotosService);
  protected readonly supervisor = this.permitted?.supervisor_id;
  protected readonly faceOf = faceOf;

  /** The permit's own, with their names. */
  protected readonly stored = load(
    () => this.permitted?.field_team_members ?? [],
    (members) => Promise.all(members.map((member) => this.named(member))),
  );
  protected readonly team = entries<Team>({
    form: 'changed-team',
    record: this.changeId,
    begin: () => ({ added: [], removed: [], ticked: false, agreed: false }),
  });
  protected readonly members = computed(() => teamWith(this.team(), this.stored.value() ?? []));
  protected readonly leaving = computed(() => {
    const left = this.stored.value()?.filter((member) => !this.members().includes(member)) ?? [];
    return left.map((member) => (member.team_member_type === 1 ? member.name : member.full_name)).join(', ');
  });

  protected readonly missing = computed(() => undeclared(this.team(), !!this.team().begun?.registration));

  protected enter(changed: Partial<Team>): void {
    this.team.update((team) => ({ ...team, ...changed }));
  }

  protected changeTo(members: FieldTeamMember[]): void {
    this.enter(changesTo(this.stored.value()!, members));
  }

  protected readonly next = action(async () => {
    await this.changes.updateDraftRequestorPermitModification(this.changeId, teamForms(this.team()));
    this.team.sent();
    await this.open.goOn('work');
  });

  /** Somebody about whom nothing can be learnt can leave the team all the same. */
  private async named(member: FieldTeamMember): Promise<FieldTeamMember> {
    if (member.team_member_type === 2) return member;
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
