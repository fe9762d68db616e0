import { Component, HostAttributeToken, computed, inject } from '@angular/core';
import { PAGES, type Page, type PageId } from '../high-risk-work/items';
import { OFFLINE, workToKeep } from '../high-risk-work/offline';
import { missingOn } from '../high-risk-work/gaps';
import { withoutDeclarations } from '../high-risk-work/rules';
import { readWork } from '../high-risk-work/stored-work';
import { WorkFormComponent } from '../high-risk-work/work-form.component';
import { OfflineStepComponent } from './offline-step.component';
import { stepDraft } from './step-draft';

/** A step with a page of the high-risk form. Its own content follows below. */
@Component({
  selector: 'app-offline-work',
  imports: [OfflineStepComponent, WorkFormComponent],
  template: `
    <app-offline-step [missing]="missing()" [sections]="sections" [draft]="work">
      <app-work-form [page]="page" [host]="OFFLINE" [(form)]="work" />
      <ng-content />
    </app-offline-step>
  `,
})
export class OfflineWorkComponent {
  /** Read from the attribute in the template: an input would be set too late for the draft. */
  protected readonly page = inject(new HostAttributeToken('page')) as PageId;

  protected readonly OFFLINE = OFFLINE;
  readonly work = stepDraft(({ permit_forms }) => {
    const stored = permit_forms.permit_form_work_type_high_risk ?? {};
    const { segments }: Page = PAGES[this.page];
    return readWork(Object.fromEntries(segments.map(({ key }) => [key, stored[key]])), OFFLINE);
  }, withoutDeclarations);
  protected readonly missing = computed(() => missingOn(this.work(), this.page, OFFLINE));
  protected readonly sections = () => workToKeep(this.work(), this.page);
}
