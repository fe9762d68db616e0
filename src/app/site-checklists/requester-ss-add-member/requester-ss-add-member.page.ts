/*
 * Edits the field team in the shared description, saves it and opens the equipment step. The
 * template reads the team and a begun entry from `described` and writes changes back there, and
 * `missing` is derived from the same draft. `next` saves and goes forward; `back` returns to the
 * Supervisor without saving.
 */
import { Component, computed, inject } from '@angular/core';
import { action } from '../../core/ui/action';
import { FormEndComponent } from '../../core/ui/form-end.component';
import { type FormIssue, issueAt } from '../../core/ui/form-issue';
import { unregistered } from '../../people/field-team';
import { FieldTeamComponent } from '../../people/field-team.component';
import { PhotosService } from '../../photos/photos.service';
import { ChecklistScreenComponent } from '../../records/checklist-screen.component';
import { STEPS, description } from '../description';
import { OpenSiteChecklistService } from '../open-site-checklist';

/** The field team, which may be empty. The server decides whether its members are eligible. */
@Component({
  selector: 'app-requester-ss-add-member',
  imports: [ChecklistScreenComponent, FieldTeamComponent, FormEndComponent],
  template: `
    <app-checklist-screen heading="Field Team" [about]="open.name()">
      <app-field-team
        cancelHeader="Cancel Add Ons-ite Team Member"
        [team]="described().team ?? []"
        (teamChange)="described.patch({ team: $event })"
        [begun]="described().begun"
        (begunChange)="described.patch({ begun: $event })"
        [roleHolders]="[{ _id: described().place.person_id ?? '' }]"
      />
      <button class="secondary" [disabled]="next.busy()" (click)="back()">Change Supervisor</button>
      <app-form-end footer [missing]="missing()" [busy]="next.busy()" (goOn)="next()"> Next </app-form-end>
    </app-checklist-screen>
  `,
})
export class RequesterSsAddMemberPage {
  protected readonly open = inject(OpenSiteChecklistService);
  private readonly photos = inject(PhotosService);
  protected readonly described = description();
  /**
   * Reports one issue at a time: first the Supervisor, then a member who was begun but not
   * registered, then the photos.
   */
  protected readonly missing = computed((): FormIssue | undefined => {
    const { begun, place } = this.described();
    // The Requestor has started to choose another Supervisor.
    if (!place.person_id) return issueAt('Change Supervisor', 'The Supervisor is missing');
    return unregistered(begun) ?? this.photos.missing();
  });

  /** Returns to the choice of the Supervisor, because the server may refuse that person, too. */
  protected readonly back = action(async () => {
    // Awaited first, so a failed refresh leaves the user on this step. The draft isn't touched
    // here.
    await this.open.refresh();
    await this.open.openStep(STEPS.division);
  });

  protected readonly next = action(async () => {
    // The draft is discarded only after the save has succeeded. If the save fails, the lines below
    // don't run and the entries stay for another try.
    await this.described.save();
    this.described.discard();
    await this.open.openStep(STEPS.equipment);
  });
}
