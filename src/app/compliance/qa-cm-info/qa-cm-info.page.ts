/*
 * Collects the order, audited company, list choices, work description and site of one checklist,
 * and sends them to the server as a single update. The input lives in a draft tied to the
 * checklist's id, the options come from `lookups`, and `missing` derives the first gap from both.
 * `next` reads the same draft with non-null assertions, so it may only run while `missing` is
 * undefined.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { FormField, form, required } from '@angular/forms/signals';
import { AuthService } from '../../core/session/auth.service';
import { tenantOf } from '../../core/session/sign-in-record';
import { action } from '../../core/ui/action';
import { DialogsService } from '../../core/ui/dialogs.service';
import { formDraft } from '../../core/ui/form-draft';
import { FormEndComponent } from '../../core/ui/form-end.component';
import { issueAt } from '../../core/ui/form-issue';
import { loadable } from '../../core/ui/loadable';
import { OverlayService } from '../../core/ui/overlay.service';
import { RetryComponent } from '../../core/ui/retry.component';
import { SearchFieldComponent } from '../../core/ui/search-field.component';
import { InputTrimDirective } from '../../core/ui/trim.directive';
import { AssessmentTypesService, type Named } from '../../orders/assessment-types.service';
import type { Contractor } from '../../orders/dalvo.service';
import { type ProjectChoice, type ProjectNumber, projectIssue } from '../../orders/project-number';
import { ProjectNumberComponent } from '../../orders/project-number.component';
import { type Site, markedPosition } from '../../places/site';
import { SiteLocationComponent } from '../../places/site-location.component';
import { ChecklistScreenComponent } from '../../records/checklist-screen.component';
import { ChecklistCmService } from '../checklist-cm.service';
import type { CmDetails } from '../checklist-record';
import { OpenChecklistService } from '../open-checklist';

/** The fields with a list of options, in the order in which the form shows them. */
const LISTS = [
  {
    key: 'assessType',
    label: 'Assessment Type',
    placeholder: 'Select Assessment Types',
    missing: 'Assessment type is required',
  },
  {
    key: 'rollCall',
    label: 'Team Roll Call',
    placeholder: 'Select Roll Call',
    missing: 'Roll call is required',
  },
  {
    key: 'serviceCategory',
    label: 'Service Category',
    placeholder: 'Select Service Category',
    missing: 'Service category is required',
  },
  { key: 'mode', label: 'Mode', placeholder: 'Select Mode', missing: 'Mode is required' },
  {
    key: 'checklistType',
    label: 'Checklist',
    placeholder: 'Select Checklist',
    missing: 'Checklist is required',
  },
] as const;
/**
 * Derived from `LISTS`, so a new entry there doesn't compile until `lookups` supplies options
 * under its key.
 */
type ListKey = (typeof LISTS)[number]['key'];

interface Details {
  order: ProjectChoice;
  /** The audited company. Only the host's staff choose it. */
  company?: Contractor;
  /**
   * Holds the `_id` of the chosen option for each list, not its label. A list without a choice has
   * no key.
   */
  chosen: Partial<Record<ListKey, string>>;
  work: string;
  cabDp: string;
  site?: Site;
}

/** The host company as an option in the search for the audited company. The server has no id for it. */
const HOST: Contractor = { _id: 'empty', name: 'KQ' };

/** The project's details: the order, the kind of assessment, the checklist and the site's location. */
@Component({
  selector: 'app-qa-cm-info',
  imports: [
    ChecklistScreenComponent,
    FormEndComponent,
    FormField,
    InputTrimDirective,
    ProjectNumberComponent,
    RetryComponent,
    SearchFieldComponent,
    SiteLocationComponent,
  ],
  templateUrl: './qa-cm-info.page.html',
})
export class QaCmInfoPage {
  private readonly checklists = inject(ChecklistCmService);
  private readonly dialogs = inject(DialogsService);
  private readonly overlays = inject(OverlayService);
  private readonly types = inject(AssessmentTypesService);
  private readonly user = inject(AuthService).currentUserHR()!.user;
  protected readonly open = inject(OpenChecklistService);
  private readonly id = this.open.current.record._id;

  /** The host's staff choose the audited company. For a contractor's user, it is the contractor. */
  protected readonly isHostStaff = !this.user.contractor_id;
  protected readonly lists = LISTS;
  /**
   * The four requests run side by side, and one rejection rejects them all. The form therefore
   * gets either every list or none.
   */
  protected readonly lookups = loadable(
    () => true,
    async (): Promise<Record<ListKey, Named[]>> => {
      const tenant = tenantOf(this.user);
      const [assessType, serviceCategory, modes, checklistType] = await Promise.all([
        this.types.getListOfAssessType(tenant),
        this.checklists.getServiceCategory(),
        this.checklists.getMode(),
        this.checklists.getChecklist(tenant),
      ]);
      // The name doubles as the id, so 'Yes' becomes { _id: 'Yes', name: 'Yes' }. A mode is thus
      // chosen and sent by its name, and `QaCmMembersPage` relies on that when it looks the mode
      // up again.
      const named = (name: string) => ({ _id: name, name });
      const mode = modes.map(({ name }) => named(name));
      return { assessType, rollCall: ['Yes', 'No'].map(named), serviceCategory, mode, checklistType };
    },
  );

  protected readonly details = formDraft<Details>({
    form: 'checklist-details',
    recordId: this.id,
    fromRecord: () => ({ order: { category: '', number: '' }, chosen: {}, work: '', cabDp: '' }),
  });
  protected readonly enter = this.details.patch;
  protected readonly fields = form(this.details, ({ work }) => required(work));
  protected readonly project = signal<ProjectNumber | undefined>(undefined);

  /**
   * Returns the first gap only, and the order of the checks decides which one the user hears
   * about.
   */
  protected readonly missing = computed(() => {
    const { order, company, chosen, work, site } = this.details();
    // Skipped until an order category is chosen, so that `projectIssue` can report on an untouched
    // form first. A contractor's user is never asked for a company.
    if (order.category && this.isHostStaff && !company) return issueAt('Company Name');
    const issue = projectIssue(order, this.project());
    if (issue) return issue;
    // A choice counts only if its id is among the loaded options. An id kept in the draft that the
    // server no longer lists is reported as missing, and so is the first list while `lookups` has
    // no value.
    const list = LISTS.find(({ key }) => !this.lookups.value()?.[key].some(({ _id }) => _id === chosen[key]));
    if (list) return issueAt(list.label, list.missing);
    if (!work) return issueAt('Detail of Work', 'Type of work is required');
    return site ? undefined : issueAt('Locate', "The site's location is missing");
  });

  protected choose(list: ListKey, id: string): void {
    // Copies the other choices, because `chosen` is handed over as one whole object.
    this.enter({ chosen: { ...this.details().chosen, [list]: id } });
  }

  protected readonly findCompany = action(
    async (text: string) => {
      const found = await this.overlays.during(() => this.checklists.getTenantsQa(text));
      // Asks whether 'kq' contains the text, not the reverse: 'k', 'q' and 'kq' add the host as
      // the last option, 'kqx' doesn't.
      const companies = 'kq'.includes(text) ? [...found, HOST] : found;
      const company = await this.dialogs.choose('Select Company', companies, ({ name }) => ({ title: name }));
      // Closing the dialog without a choice keeps the company chosen before.
      if (company) this.enter({ company });
    },
    { overlay: false },
  );

  protected readonly next = action(async () => {
    const { company, chosen, work, cabDp, site } = this.details();
    const { category, number, vendor } = this.project()!;
    // The update needs the checklist's name as well as its id, so the whole option is looked up.
    // `missing` has already checked that the id is in this list.
    const type = this.lookups.value()!.checklistType.find(({ _id }) => _id === chosen.checklistType)!;
    // A contractor's user always sends their own contractor's id, whatever the draft holds. For
    // host staff it is the chosen company's, except that the `_id` of `HOST` is only a marker and
    // isn't sent.
    const details: CmDetails = {
      checklist_type_name: type.name,
      checklist_type_id: type._id,
      checklist_project_details: {
        title: number,
        order_number_category: category,
        vendor_number: vendor.vendor_number,
        work_detail: work,
        coordinates: { ...markedPosition(site!), address: site!.address ?? null },
        roll_call: chosen.rollCall as 'Yes' | 'No',
        service_category_id: chosen.serviceCategory!,
        mode: chosen.mode!,
        cab_dp: cabDp || null,
      },
      contractor_id: this.user.contractor_id || (company!._id === HOST._id ? '' : company!._id),
      assessment_type_id: chosen.assessType!,
    };
    await this.checklists.updateDetails(this.id, details);
    // The next screen reads the record as soon as it is created, so the record must be fresh
    // before that step opens.
    await this.open.refresh();
    // Discarded only after the update and the refresh have succeeded. If either fails, the input
    // is still there for another attempt.
    this.details.discard();
    await this.open.openStep('qa-cm-members');
  });
}
