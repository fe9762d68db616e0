import { inject } from '@angular/core';
import { type HotWork, hotWorkOf, isHotWork } from '../confined-work/hot-work';
import { type EsSegment, partsOf } from '../confined-work/confined-space-work';
import { type FormDraft, formDraft } from '../core/ui/form-draft';
import { OpenPermitService } from '../permits/open-permit';
import { type UploadResult, photoOf } from '../photos/photo';

/** Hot work as it is entered over two steps: what is declared, then its evidence. */
interface HotWorkEntries {
  /** Missing until the first of them is answered: that is no "no". */
  declared?: HotWork;
  /** It was taken over from an earlier permit. */
  isCopied?: boolean;
  fireExtinguisher?: UploadResult;
  faceRespirator?: UploadResult;
  team?: UploadResult;
  /** When the Entry Supervisor confirmed it. */
  agreedAt?: number | null;
}

/** The hot work of the permit on screen, with what is stored of it. */
export function hotWorkEntries(): FormDraft<HotWorkEntries> {
  const open = inject(OpenPermitService);
  return formDraft({
    form: 'hot-work',
    recordId: open.record._id,
    fromRecord: () => enteredAs(partsOf(open.record).form_segment_es),
    // Of hot work that was withdrawn, the record will hold no evidence.
    compareBy: (entered) => enteredAs(hotWorkSegment(entered)),
    expire: (entered) => ({ ...entered, agreedAt: undefined }),
  });
}

export function enteredAs(segment: EsSegment = {}): HotWorkEntries {
  const isAnswered = isHotWork(segment) || typeof segment.face_respirator_selected === 'boolean';
  return {
    declared: isAnswered ? hotWorkOf(segment) : undefined,
    fireExtinguisher: photoOf(
      segment.fire_extinguisher_image_url,
      segment.fire_extinguisher_image_recognition,
    ),
    faceRespirator: photoOf(segment.face_respirator_image_url),
    team: photoOf(segment.team_image_url),
    agreedAt: segment.agreed_hot_work_at,
  };
}

/** As it is sent: hot work that was withdrawn leaves no evidence behind. */
export function hotWorkSegment(entered: HotWorkEntries): EsSegment {
  const { declared, team } = entered;
  const {
    fireExtinguisher,
    faceRespirator,
    agreedAt = null,
  } = declared?.face_respirator_selected ? entered : {};
  return {
    ...declared,
    team_image_url: team?.url,
    face_respirator_image_url: faceRespirator?.url ?? '',
    fire_extinguisher_image_url: fireExtinguisher?.url ?? '',
    fire_extinguisher_image_recognition: fireExtinguisher?.objDetection ?? null,
    is_agree_hot_work: agreedAt ? true : null,
    agreed_hot_work_at: agreedAt,
  };
}
