import { inject } from '@angular/core';
import { type HotWork, hotWorkOf, isHotWork } from '../confined-work/hot-work';
import { type EsSegment, partsOf } from '../confined-work/confined-space-work';
import { type FormDraft, formDraft } from '../core/ui/form-draft';
import { OpenPermitService } from '../permits/open-permit';
import { type UploadResult, photoOf } from '../photos/photo';

/** The form of two steps: the declared hot work, then its evidence. */
interface HotWorkForm {
  /** Undefined until the user has answered the first step. That doesn't mean "no hot work". */
  declared?: HotWork;
  /** The declaration was copied from an earlier permit. */
  isCopied?: boolean;
  fireExtinguisher?: UploadResult;
  faceRespirator?: UploadResult;
  team?: UploadResult;
  /** When the Entry Supervisor confirmed it. */
  agreedAt?: number | null;
}

/** The draft of the open permit's hot work, which both steps share. */
export function hotWorkDraft(): FormDraft<HotWorkForm> {
  const open = inject(OpenPermitService);
  return formDraft({
    form: 'hot-work',
    recordId: open.record._id,
    fromRecord: () => enteredAs(partsOf(open.record).form_segment_es),
    // Without hot work its evidence isn't sent, so it doesn't count as a difference from the record.
    compareBy: (form) => enteredAs(hotWorkSegment(form)),
    expire: (form) => ({ ...form, agreedAt: undefined }),
  });
}

export function enteredAs(segment: EsSegment = {}): HotWorkForm {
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

/** The form as it is sent. Without hot work, its photos and its confirmation are left out. */
export function hotWorkSegment(form: HotWorkForm): EsSegment {
  const { declared, team } = form;
  const {
    fireExtinguisher,
    faceRespirator,
    agreedAt = null,
  } = declared?.face_respirator_selected ? form : {};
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
