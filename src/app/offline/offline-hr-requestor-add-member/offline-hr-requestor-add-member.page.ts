/*
 * Collects the Supervisor, the Requestor and the members of a high-risk team in one draft, which
 * the cards on screen patch with each change. The check for missing entries goes through the
 * people in the order of the cards. To find out which declarations no longer hold, the draft is
 * compared with the team in the active permit. Both the voided steps and the stored sections
 * depend on that comparison, so they need an active high-risk permit.
 */
import { Component, computed, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { isEquivalent } from '../../core/merging';
import { QuestionsService } from '../../core/ui/questions.service';
import type { OfflinePersonEntry, OfflineSections } from '../../offline-store/offline-permit';
import { OfflinePermitService } from '../../offline-store/offline-permit.service';
import { ROLE_TITLES } from '../../people/role-titles';
import {
  type PartialPerson,
  OfflinePersonComponent,
  missingPhoto,
  isReplaced,
  missingOf,
} from '../offline-person.component';
import { OfflineStepComponent } from '../offline-step.component';
import { stepDraft } from '../step-draft';
import { SAFE_DISTANCE, WIZARDS } from '../wizard';
import { WizardService } from '../wizard.service';

interface Team {
  supervisor?: PartialPerson;
  requester?: PartialPerson;
  members: PartialPerson[];
}

const MAX_MEMBERS = 3;
/**
 * Steps that declare nothing are filtered out, so they aren't voided when the Requestor is
 * replaced.
 */
const DECLARED_BY_REQUESTOR = [SAFE_DISTANCE, ...WIZARDS.hr.data]
  .filter(({ declares }) => declares.length)
  .map(({ path }) => path);

/** The Supervisor, the Requestor and the team. Members only need a photo. */
@Component({
  selector: 'app-offline-hr-requestor-add-member',
  imports: [IonIcon, OfflinePersonComponent, OfflineStepComponent],
  template: `
    <app-offline-step [missing]="missing()" [sections]="sections" [draft]="team" [voids]="voids">
      @for (role of ROLES; track role.key) {
        <section class="card" role="group" [attr.aria-label]="role.name">
          <h2 class="title">{{ role.name }}</h2>
          <app-offline-person
            [who]="'the ' + role.name"
            [person]="team()[role.key]"
            (personChange)="changeRole(role.key, $event)"
          />
        </section>
      }
      @for (member of team().members; track $index) {
        @let name = nameOf($index);
        <section class="card" role="group" [attr.aria-label]="name">
          <div class="row">
            <h2 class="title">{{ name }}</h2>
            @if ($index && $last && !wizard.isReadonly()) {
              <button type="button" class="icon" [attr.aria-label]="'Remove ' + name" (click)="removeLast()">
                <ion-icon name="trash-outline" />
              </button>
            }
          </div>
          <app-offline-person
            [who]="name"
            [person]="member"
            (personChange)="patch({ members: team().members.with($index, $event!) })"
          />
        </section>
      }
      @if (team().members.length < MAX_MEMBERS && !wizard.isReadonly()) {
        <button type="button" class="secondary" (click)="patch({ members: [...team().members, NEW_MEMBER] })">
          Add Team Member
        </button>
      }
    </app-offline-step>
  `,
})
export class OfflineHrRequestorAddMemberPage {
  private readonly offline = inject(OfflinePermitService);
  private readonly questions = inject(QuestionsService);
  protected readonly wizard = inject(WizardService);
  protected readonly ROLES = [
    { key: 'supervisor', name: ROLE_TITLES.SUPERVISOR },
    { key: 'requester', name: ROLE_TITLES.REQUESTER },
  ] as const;
  protected readonly MAX_MEMBERS = MAX_MEMBERS;
  /**
   * Empty strings count as nothing entered, so such a member is removed without a question. The
   * same object is added for each new member: a change has to put another object in its place and
   * must not write into it.
   */
  protected readonly NEW_MEMBER: PartialPerson = { full_name: '', ic: '', face_image_url: '' };

  protected readonly team = stepDraft<Team>(({ permit_forms }) => {
    // Without stored members the draft starts with one empty member, so there is a card to fill in
    // from the beginning.
    const { supervisor, requester, field_team_members } = permit_forms.permit_form_team_members ?? {};
    return { supervisor, requester, members: field_team_members ?? [{}] };
  });
  protected readonly patch = this.team.patch;
  protected readonly missing = computed(() => {
    const { supervisor, requester, members } = this.team();
    const faces = this.offline.faces();
    // The first issue ends the search, so the members are looked at only once both roles are
    // complete.
    return (
      missingOf(supervisor, `the ${ROLE_TITLES.SUPERVISOR}`, faces) ??
      missingOf(requester, `the ${ROLE_TITLES.REQUESTER}`, faces) ??
      members.map((member, index) => missingPhoto(member, this.nameOf(index), faces)).find(Boolean)
    );
  });

  /**
   * Index 0 gives Team Member 1. The name depends on the position alone, and since only the last
   * member can be removed, the others keep theirs.
   */
  protected nameOf(index: number): string {
    return `Team Member ${index + 1}`;
  }

  protected changeRole(role: 'supervisor' | 'requester', person?: PartialPerson): void {
    this.patch({ [role]: person });
  }

  /** Removes the last member. If anything is entered, asks first. */
  protected async removeLast(): Promise<void> {
    const { members } = this.team();
    // The button is shown only for a last member who isn't also the first. There is thus someone
    // to look at here, and one member remains after the removal.
    const isEntered = Object.values(members.at(-1)!).some(Boolean);
    const question = { header: `Remove ${this.nameOf(members.length - 1)}?`, confirm: 'Remove' };
    if (isEntered && !(await this.questions.ask(question))) return;
    // A photo may have been added while the question was open.
    this.patch({ members: this.team().members.slice(0, -1) });
  }

  /**
   * The team as last stored in the permit, or undefined if none has been stored yet. The draft
   * doesn't affect it.
   */
  private before() {
    return this.offline.active('hr')!.permit_forms.permit_form_team_members;
  }

  private isRequestorReplaced(): boolean {
    // Without a stored team there is no former Requestor, so entering the first one doesn't count
    // as a replacement.
    const before = this.before();
    return !!before && isReplaced(before.requester, this.team().requester);
  }

  /** Another team needs a new health declaration; another Requestor has to make all declarations again. */
  protected readonly voids = () => {
    // A replaced Requestor is dealt with first, and the members are then not compared at all.
    if (this.isRequestorReplaced()) return DECLARED_BY_REQUESTOR;
    const members = this.before()?.field_team_members;
    // Without stored members, or with equivalent ones, nothing is voided. Any other difference
    // voids the one step named here, however many members changed.
    return !members || isEquivalent(members, this.team().members) ? [] : ['offline-hr-requestor-add-work'];
  };
  protected readonly sections = (): OfflineSections => {
    const { supervisor, requester, members } = this.team();
    // Spreading false adds no members, so unless the Requestor was replaced, the result has no
    // miscellaneous segment at all.
    return {
      permit_form_team_members: {
        supervisor: supervisor as OfflinePersonEntry,
        requester: requester as OfflinePersonEntry,
        field_team_members: members as OfflinePersonEntry[],
      },
      // Unlike other declarations, the SSKA confirmation doesn't expire: it has to be removed here.
      ...(this.isRequestorReplaced() && { form_segment_miscellaneous: { SSKA_approve_date: null } }),
    };
  };
}
