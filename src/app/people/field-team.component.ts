import { DatePipe } from '@angular/common';
import { Component, computed, inject, input, model, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import type { SegmentValue } from '@ionic/angular';
import { AuthService } from '../core/session/auth.service';
import { action } from '../core/ui/action';
import { DialogsService } from '../core/ui/dialogs.service';
import { QuestionsService } from '../core/ui/questions.service';
import { FaceRecognitionService } from '../photos/face-recognition.service';
import { FaceComponent } from './face.component';
import { registeredMember } from './field-team';
import { OnsiteRegistrationComponent } from './onsite-registration.component';
import type { FieldTeamMember, OnsiteTeamMember, Person } from './person';
import { UsersService } from './users.service';

/**
 * Puts the field team together: users found by their identity number, and people registered on site. A screen gives
 * `[(team)]` and the ids of those who hold another role; a copy switch placed inside stands beside the heading.
 */
@Component({
  selector: 'app-field-team',
  imports: [DatePipe, FaceComponent, IonIcon, IonSegment, IonSegmentButton, OnsiteRegistrationComponent],
  templateUrl: './field-team.component.html',
  styleUrl: './field-team.component.css',
})
export class FieldTeamComponent {
  readonly team = model<FieldTeamMember[]>([]);
  readonly exclude = input<string[]>([]);

  private readonly auth = inject(AuthService);
  private readonly faces = inject(FaceRecognitionService);
  private readonly questions = inject(QuestionsService);
  private readonly users = inject(UsersService);
  protected readonly dialogs = inject(DialogsService);

  protected readonly type = signal<SegmentValue>('registered');
  /** Somebody's registration on site is begun and not finished. */
  readonly registering = signal(false);

  private readonly found = signal<Person[] | undefined>(undefined);
  protected readonly searchResult = computed(() => {
    const taken = [
      this.auth.currentUserHR()?.user._id,
      ...this.exclude(),
      ...this.team().map((member) => member.team_member_id),
    ];
    return this.found()?.filter(({ _id }) => !taken.includes(_id));
  });

  protected readonly searchMembers = action(async (identityNumber: string) => {
    if (!identityNumber) return;
    // After a failure nobody from an earlier search may stand below the new number.
    this.found.set(undefined);
    this.found.set(await this.users.getTeamMemberById(identityNumber));
  });

  protected readonly verifyTeamMember = action(async (person: Person) => {
    const { url } = await this.faces.takePhotoForEvidenceUsingFile();
    this.add(registeredMember(person, url));
    this.found.set(undefined);
  });

  protected addOnSiteMember(member: OnsiteTeamMember): void {
    this.add(member);
    this.registering.set(false);
  }

  protected readonly delMember = action(
    async (member: FieldTeamMember) => {
      const message = 'Are you sure you want to remove this team member?';
      if (!(await this.questions.ask({ header: 'Remove Team Member', message }))) return;
      this.team.update((team) => team.filter((other) => other !== member));
    },
    { overlay: false },
  );

  /** Back to an empty field team, for the copy switch. */
  readonly clear = () => {
    this.team.set([]);
    this.found.set(undefined);
    this.registering.set(false);
  };

  private add(member: FieldTeamMember): void {
    this.team.update((team) => [...team, member]);
  }
}
