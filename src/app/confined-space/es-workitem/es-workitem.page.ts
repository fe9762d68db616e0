import { Component, computed, inject, signal } from '@angular/core';
import { FormField, form, pattern, required, validate } from '@angular/forms/signals';
import { UserError } from '../../core/api/failure';
import { isTooLong, shortNumber } from '../../core/phone-number';
import { action } from '../../core/ui/action';
import { formDraft } from '../../core/ui/form-draft';
import { FormEndComponent } from '../../core/ui/form-end.component';
import { type FormIssue, issueAt } from '../../core/ui/form-issue';
import { loadable } from '../../core/ui/loadable';
import { RetryComponent } from '../../core/ui/retry.component';
import { InputTrimDirective } from '../../core/ui/trim.directive';
import { CONTRACT_TYPES, type ContractCode } from '../../orders/contract-types';
import { type ProjectChoice, type ProjectNumber, projectIssue } from '../../orders/project-number';
import { ProjectNumberComponent } from '../../orders/project-number.component';
import { OpenPermitService } from '../../permits/open-permit';
import { PermitFormComponent } from '../../permits/permit-form.component';
import type { PermitRecord } from '../../permits/permit-record';
import { LocationService } from '../../places/location.service';
import type { Site } from '../../places/site';
import { SiteLocationComponent } from '../../places/site-location.component';
import { ConfinedSpacePermitsService } from '../confined-space-permits.service';
import { CopySwitchComponent } from '../copy-switch.component';

const NO_ORDER: ProjectChoice = { category: '', number: '' };
const NO_DETAILS = {
  confined_space_number: '',
  administrative_division_id: '',
  contractType: '' as ContractCode | '',
  kq_supervisor: '',
  kq_contact_number: '',
};

/** The message for each field that is missing or invalid. */
const REQUIRED: Record<keyof typeof NO_DETAILS, FormIssue> = {
  confined_space_number: issueAt('Number of Confined Space', 'Confined Space Number is required'),
  administrative_division_id: issueAt('Working State', 'Working State is required'),
  contractType: issueAt('Contract Type', 'Contract Type is required'),
  kq_supervisor: issueAt('Supervisor', 'Supervisor is required'),
  kq_contact_number: issueAt('Supervisor Mobile', 'Supervisor Number is required (Numbers only)'),
};
const FIELDS = Object.keys(REQUIRED) as (keyof typeof REQUIRED)[];

/** The first step of a new permit: the order, the site and the supervisor. */
@Component({
  selector: 'app-es-workitem',
  imports: [
    CopySwitchComponent,
    FormEndComponent,
    FormField,
    InputTrimDirective,
    PermitFormComponent,
    ProjectNumberComponent,
    RetryComponent,
    SiteLocationComponent,
  ],
  templateUrl: './es-workitem.page.html',
})
export class EsWorkitemPage {
  private readonly locations = inject(LocationService);
  private readonly open = inject(OpenPermitService);
  private readonly permits = inject(ConfinedSpacePermitsService);
  private readonly record = this.open.record;

  protected readonly CONTRACT_TYPES = CONTRACT_TYPES;
  protected readonly REQUIRED = REQUIRED;
  protected readonly states = loadable(
    () => true,
    () => this.locations.getHRStates(),
  );

  protected readonly order = this.draftOf('project-order', () => NO_ORDER);
  protected readonly site = this.draftOf<Site | undefined>('project-site', () => undefined);
  private readonly details = this.draftOf('project-details', () => NO_DETAILS);
  protected readonly isCopied = this.draftOf('project-copied', () => false);
  protected readonly workItem = form(this.details, (details) => {
    required(details.confined_space_number);
    required(details.administrative_division_id);
    required(details.contractType);
    required(details.kq_supervisor);
    required(details.kq_contact_number);
    pattern(details.kq_contact_number, /^\d+$/);
    // `maxLength()` would also let the browser cut off digits.
    validate(details.kq_contact_number, ({ value }) =>
      isTooLong(value()) ? { kind: 'tooLong' } : undefined,
    );
  });
  protected readonly phoneIssue = computed(() =>
    isTooLong(this.details().kq_contact_number)
      ? issueAt('Supervisor Mobile', 'Supervisor Number is too long')
      : REQUIRED.kq_contact_number,
  );
  protected readonly project = signal<ProjectNumber | undefined>(undefined);
  /** Why "Next" is disabled. The field may be out of sight. */
  protected readonly missing = computed(() => {
    const orderIssue = projectIssue(this.order(), this.project());
    if (orderIssue) return orderIssue;
    // A state that was copied from an earlier permit may no longer be in the list.
    const { administrative_division_id: state } = this.details();
    if (!this.states.value()?.some(({ _id }) => _id === state)) return REQUIRED.administrative_division_id;
    const wrong = FIELDS.find((name) => !this.workItem[name]().valid());
    if (wrong) return wrong === 'kq_contact_number' ? this.phoneIssue() : REQUIRED[wrong];
    return this.site() ? undefined : issueAt('Locate', 'Locate the site');
  });

  protected readonly copy = ({ permit_is_TP, permit_forms }: PermitRecord) => {
    const earlier = permit_forms?.permit_form_project_details;
    if (!earlier) throw new UserError('The earlier permit has no project details');
    this.order.set({
      category: earlier.order_number_category ?? '',
      number: earlier.project_title ?? '',
    });
    this.details.set({
      confined_space_number: earlier.confined_space_number ?? '',
      administrative_division_id: earlier.administrative_division_id?._id ?? '',
      contractType: typeof permit_is_TP !== 'boolean' ? '' : permit_is_TP ? 'TP' : 'Non TP',
      kq_supervisor: earlier.kq_supervisor ?? '',
      kq_contact_number: shortNumber(String(earlier.kq_contact_number ?? '').trim()),
    });
    // Shows the messages at fields that the earlier permit leaves empty.
    this.workItem().markAsTouched();
  };

  protected readonly clear = () => {
    this.order.set(NO_ORDER);
    this.workItem().reset(NO_DETAILS);
  };

  protected readonly next = action(async () => {
    const { contractType, ...details } = this.details();
    const { category, vendor, number } = this.project()!;
    const { latitude, longitude, address = null } = this.site()!;
    await this.permits.updateProjectDetails(
      this.record._id,
      {
        ...details,
        administrative_division_type: 'STATE',
        order_number_category: category,
        vendor_number: vendor.vendor_number,
        project_title: number,
        project_number: 'required to add later in next page',
        project_location: address,
        project_coordinates: { lat: latitude, long: longitude, address },
      },
      contractType === 'TP',
    );
    await this.open.refresh();
    for (const form of [this.order, this.site, this.details, this.isCopied]) form.discard();
    await this.open.openStep('team-member');
  });

  private draftOf<T>(form: string, fromRecord: () => T) {
    return formDraft({ form, recordId: this.record._id, fromRecord });
  }
}
