/*
 * Keeps the photos, the time of the certification and the name of the sign in one draft. The
 * permit stores them as a flat segment with separate members for each photo, so the draft gathers
 * these into a record by key, and the sections spread them out again. The check for missing
 * entries follows a fixed order: certification, tools, sign, traffic control.
 */
import { Component, computed } from '@angular/core';
import type { StandByEvidence } from '../../confined-work/confined-space-work';
import { SsklComponent } from '../../confined-work/sskl.component';
import { STAND_BY_PHOTOS, TOOLS, TRAFFIC_CONTROL } from '../../confined-work/stand-by-photos';
import { issueAt } from '../../core/ui/form-issue';
import { InputTrimDirective } from '../../core/ui/trim.directive';
import type {
  OfflineConfinedSpaceWork,
  OfflineSections,
  PhotoPath,
} from '../../offline-store/offline-permit';
import { photoNeeded, photoOf } from '../../photos/photo';
import { PhotoSlotComponent } from '../../photos/photo-slot.component';
import { OfflineStepComponent } from '../offline-step.component';
import { stepDraft } from '../step-draft';

interface StandBy {
  photos: Partial<Record<StandByEvidence, PhotoPath>>;
  /** When the Stand-by Person certified the tools. */
  certifiedAt?: number;
  /** The name of the traffic-control sign. */
  sign: string;
  /** The layout has to be confirmed after the last photo of the traffic control. */
  asksForTraffic?: boolean;
}

/** The Stand-by Person's tools, and the traffic control. */
@Component({
  selector: 'app-offline-cs-sp-capture-record',
  imports: [InputTrimDirective, OfflineStepComponent, PhotoSlotComponent, SsklComponent],
  templateUrl: './offline-cs-sp-capture-record.page.html',
})
export class OfflineCsSpCaptureRecordPage {
  /**
   * Where a tool has an offline value of the same name, it overrides the general one.
   */
  protected readonly tools = TOOLS.map((family) => ({ ...family, ...family.offline }));
  protected readonly trafficControl = TRAFFIC_CONTROL;
  protected readonly photoOf = photoOf;

  /**
   * The second function leaves out the time of the certification, so a draft that went through it
   * has to be certified again, while the photos and the sign are kept.
   */
  protected readonly standBy = stepDraft<StandBy>(
    ({ permit_forms }) => {
      const segment = permit_forms.permit_form_work_type_confined_space?.form_segment_sp;
      // The key traffic_control_back, for example, is read from traffic_control_back_image_url.
      // Without a stored segment the photos are undefined and count as missing.
      const photos = STAND_BY_PHOTOS.map(({ key }) => [key, segment?.[`${key}_image_url`]]);
      return {
        photos: Object.fromEntries(photos),
        certifiedAt: segment?.SSKL_approve_date,
        sign: segment?.input_rajah ?? '',
      };
    },
    ({ photos, sign }) => ({ photos, sign, asksForTraffic: !!photos.traffic_control_back }),
  );
  protected readonly patch = this.standBy.patch;
  protected readonly missing = computed(() => {
    const { certifiedAt, photos, sign } = this.standBy();
    if (!certifiedAt) return issueAt('SSKL Confirmation');
    // Gives the label of the first family without a photo, or undefined if there is none.
    const needed = (families: typeof this.tools) => families.find(({ key }) => !photos[key])?.label;
    const tool = needed(this.tools);
    if (tool) return photoNeeded(tool);
    if (!sign) return issueAt('Input Rajah AKS', 'Rajah AKS is missing');
    const traffic = needed(TRAFFIC_CONTROL);
    return traffic ? photoNeeded(traffic) : undefined;
  });

  /**
   * The other photos are copied over. Without a photo the key is set to undefined, so it counts as
   * missing again.
   */
  protected keep(evidence: StandByEvidence, photo?: string): void {
    this.patch({ photos: { ...this.standBy().photos, [evidence]: photo } });
  }

  protected readonly sections = (): OfflineSections => {
    const { certifiedAt, photos, sign } = this.standBy();
    // Each photo yields two members, its path and an empty recognition list.
    const evidence = STAND_BY_PHOTOS.flatMap(({ key }) => [
      [`${key}_image_url`, photos[key]],
      [`${key}_image_recognition`, []],
    ]);
    return {
      form_segment_sp: {
        SSKL_approve_date: certifiedAt,
        input_rajah: sign,
        ...Object.fromEntries(evidence),
      } as OfflineConfinedSpaceWork['form_segment_sp'],
    };
  };
}
