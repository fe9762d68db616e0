import { Component, DestroyRef, effect, inject } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { UnsentService } from '../core/session/unsent.service';
import { address } from '../core/ui/address';
import { ScreenComponent } from '../core/ui/screen.component';
import { WaitingComponent } from '../core/ui/waiting.component';
import { OpenPermitService } from './open-permit';
import { UnfinishedDraftService } from './unfinished-draft.service';

/** Around forms: each opens once its permit is there, also where the phone had dropped the page meanwhile. */
@Component({
  selector: 'app-with-permit',
  imports: [RouterOutlet, ScreenComponent, WaitingComponent],
  template: `
    @if (open.permit.value()) {
      <router-outlet />
    } @else {
      <app-screen heading="Permit to Work"><app-waiting what="The permit" [of]="open.permit" /></app-screen>
    }
  `,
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
    inject(DestroyRef).onDestroy(inject(UnsentService).opened(forget));
  }
}
