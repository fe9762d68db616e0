import { Component, inject } from '@angular/core';
import { AuthService } from '../../core/session/auth.service';
import { action } from '../../core/ui/action';
import { entries } from '../../core/ui/entries';
import { FormEndComponent } from '../../core/ui/form-end.component';
import { load } from '../../core/ui/load';
import { SearchFieldComponent } from '../../core/ui/search-field.component';
import { choosePresent } from '../../people/choose-present';
import type { BegunMembers } from '../../people/field-team';
import { FieldTeamComponent } from '../../people/field-team.component';
import { type FieldTeamMember, type Person, faceOf } from '../../people/person';
import { RoleService } from '../../people/role.service';
import { UsersService } from '../../people/users.service';
import { OpenPermitService } from '../../permits/open-permit';
import { PermitFormComponent } from '../../permits/permit-form.component';
import { stateOf } from '../../permits/permit-record';
import { EvidenceComponent } from '../../photos/evidence.component';
import { FaceRecognitionService } from '../../photos/face-recognition.service';
import { DeclarationComponent, type Declared, undeclared } from '../declaration.component';
import { HighRiskPermitsService } from '../high-risk-permits.service';
import { PhotosService } from '../../photos/photos.service';

interface Team extends Declared {
  /** He has proved that he is there. */
  supervisor?: Person;
  field: FieldTeamMember[];
  /** Who is about to join it. */
  begun?: BegunMembers;
}

/** Who supervises the work and who does it, and the Requestor's word for their equipment. */
@Component({
  selector: 'app-hrpermit-team',
  imports: [
    DeclarationComponent,
    EvidenceComponent,
    FieldTeamComponent,
    FormEndComponent,
    PermitFormComponent,
    SearchFieldComponent,
  ],
  templateUrl: './team.page.html',
})
export class TeamPage {
  private readonly auth = inject(AuthService);
  private readonly choosePresent = choosePresent();
  private readonly draft = inject(OpenPermitService);
  private readonly faces = inject(FaceRecognitionService);
  private readonly permits = inject(HighRiskPermitsService);
  private readonly roles = inject(RoleService);
  private readonly users = inject(UsersService);
  protected readonly photos = inject(PhotosService);

  private readonly record = this.draft.record;

  protected readonly team = entries<Team>({
    form: 'team',
    record: this.record._id,
    begin: () => ({ field: [], ticked: false, agreed: false }),
    anew: (team) => ({ ...team, ticked: false, agreed: false }),
  });
  protected readonly enter = this.team.enter;
  protected readonly face = load(
    () => this.team().supervisor?._id,
    async (id) => faceOf(await this.users.getSelectedHighRiskPermitUserById(id)),
  );

  /** Why "Next" is dead: what is missing may be out of sight. */
  protected missing(isRegistering: boolean): string {
    if (!this.team().supervisor) return 'No supervisor selected. Please select supervisor to proceed ...';
    return undeclared(this.team(), isRegistering);
  }

  protected readonly pick = action(
    async (search: string) => {
      const supervisor = await this.choosePresent({
        heading: 'Select Supervisor',
        find: () => this.roles.getEligibleSupervisorList(stateOf(this.record), search),
        verify: ({ _id }) => this.faces.takePhotoForFaceRecognitionVerificationUsingFile(_id),
      });
      if (supervisor) this.enter({ supervisor });
    },
    { overlay: false },
  );

  protected readonly next = action(async () => {
    const { supervisor, field } = this.team();
    await this.permits.updateRequestorPermitTeamMembers(this.record._id, {
      requester_id: this.auth.currentUserHR()!.user._id,
      supervisor_id: supervisor!._id,
      field_team_members: field,
    });
    await this.draft.readAgain();
    this.team.sent();
    await this.draft.goOn('issuer');
  });
}
