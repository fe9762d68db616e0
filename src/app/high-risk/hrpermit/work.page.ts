import { Component, inject } from '@angular/core';
import { categoriesToSave } from '../../high-risk-work/stored-work';
import { OpenPermitService } from '../../permits/open-permit';
import { PhotosService } from '../../photos/photos.service';
import { HighRiskPermitsService } from '../high-risk-permits.service';
import { WorkStepComponent, workEntries, workToSave } from './work-step.component';

/** Which work the permit is for. */
@Component({
  selector: 'app-hrpermit-work',
  imports: [WorkStepComponent],
  template: `<app-work-step page="work" [(form)]="entered" [go]="save" />`,
})
export class WorkPage {
  private readonly draft = inject(OpenPermitService);
  private readonly permits = inject(HighRiskPermitsService);
  private readonly photos = inject(PhotosService);
  private readonly toSave = workToSave(categoriesToSave);
  protected readonly entered = workEntries('work');

  protected readonly save = async () => {
    const work = await this.toSave(this.entered());
    await this.permits.updateRequestorHRWorkType(this.draft.record._id, work);
    await this.draft.readAgain();
    this.photos.saved();
    this.entered.sent();
    await this.draft.goOn('equipment');
  };
}
