import { Component, computed, inject, untracked } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { type Position, PositionService } from '../../core/device/position.service';
import { SETTINGS } from '../../core/settings';
import { action } from '../../core/ui/action';
import { load } from '../../core/ui/load';
import { InputTrimDirective } from '../../core/ui/trim.directive';
import type { OfflineSections } from '../../offline-store/offline-permit';
import { OfflinePermitService } from '../../offline-store/offline-permit.service';
import { CONTRACT_TYPES } from '../../orders/contract-types';
import { ORDER_NUMBER } from '../../orders/project-number';
import { photoOf } from '../../photos/photo';
import { PhotoSlotComponent } from '../../photos/photo-slot.component';
import { CoordinateComponent } from '../../places/coordinate.component';
import { OfflineStepComponent } from '../offline-step.component';
import { stepEntries } from '../step-entries';
import { WalkService } from '../walk.service';

interface TextField {
  key: string;
  label: string;
  placeholder: string;
  type?: string;
  most?: number;
}

/** What each kind asks in words. */
const TEXTS: Record<'cs' | 'hr', TextField[]> = {
  cs: [
    { key: 'spaces', label: 'Number of Confined Space', placeholder: 'Confined Space Number' },
    { key: 'supervisor', label: 'Supervisor', placeholder: 'Supervisor Name' },
    {
      key: 'phone',
      label: 'Supervisor Mobile Number',
      placeholder: 'Supervisor Number',
      type: 'tel',
      most: 12,
    },
  ],
  hr: [{ key: 'location', label: 'Work Location', placeholder: 'Work Location' }],
};

const CONTRACTS = CONTRACT_TYPES.map(({ name }) => name);

interface Details {
  company: string;
  order: string;
  contract: string;
  state: string;
  /** By the fields' keys. */
  texts: Partial<Record<string, string>>;
  site?: Position;
  letter?: string | null;
  hours: number;
}

/** For whom and for which order work is done, in which state and where exactly. High-risk work has its duration, too. */
@Component({
  selector: 'app-offline-details',
  imports: [CoordinateComponent, InputTrimDirective, IonIcon, OfflineStepComponent, PhotoSlotComponent],
  templateUrl: './offline-details.page.html',
})
export class OfflineDetailsPage {
  private readonly offline = inject(OfflinePermitService);
  private readonly positions = inject(PositionService);
  protected readonly walk = inject(WalkService);
  private readonly tenant =
    untracked(this.offline.activePermit)?.tenant_id ?? inject(SETTINGS).offlineTenantId;

  protected readonly isHighRisk = untracked(this.walk.kind) === 'hr';
  protected readonly texts = TEXTS[untracked(this.walk.kind)];
  protected readonly CONTRACTS = CONTRACTS;
  protected readonly ORDER_NUMBER = ORDER_NUMBER;
  protected readonly HOURS = Array.from({ length: 12 }, (_, index) => index + 1);
  protected readonly photoOf = photoOf;

  /** Confined spaces are entered for any tenant's contractors. */
  protected readonly companies = load(
    () => true,
    () => this.offline.getContractors(this.isHighRisk ? this.tenant : undefined),
  );
  protected readonly states = load(
    () => true,
    () => this.offline.getAdminstrativeDivisions(this.tenant),
  );

  protected readonly details = stepEntries<Details>((permit) => {
    const project = permit.permit_forms.permit_form_project_details;
    if (!project) return { company: '', order: '', contract: '', state: '', texts: {}, hours: 0 };
    const { lat, long } = project.project_coordinates;
    return {
      company: permit.contractor_id ?? '',
      order: project.project_title,
      contract: CONTRACTS[permit.permit_is_TP ? 0 : 1],
      state: project.administrative_division_id,
      texts: {
        spaces: project.confined_space_number,
        supervisor: project.kq_supervisor,
        phone: project.kq_contact_number,
        location: project.project_location,
      },
      site: { latitude: lat, longitude: long },
      letter: project.additional_documents_image_url?.[0]?.document_image_url,
      hours: (project.estimated_working_duration_seconds ?? 0) / 3600,
    };
  });
  protected readonly enter = this.details.enter;

  /** The lists may have changed since these were chosen. */
  private readonly company = computed(() =>
    this.companies.value()?.find(({ _id }) => _id === this.details().company),
  );
  private readonly state = computed(() =>
    this.states.value()?.find(({ _id }) => _id === this.details().state),
  );
  protected readonly missing = computed(() => {
    const { order, contract, texts, site, hours } = this.details();
    const fields: [unknown, string][] = [
      [this.company(), 'Company is required'],
      [order, `${ORDER_NUMBER} is required`],
      [contract, 'Contract Type is required'],
      [this.state(), 'Working State is required'],
      ...this.texts.map(({ key, label }): [unknown, string] => [texts[key], `${label} is required`]),
      [site, 'The site is not located'],
      [hours || !this.isHighRisk, 'Duration is required'],
    ];
    return fields.find(([value]) => !value)?.[1] ?? '';
  });

  protected enterText(key: string, text: string): void {
    this.enter({ texts: { ...this.details().texts, [key]: text } });
  }

  /** A permit that is corrected keeps the place at which it was captured. */
  protected readonly locate = action(
    async () => {
      if (this.walk.isNew() || !this.details().site) this.enter({ site: await this.positions.locate() });
    },
    { overlay: false },
  );

  protected readonly sections = (): OfflineSections => {
    const { company, order, contract, state, texts, site, letter, hours } = this.details();
    const place = {
      project_coordinates: { lat: site!.latitude, long: site!.longitude },
      administrative_division_type: 'STATE',
      administrative_division_id: state,
    } as const;
    const own = { contractor_id: company, permit_is_TP: contract === CONTRACTS[0], tenant_id: this.tenant };
    if (this.isHighRisk) {
      return {
        permit_form_project_details: {
          project_title: order,
          project_location: texts['location']!,
          ...place,
          project_number: '',
          additional_documents_image_url: [letter ? { document_image_url: letter } : {}],
          additional_input_text: [{}],
          estimated_working_duration_seconds: hours * 3600,
        },
        ...own,
      };
    }
    return {
      permit_form_project_details: {
        project_title: order,
        project_number: texts['spaces']!,
        confined_space_number: texts['spaces']!,
        kq_supervisor: texts['supervisor']!,
        kq_contact_number: texts['phone']!,
        project_location: this.state()!.name,
        ...place,
      },
      ...own,
    };
  };
}
