import { Component, computed, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { isEquivalent } from '../../core/merging';
import { QuestionsService } from '../../core/ui/questions.service';
import type { OfflinePersonEntry, OfflineSections } from '../../offline-store/offline-permit';
import { OfflinePermitService } from '../../offline-store/offline-permit.service';
import { ROLE_TITLES } from '../../people/role-titles';
import {
  type BegunPerson,
  OfflinePersonComponent,
  faceless,
  isReplaced,
  missingOf,
} from '../offline-person.component';
import { OfflineStepComponent } from '../offline-step.component';
import { stepEntries } from '../step-entries';
import { SAFE_DISTANCE, WALKS } from '../walk';
import { WalkService } from '../walk.service';

interface Team {
  supervisor?: BegunPerson;
  requester?: BegunPerson;
  members: BegunPerson[];
}

const MOST_MEMBERS = 3;
const DECLARED_BY_REQUESTOR = [SAFE_DISTANCE, ...WALKS.hr.data]
  .filter(({ declares }) => declares.length)
  .map(({ path }) => path);

/** Who supervises the work, who asks for it and who does it. Of the members only their photos have to be there. */
@Component({
  selector: 'app-offline-hr-requestor-add-member',
  imports: [IonIcon, OfflinePersonComponent, OfflineStepComponent],
  template: `
    <app-offline-step [missing]="missing()" [sections]="sections" [entered]="team" [voids]="voids">
      @for (role of ROLES; track role.key) {
        <section class="card" role="group" [attr.aria-label]="role.name">
          <h2 class="title">{{ role.name }}</h2>
          <app-offline-person
            [who]="'the ' + role.name"
            [person]="team()[role.key]"
            (personChange)="enterRole(role.key, $event)"
          />
        </section>
      }
      @for (member of team().members; track $index) {
        @let name = nameOf($index);
        <section class="card" role="group" [attr.aria-label]="name">
          <div class="row">
            <h2 class="title">{{ name }}</h2>
            @if ($index && $last && !walk.isReadonly()) {
              <button type="button" class="icon" [attr.aria-label]="'Remove ' + name" (click)="removeLast()">
                <ion-icon name="trash-outline" />
              </button>
            }
          </div>
          <app-offline-person
            [who]="name"
            [person]="member"
            (personChange)="enter({ members: team().members.with($index, $event!) })"
          />
        </section>
      }
      @if (team().members.length < MOST_MEMBERS && !walk.isReadonly()) {
        <button type="button" class="secondary" (click)="enter({ members: [...team().members, NOBODY] })">
          Add Team Member
        </button>
      }
    </app-offline-step>
  `,
})
export class OfflineHrRequestorAddMemberPage {
  private readonly offline = inject(OfflinePermitService);
  private readonly questions = inject(QuestionsService);
  protected readonly walk = inject(WalkService);
  protected readonly ROLES = [
    { key: 'supervisor', name: ROLE_TITLES.SUPERVISOR },
    { key: 'requester', name: ROLE_TITLES.REQUESTER },
  ] as const;
  protected readonly MOST_MEMBERS = MOST_MEMBERS;
  protected readonly NOBODY: BegunPerson = { full_name: '', ic: '', face_image_url: '' };

  protected readonly team = stepEntries<Team>(({ permit_forms }) => {
    const { supervisor, requester, field_team_members } = permit_forms.permit_form_team_members ?? {};
    return { supervisor, requester, members: field_team_members ?? [{}] };
  });
  protected readonly enter = this.team.patch;
  protected readonly missing = computed(() => {
    const { supervisor, requester, members } = this.team();
    return (
      missingOf(supervisor, `the ${ROLE_TITLES.SUPERVISOR}`) ??
      missingOf(requester, `the ${ROLE_TITLES.REQUESTER}`) ??
      members.map((member, place) => faceless(member, this.nameOf(place))).find(Boolean)
    );
  });

  protected nameOf(place: number): string {
    return `Team Member ${place + 1}`;
  }

  protected enterRole(role: 'supervisor' | 'requester', person?: BegunPerson): void {
    this.enter({ [role]: person });
  }

  /** Nobody loses by a slip what was entered of a member. */
  protected async removeLast(): Promise<void> {
    const { members } = this.team();
    const isEntered = Object.values(members.at(-1)!).some(Boolean);
    const question = { header: `Remove ${this.nameOf(members.length - 1)}?`, confirm: 'Remove' };
    if (isEntered && !(await this.questions.ask(question))) return;
    // A photo may have arrived behind the question.
    this.enter({ members: this.team().members.slice(0, -1) });
  }

  private before() {
    return this.offline.active('hr')!.permit_forms.permit_form_team_members;
  }

  private isAnotherRequestor(): boolean {
    const before = this.before();
    return !!before && isReplaced(before.requester, this.team().requester);
  }

  /** Others are declared healthy anew; another Requestor has declared nothing yet. */
  protected readonly voids = () => {
    if (this.isAnotherRequestor()) return DECLARED_BY_REQUESTOR;
    const members = this.before()?.field_team_members;
    return !members || isEquivalent(members, this.team().members) ? [] : ['offline-hr-requestor-add-work'];
  };
  protected readonly sections = (): OfflineSections => {
    const { supervisor, requester, members } = this.team();
    return {
      permit_form_team_members: {
        supervisor: supervisor as OfflinePersonEntry,
        requester: requester as OfflinePersonEntry,
        field_team_members: members as OfflinePersonEntry[],
      },
      // On another day this one stands.
      ...(this.isAnotherRequestor() && { form_segment_miscellaneous: { SSKA_approve_date: null } }),
    };
  };
}
