import { TitleCasePipe } from '@angular/common';
import { Component, booleanAttribute, computed, inject, input, model } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { AuthService } from '../core/session/auth.service';
import { isEquivalent } from '../core/merging';
import { action } from '../core/ui/action';
import { DateTextPipe } from '../core/ui/date-text.pipe';
import { DialogsService } from '../core/ui/dialogs.service';
import { elementScroller } from '../core/ui/scrolling';
import { QuestionsService } from '../core/ui/questions.service';
import { PendingPhotosService } from '../photos/pending-photos.service';
import { PhotosService } from '../photos/photos.service';
import { UploadStateComponent } from '../photos/upload-state.component';
import { FaceComponent } from './face.component';
import { type BegunMembers, type RegistrationDraft, hasNumber, registeredMember } from './field-team';
import { OnsiteRegistrationComponent } from './onsite-registration.component';
import {
  type Account,
  type FieldTeamMember,
  type OnsiteTeamMember,
  type Person,
  isSamePerson,
  memberName,
  nameOf,
} from './person';
import { UsersService } from './users.service';

const EMPTY_REGISTRATION: RegistrationDraft = { fullName: '', identityNumber: '', certificates: [] };
/** The panel in which the next member is found or registered. */
const PANEL = '.panel:not([hidden])';

/**
 * Lets the user build the field team from users, found by their identity number, and people registered on site. Bind `[(team)]`,
 * and `[(begun)]` to store unfinished entries. `roleHolders` are the people with another role in this work. A copy switch
 * that is put inside appears beside the heading.
 */
@Component({
  selector: 'app-field-team',
  imports: [
    DateTextPipe,
    FaceComponent,
    IonIcon,
    IonSegment,
    IonSegmentButton,
    OnsiteRegistrationComponent,
    TitleCasePipe,
    UploadStateComponent,
  ],
  templateUrl: './field-team.component.html',
  styleUrl: './field-team.component.css',
})
export class FieldTeamComponent {
  readonly team = model<FieldTeamMember[]>([]);
  readonly begun = model<BegunMembers>();
  readonly roleHolders = input<(Account | null | undefined)[]>([]);
  /** Uses the texts of high-risk forms, and a list for each kind of member. */
  readonly highRisk = input(false, { transform: booleanAttribute });
  /** Keeps small letters in the names and numbers of people registered on site. */
  readonly asTyped = input(false, { transform: booleanAttribute });
  /** The heading of the question whether to cancel a registration on site. */
  readonly cancelHeader = input('Cancel Add On-site Team Member');

  private readonly auth = inject(AuthService);
  private readonly pending = inject(PendingPhotosService);
  private readonly photos = inject(PhotosService);
  private readonly questions = inject(QuestionsService);
  private readonly show = elementScroller();
  private readonly users = inject(UsersService);
  protected readonly dialogs = inject(DialogsService);

  protected readonly memberName = memberName;
  protected readonly nameOf = nameOf;
  protected readonly kind = computed(() => this.begun()?.kind ?? 'registered');

  protected readonly lists = computed(() => {
    const team = this.team();
    if (!this.highRisk()) return [{ title: 'Selected Member(s)', members: team }];
    const members = (type: number) => team.filter(({ team_member_type }) => team_member_type === type);
    return [
      { title: 'Selected Registered Member(s)', members: members(1) },
      { title: 'Selected On-Site Member(s)', members: members(2) },
    ];
  });
  protected readonly searchResult = computed(() => this.begun()?.search?.found);
  /** Returns why a person can't join, or an empty text. */
  protected readonly obstacle = (person: Person): string => {
    const others = [this.auth.currentUserHR()?.user, ...this.roleHolders()];
    if (others.some((other) => other && isSamePerson(person, other))) return 'Has another role in this work';
    const { _id, ic } = person;
    const isMember = this.team().some((member) => member.team_member_id === _id) || this.isTaken(ic);
    return isMember ? 'Already in the team' : '';
  };
  protected readonly isTaken = (identityNumber?: string) => hasNumber(this.team(), identityNumber);

  protected readonly searchMembers = action(async (number: string) => {
    // If the search fails, the previous results must not remain below the new number.
    this.begin({ search: { number } });
    if (!number) return;
    this.begin({ search: { number, found: await this.users.getTeamMemberById(number) } });
    this.show(PANEL);
  });

  protected readonly verifyTeamMember = action(async (person: Person) => {
    const selfie = await this.photos.takeSelfie(nameOf(person));
    if (!selfie) return;
    this.add(registeredMember(person, selfie.url));
    this.begin({ search: undefined });
  });

  protected addOnSiteMember(member: OnsiteTeamMember): void {
    this.add(member);
    this.begin({ registration: undefined });
  }

  protected readonly delMember = action(
    async (member: FieldTeamMember) => {
      const message = 'Are you sure you want to remove this team member?';
      if (!(await this.questions.ask({ header: 'Remove Team Member', message }))) return;
      const removed = this.pending.latest(member);
      // A registered member is compared by id, because the name may have loaded meanwhile.
      const isRemoved = (other: FieldTeamMember) =>
        removed.team_member_type === 1
          ? other.team_member_id === removed.team_member_id
          : isEquivalent(other, removed);
      this.team.update((team) => team.filter((other) => !isRemoved(other)));
      if (removed.team_member_type === 2) void this.photos.deletePhoto(removed.team_member_image_url);
    },
    { overlay: false },
  );

  protected register(): void {
    this.begin({ registration: EMPTY_REGISTRATION });
    this.show(PANEL);
  }

  /** Empties the field team, for the copy switch. */
  readonly clear = () => {
    this.team.set([]);
    this.begin({ search: undefined, registration: undefined });
  };

  protected begin(changed: BegunMembers): void {
    this.begun.update((begun) => ({ ...begun, ...changed }));
  }

  private add(member: FieldTeamMember): void {
    this.team.update((team) => [...team, member]);
  }
}
