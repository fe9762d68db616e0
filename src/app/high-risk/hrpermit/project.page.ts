/*
 * Collects the project's order, state, location, site and duration, and saves them as the first
 * details of the permit. Entries live in three drafts tied to the permit's id, while the project
 * that belongs to the order is held only in a signal. missing() reads all of them and names the
 * first gap. A state is accepted only after chooseState() has put it through the server checks in
 * obstacleIn(). next() then sends everything in one call, reloads the record and opens the team
 * step, which depends on the saved state.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { FormField, form, required } from '@angular/forms/signals';
import { Router } from '@angular/router';
import { Failure } from '../../core/api/failure';
import { action } from '../../core/ui/action';
import { formDraft } from '../../core/ui/form-draft';
import { FormEndComponent } from '../../core/ui/form-end.component';
import { issueAt } from '../../core/ui/form-issue';
import { loadable } from '../../core/ui/loadable';
import { RetryComponent } from '../../core/ui/retry.component';
import { ToastsService } from '../../core/ui/toasts.service';
import { InputTrimDirective } from '../../core/ui/trim.directive';
import { CONTRACT_TYPES, type ContractCode } from '../../orders/contract-types';
import { type ProjectChoice, type ProjectNumber, projectIssue } from '../../orders/project-number';
import { ProjectNumberComponent } from '../../orders/project-number.component';
import { RoleService } from '../../people/role.service';
import { OpenPermitService } from '../../permits/open-permit';
import { PermitFormComponent } from '../../permits/permit-form.component';
import { PermitsService } from '../../permits/permits.service';
import type { UploadResult } from '../../photos/photo';
import { PhotoSlotComponent } from '../../photos/photo-slot.component';
import { LocationService } from '../../places/location.service';
import { type Site, decimalPosition } from '../../places/site';
import { SiteLocationComponent } from '../../places/site-location.component';
import { HighRiskPermitsService } from '../high-risk-permits.service';
import { PhotosService } from '../../photos/photos.service';

/**
 * Empty strings and 0 hours mean that nothing was entered yet. missing() reports these gaps except
 * for the contract type, which may stay empty, just as the letter may be absent.
 */
interface Details {
  /** A state in which the Requestor may work. */
  stateId: string;
  contractType: ContractCode | '';
  location: string;
  letter?: UploadResult;
  hours: number;
}

/** The project's details: order, state, location and duration. */
@Component({
  selector: 'app-hrpermit-project',
  imports: [
    FormEndComponent,
    FormField,
    InputTrimDirective,
    PermitFormComponent,
    PhotoSlotComponent,
    ProjectNumberComponent,
    RetryComponent,
    SiteLocationComponent,
  ],
  templateUrl: './project.page.html',
})
export class ProjectPage {
  private readonly draft = inject(OpenPermitService);
  private readonly highRisk = inject(HighRiskPermitsService);
  private readonly locations = inject(LocationService);
  private readonly permits = inject(PermitsService);
  private readonly roles = inject(RoleService);
  private readonly router = inject(Router);
  private readonly toasts = inject(ToastsService);
  private readonly permitId = this.draft.record._id;
  protected readonly photos = inject(PhotosService);

  protected readonly CONTRACT_TYPES = CONTRACT_TYPES;
  /**
   * The numbers 1 to 12: index 0 gives 1 and index 11 gives 12. The value 0 stays free for a
   * duration that was not chosen.
   */
  protected readonly HOURS = Array.from({ length: 12 }, (_, index) => index + 1);
  protected readonly states = loadable(
    () => true,
    () => this.locations.getHRStates(),
  );
  protected readonly order = formDraft<ProjectChoice>({
    form: 'project-order',
    recordId: this.permitId,
    fromRecord: () => ({ category: '', number: '' }),
  });
  /**
   * Undefined until a position is set; missing() asks for it until then.
   */
  protected readonly site = formDraft<Site | undefined>({
    form: 'project-site',
    recordId: this.permitId,
    fromRecord: () => undefined,
  });
  protected readonly details = formDraft<Details>({
    form: 'project-details',
    recordId: this.permitId,
    fromRecord: () => ({ stateId: '', contractType: '', location: '', hours: 0 }),
  });
  /**
   * Changes only the fields it is given, so choosing a state keeps the location and hours.
   */
  protected readonly enter = this.details.patch;
  /**
   * The form works on the draft itself and holds no copy, so what is typed into a field is already
   * in details().
   */
  protected readonly fields = form(this.details, ({ location }) => required(location));
  /**
   * Unlike the order, this is not part of a draft. It starts undefined whenever the page is
   * created and must be set again before next() can run.
   */
  protected readonly project = signal<ProjectNumber | undefined>(undefined);

  /** Why "Next" is disabled: the incomplete field may be off screen. */
  protected readonly missing = computed(() => {
    // The checks run in a fixed order and stop at the first gap. With a state chosen but neither
    // location nor hours entered, only 'Work Location' is reported; the duration follows once the
    // location and site are there.
    const { stateId, location, hours } = this.details();
    const orderIssue = projectIssue(this.order(), this.project());
    if (orderIssue) return orderIssue;
    if (!stateId) {
      return issueAt('Permit Location', 'No state selected. Please select state to proceed ...');
    }
    if (!location) return issueAt('Work Location');
    if (!this.site()) {
      return issueAt('Locate', 'No GPS location information. Please click Locate button to proceed ...');
    }
    return hours ? undefined : issueAt('Work Duration');
  });

  /** Selects the state only if the Requestor may work there and it has a Supervisor. */
  protected readonly chooseState = action(async (select: HTMLSelectElement) => {
    // The value must be read before the control is cleared.
    const stateId = select.value;
    select.value = '';
    // The draft has no state while the checks run. If they find an obstacle or fail, it stays
    // empty, and missing() keeps asking for a state.
    this.enter({ stateId: '' });
    const obstacle = await this.obstacleIn(stateId);
    if (!obstacle) return this.enter({ stateId });
    const [message, leave] = obstacle;
    void this.toasts.show({ message, color: 'danger', position: 'middle', duration: 3000 });
    await this.router.navigateByUrl(leave, { replaceUrl: true });
  });

  /** Why the permit can't be for a state, and the address that opens then. */
  private async obstacleIn(stateId: string): Promise<[message: string, leave: string] | undefined> {
    // Only the eligibility check is inside the try block. A refusal there becomes an obstacle with
    // its own message, whereas errors of the later calls pass to the caller unchanged.
    try {
      if (!(await this.roles.verifyAdminDivSelection(stateId))) {
        return [' Not eligible. This permit cannot be continued.', '/requester'];
      }
    } catch (thrown) {
      // Any other failure says nothing about the Requestor.
      if (!(thrown instanceof Failure && thrown.isRefusal)) throw thrown;
      return ['Invalid requestor. This permit cannot be continued.', '/landing-hr'];
    }
    // The result is not used, but the call has to succeed: if it fails, the Supervisors are not
    // looked up and the state is not selected.
    await this.permits.getRequestorAdministrativeDivisionSelection(this.permitId, stateId);
    if ((await this.roles.getEligibleSupervisorList(stateId)).length) return undefined;
    return [
      'No supervisor listed. This permit cannot be continued. Please contact administrator.',
      '/requester',
    ];
  }

  /**
   * Needs a project and a site, which is why missing() has to be undefined first. Destructuring an
   * undefined project would throw before anything is sent.
   */
  protected readonly next = action(async () => {
    const { stateId, contractType, location, letter, hours } = this.details();
    const { category, vendor, number } = this.project()!;
    const site = this.site()!;
    // Three outcomes: 'TP' gives true, another contract type gives false, and no selection gives
    // undefined, so that an open question is not sent as a no.
    const isTp = contractType ? contractType === 'TP' : undefined;
    await this.highRisk.updateRequestorPermitProjectDetails(
      this.draft.record,
      {
        administrative_division_type: 'STATE',
        vendor_number: vendor.vendor_number,
        order_number_category: category,
        project_title: number,
        project_location: location,
        project_coordinates: { ...decimalPosition(site), address: site.address ?? '' },
        administrative_division_id: stateId,
      },
      { hours, permissionLetter: letter?.url, isTp },
    );
    // The team step reads the state from the record to pick its draft and its Supervisors, so the
    // record must be reloaded before that step opens.
    await this.draft.refresh();
    await this.draft.openStep('team');
  });
}
