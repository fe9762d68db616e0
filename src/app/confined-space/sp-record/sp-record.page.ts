import { Component, computed, inject } from '@angular/core';
import { Router } from '@angular/router';
import { IonIcon } from '@ionic/angular/ion-icon';
import { type SpSegment, type StandByEvidence, partsOf } from '../../confined-work/confined-space-work';
import { SsklComponent } from '../../confined-work/sskl.component';
import {
  STAND_BY_PHOTOS,
  type StandByPhotos,
  TOOLS,
  TRAFFIC_CONTROL,
  photoMembers,
  photosIn,
  withCone,
} from '../../confined-work/stand-by-photos';
import {
  RajahService,
  type TrafficControlSign,
  unknownSign,
} from '../../confined-work/traffic-signs.service';
import { UserError } from '../../core/api/failure';
import { mergeValue } from '../../core/merging';
import { action } from '../../core/ui/action';
import { DialogsService } from '../../core/ui/dialogs.service';
import { formDraft } from '../../core/ui/form-draft';
import { FormEndComponent } from '../../core/ui/form-end.component';
import { issueAt } from '../../core/ui/form-issue';
import { loadable } from '../../core/ui/loadable';
import { RetryComponent } from '../../core/ui/retry.component';
import { OpenPermitService } from '../../permits/open-permit';
import { PermitFormComponent } from '../../permits/permit-form.component';
import { type PermitRecord, meaningOf } from '../../permits/permit-record';
import { EvidenceComponent } from '../../photos/evidence.component';
import { type UploadResult, photoNeeded } from '../../photos/photo';
import { comparableSections } from '../../records/section';
import { PhotoSlotComponent } from '../../photos/photo-slot.component';
import { ConfinedSpacePermitsService } from '../confined-space-permits.service';
import { CopySwitchComponent } from '../copy-switch.component';
import { sentParts } from '../correction';
import { RecordedMeanwhileComponent } from '../recorded-meanwhile.component';
import { RECORDED_PARTS } from '../recorded-parts';
import { PhotosService } from '../../photos/photos.service';

interface StandByForm {
  photos: StandByPhotos;
  /** When the stand-by person certified the tools. */
  certifiedAt?: number;
  /** The sign's id, or its name if the permit was captured offline. */
  sign?: string;
  /** The user is asked to confirm the traffic-control layout, once its last photo is taken. */
  asksForTraffic?: boolean;
  isTrafficConfirmed: boolean;
  rescueIsReady?: boolean;
  /** The URLs of the photos that were copied from an earlier permit. */
  copied?: string[];
}

/** The form as it is sent. */
function standByRecord({ photos, certifiedAt, sign }: StandByForm): SpSegment {
  return { SSKL_approve_date: certifiedAt, input_rajah: sign, ...photoMembers(photos) };
}

/** The stand-by person's part of a permit, either new or as a correction. */
@Component({
  selector: 'app-sp-record',
  imports: [
    CopySwitchComponent,
    EvidenceComponent,
    FormEndComponent,
    IonIcon,
    PermitFormComponent,
    PhotoSlotComponent,
    RecordedMeanwhileComponent,
    RetryComponent,
    SsklComponent,
  ],
  templateUrl: './sp-record.page.html',
})
export class SpRecordPage {
  private readonly dialogs = inject(DialogsService);
  private readonly permits = inject(ConfinedSpacePermitsService);
  private readonly rajahs = inject(RajahService);
  private readonly router = inject(Router);
  private readonly open = inject(OpenPermitService);
  private readonly sent = sentParts();
  protected readonly photos = inject(PhotosService);

  protected readonly tools = TOOLS;
  protected readonly trafficControl = TRAFFIC_CONTROL;
  protected readonly withCone = withCone;

  protected readonly entered = formDraft<StandByForm>({
    form: 'stand-by',
    recordId: this.open.record._id,
    fromRecord: () => {
      const { form_segment_sp: sent } = this.sent();
      return {
        photos: photosIn(sent, STAND_BY_PHOTOS),
        certifiedAt: sent?.SSKL_approve_date,
        sign: sent?.input_rajah,
        isTrafficConfirmed: !!sent?.traffic_control_back_image_url?.length,
      };
    },
    merge: mergeValue,
    compareBy: ({ photos, certifiedAt, sign }) => ({ photos, certifiedAt, sign }),
    dependsOn: () => this.workAndSite(),
    expire: ({ photos, sign, copied, asksForTraffic }) => ({
      photos,
      sign,
      copied,
      isTrafficConfirmed: false,
      asksForTraffic: asksForTraffic || !!photos.traffic_control_back?.length,
      rescueIsReady: false,
    }),
  });
  protected readonly enter = this.entered.patch;
  /**
   * Whether the permit's status allows changes to this part. If not, nothing is reported as missing, so that the user can tap
   * "Submit": that reloads the permit.
   */
  private readonly isOpen = computed(() => {
    const { mayBeCorrected, isAtWork } = meaningOf(this.open.record.permit_status);
    return mayBeCorrected || isAtWork;
  });
  /** The first thing that is missing before the form can be sent. */
  protected readonly missing = computed(() => {
    if (!this.isOpen()) return undefined;
    const { photos, certifiedAt, sign, isTrafficConfirmed, rescueIsReady } = this.entered();
    const family = STAND_BY_PHOTOS.find(({ key }) => !photos[key]?.length);
    if (!certifiedAt) return issueAt('SSKL Confirmation');
    if (family) return photoNeeded(family.label);
    if (!sign) return issueAt('Rajah AKS');
    if (!isTrafficConfirmed) return issueAt('traffic-layout', 'Confirm the traffic control layout');
    return rescueIsReady ? undefined : issueAt('Kemudahan menyelamat', 'Confirm rescue and communication');
  });

  protected readonly signs = loadable(
    () => true,
    () => this.rajahs.getRajah(),
  );
  protected readonly sign = computed<Partial<TrafficControlSign> | undefined>(() => {
    const [chosen, signs] = [this.entered().sign, this.signs.value()];
    return chosen && signs ? (signs.find(({ _id }) => _id === chosen) ?? unknownSign(chosen)) : undefined;
  });

  /** The permit's status, its work and its site. Changes by the gas tester and the entrants don't affect this part. */
  private workAndSite(): unknown {
    const { record } = this.open;
    return [record.permit_status, comparableSections(RECORDED_PARTS['ES'](record, { userId: '' }))];
  }

  protected keep(family: StandByEvidence, photos: UploadResult[]): void {
    this.enter({ photos: { ...this.entered().photos, [family]: photos } });
  }

  protected async selectRajah(): Promise<void> {
    const signs = this.signs.value()!.toSorted((a, b) => (a.name ?? '').localeCompare(b.name ?? ''));
    const sign = await this.dialogs.choose('Select Items', signs, ({ name, remark, image_url }) => ({
      title: name,
      note: remark,
      photo: image_url,
    }));
    if (sign) this.enter({ sign: sign._id });
  }

  /**
   * Copies only photos that the form doesn't have yet: the stand-by person's own are newer. `clear` removes only copied ones.
   * Confirmations aren't copied: they have to be given for this permit.
   */
  protected readonly copy = (earlier: PermitRecord) => {
    const record = partsOf(earlier).form_segment_sp;
    if (!record) return false;
    const { photos } = this.entered();
    const missing = photosIn(
      record,
      TOOLS.filter(({ key }) => !photos[key]?.length),
    );
    const copied = Object.values(missing).flatMap((family) => family.map(({ url }) => url));
    this.enter({ photos: { ...photos, ...missing }, copied });
    return true;
  };

  protected readonly clear = () => {
    this.entered.update(({ copied = [], photos, ...entered }) => ({
      ...entered,
      photos: Object.fromEntries(
        Object.entries(photos).map(([family, held]) => [
          family,
          held.filter(({ url }) => !copied.includes(url)),
        ]),
      ),
    }));
  };

  protected readonly submit = action(async () => {
    const { entered } = this;
    await this.open.submit({
      draft: entered,
      send: async () => {
        if (!this.isOpen())
          throw new UserError('This permit can no longer be changed: its status has changed.');
        await this.permits.updateSptWorkType(this.open.record._id, standByRecord(entered()));
      },
    });
    entered.discard();
    await this.router.navigateByUrl('/tabs/sp-landing', { replaceUrl: true });
  });
}
