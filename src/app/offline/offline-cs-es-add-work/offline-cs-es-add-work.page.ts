import { Component, computed } from '@angular/core';
import { HOT_WORK, isHotWork } from '../../confined-work/hot-work';
import { issueAt } from '../../core/ui/form-issue';
import type { OfflineConfinedSpaceWork, OfflineSections } from '../../offline-store/offline-permit';
import { photoNeeded, photoOf } from '../../photos/photo';
import { PhotoSlotComponent } from '../../photos/photo-slot.component';
import { OfflineStepComponent } from '../offline-step.component';
import { stepDraft } from '../step-draft';

type Segment = NonNullable<OfflineConfinedSpaceWork['form_segment_es']>;

interface Work {
  segment: Segment;
  /**
   * The Entry Supervisor has confirmed the hot work. The permit has no field for it: hot work is only stored once it is
   * confirmed.
   */
  isAgreed: boolean;
}

/** The photos that hot work in a confined space requires. */
const PRECAUTIONS = [
  { key: 'fire_extinguisher_image_url', name: 'Portable Fire Extinguisher' },
  { key: 'face_respirator_image_url', name: 'Half Face Respirator With Cartridge' },
] as const;

/** The hot work, if any, with its precautions, and a photo of the team on site. */
@Component({
  selector: 'app-offline-cs-es-add-work',
  imports: [OfflineStepComponent, PhotoSlotComponent],
  templateUrl: './offline-cs-es-add-work.page.html',
})
export class OfflineCsEsAddWorkPage {
  protected readonly KINDS = HOT_WORK;
  protected readonly PRECAUTIONS = PRECAUTIONS;
  protected readonly photoOf = photoOf;

  protected readonly work = stepDraft<Work>(
    ({ permit_forms }) => {
      const segment = permit_forms.permit_form_work_type_confined_space?.form_segment_es ?? {};
      return { segment, isAgreed: isHotWork(segment) };
    },
    ({ segment }) => ({ segment, isAgreed: false }),
  );
  protected readonly segment = computed(() => this.work().segment);
  protected readonly isHotWork = computed(() => isHotWork(this.segment()));
  protected readonly missing = computed(() => {
    const precaution = PRECAUTIONS.find(({ key }) => !this.segment()[key]);
    if (this.isHotWork() && precaution) return photoNeeded(precaution.name);
    if (this.isHotWork() && !this.work().isAgreed) return issueAt('Agree', 'Confirm the hot work');
    return this.segment().team_image_url ? undefined : photoNeeded('Team Photo');
  });

  /**
   * Changes one member. Without hot work, the photos of the precautions are removed; other hot work has to be confirmed again.
   */
  protected change<Key extends keyof Segment>(key: Key, value: Segment[Key]): void {
    this.work.update(({ segment, isAgreed }) => {
      const changed = { ...segment, [key]: value };
      const isHotWorkChanged = HOT_WORK.some((kind) => kind.key === key);
      if (isHotWork(changed)) return { segment: changed, isAgreed: isAgreed && !isHotWorkChanged };
      const noPhotos = PRECAUTIONS.map(({ key }) => [key, null]);
      return { segment: { ...changed, ...Object.fromEntries(noPhotos) }, isAgreed: false };
    });
  }

  protected agree(): void {
    this.work.patch({ isAgreed: true });
  }

  protected readonly sections = (): OfflineSections => ({
    form_segment_es: {
      fire_extinguisher_image_url: null,
      face_respirator_image_url: null,
      ...this.segment(),
      fire_extinguisher_selected: this.isHotWork(),
      face_respirator_selected: this.isHotWork(),
    },
  });
}
