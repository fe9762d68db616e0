import { Component, computed, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { Told } from '../../core/api/failure';
import { AuthService } from '../../core/session/auth.service';
import { action } from '../../core/ui/action';
import { DialogsService } from '../../core/ui/dialogs.service';
import { OverlayService } from '../../core/ui/overlay.service';
import { ScreenComponent } from '../../core/ui/screen.component';
import { SearchFieldComponent } from '../../core/ui/search-field.component';
import { ToastsService } from '../../core/ui/toasts.service';
import type { Person } from '../../people/person';
import { PiModalComponent } from '../../people/pi-modal.component';
import { ProfileComponent } from '../../people/profile.component';
import { ROLE_TITLES } from '../../people/role-titles';
import { RoleService } from '../../people/role.service';
import { CopySwitchComponent } from '../../permits/copy-switch.component';
import { PermitContextService } from '../../permits/permit-context.service';
import type { ConfinedSpaceTeam, PermitRecord } from '../../permits/permit-record';
import { FaceRecognitionService } from '../../photos/face-recognition.service';
import { LocationService } from '../../places/location.service';

/** Who was chosen for each role. The entrants stand in the order of their fields. */
interface RoleTeam {
  AE: Person[];
  SP: Person[];
  AGT: Person[];
}

/** A field for one person of a role. */
interface Place {
  role: keyof RoleTeam;
  index: number;
}

const NOBODY: RoleTeam = { AE: [], SP: [], AGT: [] };

/** Chooses who takes the roles on a new permit. Each proves with his face that he is there. */
@Component({
  selector: 'app-team-member',
  imports: [CopySwitchComponent, ProfileComponent, ScreenComponent, SearchFieldComponent],
  templateUrl: './team-member.page.html',
})
export class TeamMemberPage {
  private readonly auth = inject(AuthService);
  private readonly dialogs = inject(DialogsService);
  private readonly faces = inject(FaceRecognitionService);
  private readonly overlays = inject(OverlayService);
  private readonly roles = inject(RoleService);
  private readonly router = inject(Router);
  private readonly toasts = inject(ToastsService);
  private readonly permitId = inject(PermitContextService).selectedActivePermit()!._id;
  private readonly stateId = inject(LocationService).listenState();

  protected readonly numberOfAes = signal(0);
  protected readonly team = signal(NOBODY);
  /** Taking an entrant back lets the team go on without him. */
  private readonly fewestAes = signal(0);

  protected readonly entrantsComplete = computed(
    () => this.numberOfAes() > 0 && this.team().AE.length >= this.fewestAes(),
  );
  protected readonly validateTeam = computed(
    () => this.entrantsComplete() && Object.values(this.team()).every((people) => people.length > 0),
  );
  protected readonly places = computed(() => [
    ...Array.from({ length: this.numberOfAes() }, (_, index) => this.place('AE', index)),
    this.place('SP'),
    this.place('AGT'),
  ]);

  protected onSelectAeNumberChange(number: number): void {
    this.numberOfAes.set(number);
    this.fewestAes.set(number);
    this.team.update((team) => ({ ...team, AE: [] }));
  }

  protected readonly pick = action(
    async ({ role, index }: Place, search: string) => {
      const team = this.team();
      if (index > team[role].length) {
        return void this.toasts.warning('Please fill the AE fields in the right order');
      }
      const data = await this.overlays.during(() =>
        this.roles.getEligibleUsers(role, this.stateId, this.permitId, search),
      );
      const supervisor = this.auth.currentUserHR()!.user;
      // The Entry Supervisor may test the gas himself.
      const exemptUsers = [...Object.values(team).flat(), role === 'AGT' ? undefined : supervisor];
      const chosen: Person[] | undefined = await this.dialogs.open(PiModalComponent, { data, exemptUsers });
      const person = chosen?.[0];
      if (!person) return;
      if (person._id !== supervisor._id) {
        const check = () => this.faces.takePhotoAndVerify({ userId: person._id });
        await this.overlays.during(check, 'Verifying. Please Wait...');
      }
      this.team.set({ ...team, [role]: [...team[role], person] });
    },
    { overlay: false, words: 'team' },
  );

  /** Later entrants move up. */
  protected onChangeInput({ role, index }: Place): void {
    this.team.update((team) => ({ ...team, [role]: team[role].toSpliced(index, 1) }));
    if (role === 'AE') this.fewestAes.set(this.team().AE.length);
  }

  protected readonly copy = ({ permit_forms }: PermitRecord) => {
    const earlier = permit_forms?.permit_form_team_members;
    if (!earlier) throw new Told('The earlier permit has no team');
    const entrants = (earlier.ae_team_members ?? []).map(({ ae_id }) => ae_id);
    this.onSelectAeNumberChange(entrants.length);
    this.team.set({ AE: entrants, SP: [earlier.sp_id ?? []].flat(), AGT: [earlier.agt_id ?? []].flat() });
  };

  protected readonly clear = () => {
    this.onSelectAeNumberChange(0);
    this.team.set(NOBODY);
  };

  protected async onFormSubmit(): Promise<void> {
    const { AE, SP, AGT } = this.team();
    const teamMembers: ConfinedSpaceTeam = {
      es_id: this.auth.currentUserHR()!.user._id,
      agt_id: AGT[0]._id,
      sp_id: SP[0]._id,
      ae_team_members: AE.map(({ _id }) => ({ ae_id: _id })),
      pi_id: '',
      field_team_members: [],
    };
    await this.router.navigate(['/tabs/es-worktype-add-member'], {
      replaceUrl: true,
      state: { teamMembers },
    });
  }

  private place(role: Place['role'], index = 0) {
    const label = role === 'AE' ? `${ROLE_TITLES[role]} ${index + 1}` : ROLE_TITLES[role]!;
    return { role, index, label, chosen: this.team()[role][index]?.full_name };
  }
}
