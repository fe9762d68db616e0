/*
 * Chooses a division and then a Supervisor in it, saves the description and opens the team step.
 * The division cascade feeds two places: the ids go into the draft, and the choice itself goes
 * into `place`, which unlocks the search. A Supervisor is kept as an id in the draft's place and
 * as a person beside it, and `enter` changes both together so that they can't drift apart.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { PermitType } from '../../core/session/sign-in-record';
import { action } from '../../core/ui/action';
import { FormEndComponent } from '../../core/ui/form-end.component';
import { issueAt } from '../../core/ui/form-issue';
import { ContactComponent } from '../../people/contact.component';
import type { Person } from '../../people/person';
import { PersonSearchComponent } from '../../people/person-search.component';
import {
  type DivisionChoice,
  DivisionCascadeComponent,
  INCOMPLETE,
} from '../../places/division-cascade.component';
import { PhotosService } from '../../photos/photos.service';
import { ChecklistScreenComponent } from '../../records/checklist-screen.component';
import { ChecklistService } from '../checklist.service';
import { type Description, STEPS, description, hasInformation } from '../description';
import { OpenSiteChecklistService } from '../open-site-checklist';

/** The division that the crew works for, and the Supervisor there. */
@Component({
  selector: 'app-requester-ss-member',
  imports: [
    ChecklistScreenComponent,
    ContactComponent,
    DivisionCascadeComponent,
    FormEndComponent,
    PersonSearchComponent,
  ],
  template: `
    <app-checklist-screen heading="Project Details" [about]="open.name()">
      <section class="card">
        <app-division-cascade
          [permitType]="DIVISIONS_OF"
          [chosen]="described().place"
          (chosenChange)="enter({ ...$event, person_id: undefined })"
          (choice)="place.set($event)"
        />
        <app-person-search
          label="Supervisor"
          placeholder="Name/IC/Passport"
          heading="Select Supervisor"
          detail="username"
          [minLetters]="0"
          [disabled]="!place()"
          [find]="findSupervisors"
          [person]="supervisor()"
          (personChange)="enter({ person_id: $event?._id }, $event)"
        />
        @if (supervisor(); as supervisor) {
          <app-contact orOffice [person]="supervisor" />
        }
      </section>
      <app-form-end footer [missing]="missing() ?? photos.missing()" [busy]="next.busy()" (goOn)="next()">
        Next
      </app-form-end>
    </app-checklist-screen>
  `,
})
export class RequesterSsMemberPage {
  private readonly checklists = inject(ChecklistService);
  protected readonly open = inject(OpenSiteChecklistService);
  protected readonly photos = inject(PhotosService);

  /** Site checklists have no divisions of their own: they use those of confined-space permits. */
  protected readonly DIVISIONS_OF = PermitType.confinedSpace;
  protected readonly described = description();
  /**
   * Undefined while the division is incomplete, even if the draft already holds some of its ids.
   * The search needs the values in it.
   */
  protected readonly place = signal<DivisionChoice | undefined>(undefined);
  /** Undefined if the Supervisor was chosen on another phone, because only the id is known then. */
  protected readonly supervisor = computed(() => {
    // The person counts only if the id still matches. After a change of division both are
    // undefined, so the result is undefined as well.
    const { supervisor, place } = this.described();
    return supervisor?._id === place.person_id ? supervisor : undefined;
  });
  /**
   * Checks the first step's information, then the division, then the Supervisor. A Supervisor
   * known only by id counts as missing and has to be chosen again here.
   */
  protected readonly missing = computed(() => {
    // If the phone's storage is full, the draft of the first step is lost when Android closes the page.
    if (!hasInformation(this.described())) {
      return { text: 'The project details are missing. Tap "Home", then edit this checklist again' };
    }
    if (!this.place()) return INCOMPLETE;
    return this.supervisor() ? undefined : issueAt('Supervisor');
  });

  /**
   * Leaving out `supervisor` clears it. A new division passes `person_id: undefined` and no
   * person, so the old Supervisor goes in one patch, while fields such as `stateId` survive
   * through the spread.
   */
  protected enter(changed: Partial<Description['place']>, supervisor?: Person): void {
    this.described.patch({ place: { ...this.described().place, ...changed }, supervisor });
  }

  /**
   * Reads the state and division at each call, so a search after a change uses the new ones.
   * `place` must be set, which the template ensures by disabling the search until then. The text
   * may be empty, since no minimum of letters is asked for.
   */
  protected readonly findSupervisors = (text: string) =>
    this.checklists.getPiList(this.described().place.stateId, this.place()!.values[0]._id, text);

  protected readonly next = action(async () => {
    // If saving fails, the team step doesn't open. The draft isn't discarded here, as the team
    // step continues with the same description.
    await this.described.save();
    await this.open.openStep(STEPS.team);
  });
}
