import { Component, effect, inject } from '@angular/core';
import { FormDraftsService } from '../core/session/form-drafts.service';
import { address } from '../core/ui/address';
import { OnceLoadedComponent } from '../core/ui/once-loaded.component';
import { OpenPermitService } from './open-permit';
import { UnfinishedDraftService } from './unfinished-draft.service';

/** Around the forms of a permit. Who leaves a draft half done finds it again. */
@Component({
  selector: 'app-with-permit',
  imports: [OnceLoadedComponent],
  template: `<app-once-loaded heading="Permit to Work" what="The permit" [of]="open.permit" />`,
})
export class WithPermitPage {
  protected readonly open = inject(OpenPermitService);

  constructor() {
    const drafts = inject(UnfinishedDraftService);
    const now = address();
    effect(() => {
      const record = this.open.permit.value()?.record;
      const isDraft = record?.permit_status === 'DRAFT' || now().queryParamMap.has('changeId');
      if (record && isDraft) drafts.remember(record, now().toString());
    });
    const forget = () => {
      const record = this.open.permit.value()?.record;
      if (record) drafts.forget(record);
    };
    inject(FormDraftsService).onDiscard(forget);
  }
}
