/*
 * Wraps the forms of the open permit and keeps the stored step in line with the current address
 * while the permit is a draft or a change request. It also registers a callback that discards what
 * was stored.
 */
import { Component, effect, inject } from '@angular/core';
import { FormDraftsService } from '../core/session/form-drafts.service';
import { address } from '../core/ui/address';
import { OnceLoadedComponent } from '../core/ui/once-loaded.component';
import { OpenPermitService } from './open-permit';
import { UnfinishedDraftService } from './unfinished-draft.service';

/** The frame of a permit's forms. It remembers the step of an unfinished draft, so that the user can continue there. */
@Component({
  selector: 'app-with-permit',
  imports: [OnceLoadedComponent],
  template: `<app-once-loaded heading="Permit to Work" what="The permit" [of]="open.permit" />`,
})
export class WithPermitPage {
  protected readonly open = inject(OpenPermitService);

  constructor() {
    const unfinishedDrafts = inject(UnfinishedDraftService);
    const current = address();
    effect(() => {
      const record = this.open.permit.value()?.record;
      // A change request belongs to a permit that is already past 'DRAFT', so only `changeId` in
      // the address reveals it.
      const isDraft = record?.permit_status === 'DRAFT' || current().queryParamMap.has('changeId');
      if (record && isDraft) unfinishedDrafts.remember(record, current().toString());
    });
    // Reads the permit when called, not when registered, as it may not have loaded yet.
    const forget = () => {
      const record = this.open.permit.value()?.record;
      if (record) unfinishedDrafts.forget(record);
    };
    inject(FormDraftsService).registerOpenForm(forget);
  }
}
