import { DatePipe } from '@angular/common';
import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { Router } from '@angular/router';
import { action } from '../../core/ui/action';
import { ScreenComponent } from '../../core/ui/screen.component';
import { ProfileComponent } from '../../people/profile.component';
import { PermitContextService } from '../../permits/permit-context.service';
import { type EsSegment, partsOf } from '../../permits/permit-record';
import { PermitsService } from '../../permits/permits.service';
import { type UploadResult, photoOf } from '../../photos/photo';
import { PhotoSlotComponent } from '../../photos/photo-slot.component';
import { PhotosService } from '../../photos/photos.service';
import { SUPERVISORS_LANDING } from '../own-landing';

/** The evidence that goes with the declared hot work. With it a draft becomes a request, or a permit is changed. */
@Component({
  selector: 'app-es-worktype-member',
  imports: [DatePipe, PhotoSlotComponent, ProfileComponent, ScreenComponent],
  templateUrl: './es-worktype-member.page.html',
})
export class EsWorktypeMemberPage {
  private readonly context = inject(PermitContextService);
  private readonly permits = inject(PermitsService);
  private readonly router = inject(Router);
  protected readonly photos = inject(PhotosService);
  /** Set when a permit is edited that was requested before. */
  readonly isUpdate = input<string>();
  /** Photos of the precautions from another permit, as JSON. */
  readonly copyData = input('{}');

  private readonly permit = this.context.selectedActivePermit()!;
  private readonly declared = this.context.esPermitData();
  protected readonly isHotWork = !!this.declared.face_respirator_selected;

  private readonly earlier = computed<EsSegment>(() =>
    this.isUpdate() ? (partsOf(this.permit).form_segment_es ?? {}) : JSON.parse(this.copyData()),
  );
  /** Hot work that was withdrawn leaves no evidence behind; work that is declared now has to be confirmed now. */
  private readonly earlierHotWork = computed(() => (this.isHotWork ? this.earlier() : {}));

  protected readonly fireExtinguisher = linkedSignal(() => {
    const { fire_extinguisher_image_url, fire_extinguisher_image_recognition } = this.earlierHotWork();
    return photoOf(fire_extinguisher_image_url, fire_extinguisher_image_recognition);
  });
  protected readonly faceRespirator = linkedSignal(() =>
    photoOf(this.earlierHotWork().face_respirator_image_url),
  );
  protected readonly agreedAt = linkedSignal(() => {
    const { face_respirator_selected, agreed_hot_work_at = null } = this.earlierHotWork();
    return face_respirator_selected ? agreed_hot_work_at : null;
  });
  protected readonly team = linkedSignal(() => photoOf(this.earlier().team_image_url));

  protected readonly isComplete = computed(
    () =>
      !!this.team() &&
      (!this.isHotWork || (!!this.fireExtinguisher() && !!this.faceRespirator() && !!this.agreedAt())),
  );

  /** They are deleted once no record can name them. */
  protected readonly replaced: UploadResult[] = [];

  protected agree(): void {
    this.agreedAt.set(Date.now());
  }

  protected readonly submit = action(
    async () => {
      const segment: EsSegment = {
        ...this.declared,
        team_image_url: this.team()!.url,
        face_respirator_image_url: this.faceRespirator()?.url ?? '',
        fire_extinguisher_image_url: this.fireExtinguisher()?.url ?? '',
        fire_extinguisher_image_recognition: this.fireExtinguisher()?.objDetection ?? null,
        is_agree_hot_work: this.agreedAt() ? true : null,
        agreed_hot_work_at: this.agreedAt(),
      };
      if (this.isUpdate()) await this.permits.updateWorkType(this.permit._id, segment);
      else await this.permits.updateWorkTypeAndCreatePermit(this.permit._id, segment);
      this.replaced.forEach((photo) => this.photos.drop(photo));
      await this.router.navigate([SUPERVISORS_LANDING], { replaceUrl: true });
    },
    { words: 'permit' },
  );
}
