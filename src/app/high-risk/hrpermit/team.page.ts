/*
 * Gathers the Supervisor, the field team and the declaration in one draft, and sends the team once
 * nothing is missing. Choosing a Supervisor loads their face picture; where face recognition is
 * on, check() must also verify that person with the camera. isPresent combines the choice with the
 * verified id, and missing() builds on it to name the first gap. next() saves the team, reloads
 * the record and opens the issuer step.
 */
import { TitleCasePipe } from '@angular/common';
import { Component, computed, inject } from '@angular/core';
import { AuthService } from '../../core/session/auth.service';
import { action } from '../../core/ui/action';
import { FormEndComponent } from '../../core/ui/form-end.component';
import { issueAt } from '../../core/ui/form-issue';
import { loadable } from '../../core/ui/loadable';
import { SETTINGS } from '../../core/settings';
import { FieldTeamComponent } from '../../people/field-team.component';
import { faceOf } from '../../people/person';
import { PersonSearchComponent } from '../../people/person-search.component';
import { RoleService } from '../../people/role.service';
import { UsersService } from '../../people/users.service';
import { OpenPermitService } from '../../permits/open-permit';
import { PermitFormComponent } from '../../permits/permit-form.component';
import { stateOf } from '../../permits/permit-record';
import { EvidenceComponent } from '../../photos/evidence.component';
import { FaceRecognitionService } from '../../photos/face-recognition.service';
import { DeclarationComponent, declarationIssue } from '../declaration.component';
import { HighRiskPermitsService } from '../high-risk-permits.service';
import { PhotosService } from '../../photos/photos.service';
import { teamDraft } from './form-drafts';

/** The Supervisor, the field team, and the Requestor's declaration about the equipment. */
@Component({
  selector: 'app-hrpermit-team',
  imports: [
    DeclarationComponent,
    EvidenceComponent,
    FieldTeamComponent,
    FormEndComponent,
    PermitFormComponent,
    PersonSearchComponent,
    TitleCasePipe,
  ],
  templateUrl: './team.page.html',
})
export class TeamPage {
  private readonly auth = inject(AuthService);
  private readonly draft = inject(OpenPermitService);
  private readonly faces = inject(FaceRecognitionService);
  private readonly permits = inject(HighRiskPermitsService);
  private readonly roles = inject(RoleService);
  private readonly users = inject(UsersService);
  private readonly checksFaces = inject(SETTINGS).enableFaceRecognition;
  protected readonly photos = inject(PhotosService);

  private readonly record = this.draft.record;

  /**
   * The draft depends on the record's state, so this page must be created after the project step
   * has saved and reloaded the record.
   */
  protected readonly team = teamDraft(this.record);
  protected readonly enter = this.team.patch;
  /**
   * Follows the id of the chosen Supervisor, so a different choice loads a different face.
   */
  protected readonly face = loadable(
    () => this.team().supervisor?._id,
    async (id) => faceOf(await this.users.getSelectedHighRiskPermitUserById(id)),
  );

  /**
   * With face recognition off, choosing a Supervisor is enough. With it on, the verified id must
   * be that of the chosen one: if 'a' was verified and 'b' is chosen afterwards, this is false
   * until 'b' has been checked too.
   */
  protected readonly isPresent = computed(() => {
    const { supervisor, present } = this.team();
    return !!supervisor && (!this.checksFaces || present === supervisor._id);
  });

  /** Why "Next" is disabled: the incomplete field may be off screen. */
  protected readonly missing = computed(() => {
    // The Supervisor comes first, because the face check has no one to verify without a choice.
    // The declaration is looked at last.
    if (!this.team().supervisor) {
      return issueAt('Supervisor', 'No supervisor selected. Please select supervisor to proceed ...');
    }
    if (!this.isPresent()) return issueAt('Open camera', 'The Supervisor must look into the camera');
    return declarationIssue(this.team());
  });

  /** Members of the field team can't supervise it. */
  protected readonly inField = computed(() =>
    this.team()
      .field.filter((member) => member.team_member_type === 1)
      .map(({ team_member_id: _id, id: ic }) => ({ _id, ic })),
  );
  /**
   * Searches only among the Supervisors listed for the permit's state.
   */
  protected readonly find = (search: string) =>
    this.roles.getEligibleSupervisorList(stateOf(this.record), search);

  /**
   * Needs a chosen Supervisor; without one, the destructuring throws.
   */
  protected readonly check = action(
    async () => {
      const { _id: present } = this.team().supervisor!;
      await this.faces.takePhotoForFaceRecognitionVerificationUsingFile(present);
      // Reached only if the verification did not fail. The id is the one read before the photo was
      // taken, so a later change of Supervisor is not counted as checked.
      this.enter({ present });
    },
    { overlay: 'Verifying. Please Wait...' },
  );

  /**
   * Relies on missing() being undefined, since the Supervisor's id is read without a check. The
   * ticks of the declaration are not part of this call.
   */
  protected readonly next = action(async () => {
    const { supervisor, field } = this.team();
    await this.permits.updateRequestorPermitTeamMembers(this.record._id, {
      requester_id: this.auth.currentUserHR()!.user._id,
      supervisor_id: supervisor!._id,
      field_team_members: field,
    });
    // The issuer step reads the record once, when it is created, so the reload has to finish
    // first.
    await this.draft.refresh();
    await this.draft.openStep('issuer');
  });
}
