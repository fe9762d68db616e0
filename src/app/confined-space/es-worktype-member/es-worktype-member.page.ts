import { Component, computed, inject } from '@angular/core';
import { Router } from '@angular/router';
import { action } from '../../core/ui/action';
import { DateTextPipe } from '../../core/ui/date-text.pipe';
import { FormEndComponent } from '../../core/ui/form-end.component';
import { OpenPermitService } from '../../permits/open-permit';
import { PermitFormComponent } from '../../permits/permit-form.component';
import { PhotoSlotComponent } from '../../photos/photo-slot.component';
import { ConfinedSpacePermitsService } from '../confined-space-permits.service';
import { isCorrection } from '../correction';
import { type HotWorkEntries, hotWorkEntries, hotWorkSegment } from '../hot-work-entries';
import { SUPERVISORS_LANDING } from '../own-landing';
import { PhotosService } from '../../photos/photos.service';

/** The evidence that goes with the declared hot work. With it a draft becomes a request, or a permit is changed. */
@Component({
  selector: 'app-es-worktype-member',
  imports: [DateTextPipe, FormEndComponent, PermitFormComponent, PhotoSlotComponent],
  templateUrl: './es-worktype-member.page.html',
})
export class EsWorktypeMemberPage {
  private readonly permit = inject(OpenPermitService).record;
  private readonly permits = inject(ConfinedSpacePermitsService);
  private readonly router = inject(Router);
  private readonly isCorrection = isCorrection();
  protected readonly photos = inject(PhotosService);

  protected readonly entered = hotWorkEntries();
  protected readonly isHotWork = this.entered().declared.face_respirator_selected;
  protected readonly missing = computed(() => {
    const { team, fireExtinguisher, faceRespirator, agreedAt } = this.entered();
    if (this.isHotWork && !(fireExtinguisher && faceRespirator)) return 'The hot work needs both photos';
    if (this.isHotWork && !agreedAt) return 'Confirm the hot work: Allow to proceed';
    return team ? '' : 'Photo needed: Team Photo';
  });

  protected enter(changed: Partial<HotWorkEntries>): void {
    this.entered.update((entered) => ({ ...entered, ...changed }));
  }

  protected agree(): void {
    this.enter({ agreedAt: Date.now() });
  }

  protected readonly submit = action(async () => {
    const segment = hotWorkSegment(this.entered());
    if (this.isCorrection) await this.permits.updateWorkType(this.permit._id, segment);
    else await this.permits.updateWorkTypeAndCreatePermit(this.permit._id, segment);
    this.entered.sent();
    await this.router.navigateByUrl(SUPERVISORS_LANDING, { replaceUrl: true });
  });
}
