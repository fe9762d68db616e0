/*
 * Collects the project details of an offline permit in one draft, for confined-space and for
 * high-risk work. The kind in the wizard decides which fields are shown, which companies are
 * offered and which form the stored section takes. Companies and states are loaded through the
 * offline permit service, and a choice counts only while it is still on its list. The position
 * comes from the device. The sections rely on the check for missing entries having found nothing,
 * because they read the site and the state without testing them.
 */
import { Component, computed, inject, untracked } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { type Position, PositionService } from '../../core/device/position.service';
import { SETTINGS } from '../../core/settings';
import { isTooLong } from '../../core/phone-number';
import { action } from '../../core/ui/action';
import { issueAt } from '../../core/ui/form-issue';
import { loadable } from '../../core/ui/loadable';
import { InputTrimDirective } from '../../core/ui/trim.directive';
import type { OfflineKind, OfflineSections } from '../../offline-store/offline-permit';
import { OfflinePermitService } from '../../offline-store/offline-permit.service';
import { CONTRACT_TYPES } from '../../orders/contract-types';
import { ORDER_NUMBER } from '../../orders/project-number';
import { photoOf } from '../../photos/photo';
import { PhotoSlotComponent } from '../../photos/photo-slot.component';
import { CoordinateComponent } from '../../places/coordinate.component';
import { OfflineStepComponent } from '../offline-step.component';
import { stepDraft } from '../step-draft';
import { WizardService } from '../wizard.service';

type FieldKey = 'company' | 'order' | 'contract' | 'state' | 'location' | 'spaces' | 'supervisor' | 'phone';

interface Field {
  key: FieldKey;
  label: string;
  placeholder: string;
  /** Its name in the message that it is missing, if different from the label. */
  name?: string;
  type?: string;
}

const COMPANY: Field = {
  key: 'company',
  label: 'Working Company',
  placeholder: 'Select Company',
  name: 'Company',
};
const ORDER: Field = { key: 'order', label: ORDER_NUMBER, placeholder: ORDER_NUMBER };
const CONTRACT: Field = { key: 'contract', label: 'Contract Type', placeholder: 'Select Contract Type' };
const STATE: Field = { key: 'state', label: 'Working State', placeholder: 'Select State' };

/** The fields of each kind of permit, in order. */
const FIELDS: Record<OfflineKind, Field[]> = {
  cs: [
    COMPANY,
    ORDER,
    CONTRACT,
    {
      key: 'spaces',
      label: 'Number of Confined Space',
      placeholder: 'Confined Space Number',
      name: 'Confined Space Number',
    },
    STATE,
    { key: 'supervisor', label: 'Supervisor', placeholder: 'Supervisor Name' },
    {
      key: 'phone',
      label: 'Supervisor Mobile Number',
      placeholder: 'Supervisor Number',
      name: 'Supervisor Number',
      type: 'tel',
    },
  ],
  hr: [
    COMPANY,
    STATE,
    CONTRACT,
    ORDER,
    { key: 'location', label: 'Work Location', placeholder: 'Work Location' },
  ],
};

/**
 * The texts are optional because a new draft contains nothing but zero hours, which stands for a
 * duration that hasn't been chosen.
 */
type Details = Partial<Record<FieldKey, string>> & {
  site?: Position;
  letter?: string | null;
  hours: number;
};

/** The company, the order, the state and the position of the work. High-risk work also has a duration. */
@Component({
  selector: 'app-offline-details',
  imports: [CoordinateComponent, InputTrimDirective, IonIcon, OfflineStepComponent, PhotoSlotComponent],
  templateUrl: './offline-details.page.html',
})
export class OfflineDetailsPage {
  private readonly offline = inject(OfflinePermitService);
  private readonly positions = inject(PositionService);
  protected readonly wizard = inject(WizardService);
  /**
   * The tenant of the active permit comes first; the one from the settings is used while no permit
   * has a tenant. It is read once, when the page is created, and doesn't follow later changes.
   */
  private readonly tenant =
    untracked(this.offline.activePermit)?.tenant_id ?? inject(SETTINGS).offlineTenantId;

  /** The position can't be changed once the step was completed. */
  protected readonly isCorrected = !!untracked(this.offline.activePermit)?.permit_forms
    .permit_form_project_details;
  protected readonly isHighRisk = untracked(this.wizard.kind) === 'hr';
  /**
   * Read once without tracking, so a page keeps the fields of the kind it was created for.
   */
  protected readonly fields = FIELDS[untracked(this.wizard.kind)];
  protected readonly HOURS = Array.from({ length: 12 }, (_, index) => index + 1);
  protected readonly photoOf = photoOf;

  /** Confined-space permits offer the contractors of all tenants. */
  private readonly companies = loadable(
    () => true,
    () => this.offline.getContractors(this.isHighRisk ? this.tenant : undefined),
  );
  private readonly states = loadable(
    () => true,
    () => this.offline.getAdminstrativeDivisions(this.tenant),
  );
  /** The choices of the fields that have a list. All others are text fields. */
  protected readonly offered = computed<{ [Key in FieldKey]?: { _id: string; name: string }[] }>(() => ({
    company: this.companies.value() ?? [],
    contract: CONTRACT_TYPES.map(({ code, name }) => ({ _id: code, name })),
    state: this.states.value() ?? [],
  }));

  protected readonly details = stepDraft<Details>(
    (permit) => {
      const project = permit.permit_forms.permit_form_project_details;
      if (!project) return { hours: 0 };
      const { lat, long } = project.project_coordinates;
      // The permit's values are turned into what the form edits, and the sections turn them back.
      // A stored duration of 28800 seconds becomes 8 hours, and none at all becomes 0. The
      // contract has to be one of the codes in CONTRACT_TYPES, or the field would count as
      // missing.
      return {
        company: permit.contractor_id,
        order: project.project_title,
        contract: permit.permit_is_TP ? 'TP' : 'Non TP',
        state: project.administrative_division_id,
        location: project.project_location,
        spaces: project.confined_space_number,
        supervisor: project.kq_supervisor,
        phone: project.kq_contact_number,
        site: { latitude: lat, longitude: long },
        letter: project.additional_documents_image_url?.[0]?.document_image_url,
        hours: (project.estimated_working_duration_seconds ?? 0) / 3600,
      };
    },
    // On another day, a new permit may be continued elsewhere.
    (details) => (this.isCorrected ? details : { ...details, site: undefined }),
  );
  protected readonly patch = this.details.patch;

  /**
   * For a field with a list, the chosen id has to be on it. An empty list gives false rather than
   * undefined, so the fallback to the plain text check isn't used, and a company is reported as
   * required until the companies are loaded. Only fields without a list reach that fallback. The
   * first field in the order of the page is reported.
   */
  protected readonly missing = computed(() => {
    const details = this.details();
    // The lists may have changed since something was chosen from them.
    const isEntered = ({ key }: Field) =>
      this.offered()[key]?.some(({ _id }) => _id === details[key]) ?? !!details[key];
    const field = this.fields.find((field) => !isEntered(field));
    if (field) return issueAt(field.label, `${field.name ?? field.label} is required`);
    if (isTooLong(details.phone)) return issueAt('Supervisor Mobile Number', 'Supervisor Number is too long');
    // This comes before the check of the site: during the first attempt there is no site yet, and
    // the user would be asked to locate it although that is under way. The action is declared
    // further down, which works because a computed signal runs only when it is read.
    if (this.locate.busy()) return { text: 'The site is being located' };
    if (!details.site) return issueAt('Locate', "The site's location is missing");
    return this.isHighRisk && !details.hours
      ? issueAt('Working Duration', 'Duration is required')
      : undefined;
  });

  /**
   * With a computed key, TypeScript infers only a string index, hence the cast.
   */
  protected changeText(key: FieldKey, text: string): void {
    this.patch({ [key]: text } as Partial<Details>);
  }

  /**
   * The draft is patched only after a position has arrived. If locating fails, the former site
   * stays.
   */
  protected readonly locate = action(async () => this.patch({ site: await this.positions.locate() }), {
    overlay: false,
  });

  protected readonly sections = (): OfflineSections => {
    const { company, order, contract, state, site, letter, hours, ...texts } = this.details();
    const place = {
      project_title: order!,
      project_coordinates: { lat: site!.latitude, long: site!.longitude },
      administrative_division_type: 'STATE',
      administrative_division_id: state!,
    } as const;
    // These are stored beside the project details, not in them, which is also where the draft
    // reads the company and the contract from. Any contract other than TP is stored as false.
    const own = { contractor_id: company, permit_is_TP: contract === 'TP', tenant_id: this.tenant };
    // A choice of 8 hours is stored as 8 * 3600 = 28800 seconds. Without a letter the list still
    // gets one empty object, from which the draft later reads an undefined letter.
    if (this.isHighRisk) {
      return {
        permit_form_project_details: {
          ...place,
          project_location: texts.location!,
          project_number: '',
          additional_documents_image_url: [letter ? { document_image_url: letter } : {}],
          additional_input_text: [{}],
          estimated_working_duration_seconds: hours * 3600,
        },
        ...own,
      };
    }
    // This kind has no field for the location, so the name of the chosen state is stored instead.
    // The lookup needs the state to be on the loaded list, which the check for missing entries has
    // established.
    return {
      permit_form_project_details: {
        ...place,
        project_number: texts.spaces!,
        confined_space_number: texts.spaces!,
        kq_supervisor: texts.supervisor!,
        kq_contact_number: texts.phone!,
        project_location: this.offered().state!.find(({ _id }) => _id === state)!.name,
      },
      ...own,
    };
  };
}
