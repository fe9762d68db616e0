/*
 * Gathers the order, checklist type, state, type of work and site in the shared description, then
 * opens the division step. Entries go into the draft as they are made, except `project`, which is
 * copied there by `next`. `missing` reads both and names the first gap. Nothing is saved to the
 * record here.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { AuthService } from '../../core/session/auth.service';
import { tenantOf } from '../../core/session/sign-in-record';
import { action } from '../../core/ui/action';
import { FormEndComponent } from '../../core/ui/form-end.component';
import { issueAt } from '../../core/ui/form-issue';
import { loadable } from '../../core/ui/loadable';
import { RetryComponent } from '../../core/ui/retry.component';
import { AssessmentTypesService } from '../../orders/assessment-types.service';
import { type ProjectNumber, projectIssue } from '../../orders/project-number';
import { ProjectNumberComponent } from '../../orders/project-number.component';
import { LocationService } from '../../places/location.service';
import { SiteLocationComponent } from '../../places/site-location.component';
import { ChecklistScreenComponent } from '../../records/checklist-screen.component';
import { CHECKLIST_TYPES } from '../checklist';
import { STEPS, description } from '../description';
import { OpenSiteChecklistService } from '../open-site-checklist';

/** The order, the type of work and the site. They are sent with the next step. */
@Component({
  selector: 'app-requester-ss-info',
  imports: [
    ChecklistScreenComponent,
    FormEndComponent,
    ProjectNumberComponent,
    RetryComponent,
    SiteLocationComponent,
  ],
  templateUrl: './requester-ss-info.page.html',
})
export class RequesterSsInfoPage {
  private readonly assessments = inject(AssessmentTypesService);
  private readonly auth = inject(AuthService);
  private readonly locations = inject(LocationService);
  protected readonly open = inject(OpenSiteChecklistService);

  protected readonly TYPES = CHECKLIST_TYPES;
  protected readonly described = description();
  /**
   * Kept outside the draft: it is checked together with the draft's order, and `next` takes the
   * final order from it.
   */
  protected readonly project = signal<ProjectNumber | undefined>(undefined);
  protected readonly states = loadable(
    () => true,
    () => this.locations.getHRStates(),
  );
  protected readonly works = loadable(
    () => true,
    () => this.assessments.getListOfAssessType(tenantOf(this.auth.currentUserHR()!.user)),
  );

  /** Why "Next" is disabled. The field may be out of sight. */
  protected readonly missing = computed(() => {
    // Only the first gap is reported. With the order and type given but neither state nor work,
    // the user reads "State is required", and the type of work is asked for after that.
    const { order, type, place, work, site } = this.described();
    const orderIssue = projectIssue(order, this.project());
    if (orderIssue) return orderIssue;
    if (!type) return issueAt('Checklist Type', 'Checklist is required');
    if (!place.stateId) return issueAt('State', 'State is required');
    if (!work) return issueAt('Type of Work', 'Type of Work is required');
    return site ? undefined : issueAt('Locate', 'Location is required');
  });

  protected chooseState(stateId: string): void {
    // The Supervisor is searched for by state, so a new state drops the chosen one. The rest of
    // the place is kept.
    this.described.patch({ place: { ...this.described().place, stateId, person_id: undefined } });
  }

  protected chooseWork(id: string): void {
    // Stores the whole entry, not just its id. If the list hasn't loaded or lacks the id, the work
    // becomes undefined and `missing` asks for it again.
    this.described.patch({ work: this.works.value()?.find(({ _id }) => _id === id) });
  }

  protected readonly next = action(async () => {
    // Needs `project` to be set, as destructuring undefined would throw.
    const { category, number, vendor } = this.project()!;
    // Must come before the step opens, because the next step saves the description with this
    // order. Of the vendor, only the number is kept.
    this.described.patch({ order: { category, number, vendorNumber: vendor.vendor_number } });
    await this.open.openStep(STEPS.division);
  });
}
