import { Component, computed, inject } from '@angular/core';
import { Router } from '@angular/router';
import { action } from '../../core/ui/action';
import { DateTextPipe } from '../../core/ui/date-text.pipe';
import { FormEndComponent } from '../../core/ui/form-end.component';
import { issueAt } from '../../core/ui/form-issue';
import { isConsistent } from '../../confined-work/hot-work';
import { OpenPermitService } from '../../permits/open-permit';
import { PermitFormComponent } from '../../permits/permit-form.component';
import { mayBeDraft, meaningOf } from '../../permits/permit-record';
import { PermitsService } from '../../permits/permits.service';
import { photoNeeded } from '../../photos/photo';
import { PhotoSlotComponent } from '../../photos/photo-slot.component';
import { ConfinedSpacePermitsService } from '../confined-space-permits.service';
import { requirePreviousStep } from '../previous-step';
import { hotWorkDraft, hotWorkSegment } from '../hot-work-draft';
import { SUPERVISORS_LANDING } from '../supervisors-landing';
import { PhotosService } from '../../photos/photos.service';

/** The evidence for the declared hot work. Submitting it turns a draft into a request, or corrects a permit. */
@Component({
  selector: 'app-es-worktype-member',
  imports: [DateTextPipe, FormEndComponent, PermitFormComponent, PhotoSlotComponent],
  templateUrl: './es-worktype-member.page.html',
})
export class EsWorktypeMemberPage {
  private readonly confinedSpace = inject(ConfinedSpacePermitsService);
  private readonly open = inject(OpenPermitService);
  private readonly permits = inject(PermitsService);
  private readonly router = inject(Router);
  protected readonly photos = inject(PhotosService);

  protected readonly entered = hotWorkDraft();
  protected readonly enter = this.entered.patch;
  private readonly isDeclared = computed(() => {
    const { declared } = this.entered();
    return !!declared && isConsistent(declared);
  });
  protected readonly isHotWork = computed(() => !!this.entered().declared?.face_respirator_selected);
  protected readonly missing = computed(() => {
    const { team, fireExtinguisher, faceRespirator, agreedAt } = this.entered();
    if (!this.isDeclared()) return { text: 'Declare the hot work first' };
    if (this.isHotWork() && !fireExtinguisher) return photoNeeded('Fire Extinguisher');
    if (this.isHotWork() && !faceRespirator) return photoNeeded('Half Face Respirator');
    if (this.isHotWork() && !agreedAt) return issueAt('Allow to proceed', 'Confirm the hot work');
    return team ? undefined : photoNeeded('Team Photo');
  });

  constructor() {
    requirePreviousStep('es-worktype', this.isDeclared);
  }

  protected agree(): void {
    this.enter({ agreedAt: Date.now() });
  }

  protected readonly submit = action(async () => {
    await this.open.submit({
      draft: this.entered,
      send: () => this.save(),
      isDone: ({ record }) => !this.isDraft && !meaningOf(record.permit_status).isOver,
    });
    this.entered.discard();
    await this.router.navigateByUrl(SUPERVISORS_LANDING, { replaceUrl: true });
  });

  private get isDraft(): boolean {
    return mayBeDraft(this.open.record.permit_status);
  }

  /** Reloads the permit before it is submitted: an earlier attempt, whose response was lost, may have submitted it already. */
  private async save(): Promise<void> {
    const { _id } = this.open.record;
    await this.confinedSpace.updateWorkType(_id, hotWorkSegment(this.entered()));
    if (!this.isDraft) return;
    await this.open.refresh();
    if (this.isDraft) await this.permits.createPermit(_id);
  }
}
