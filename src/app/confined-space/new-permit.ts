import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { action } from '../core/ui/action';
import { OverlayService } from '../core/ui/overlay.service';
import { QuestionsService } from '../core/ui/questions.service';
import { UnfinishedDraftService } from '../permits/unfinished-draft.service';
import { ConfinedSpacePermitsService } from './confined-space-permits.service';

/**
 * "New Permit": a draft on the server, and the first of its steps. No list shows drafts: who left one half done, because
 * his phone or his session ended, is asked whether he goes on with it.
 */
export function newPermit() {
  const drafts = inject(UnfinishedDraftService);
  const overlays = inject(OverlayService);
  const permits = inject(ConfinedSpacePermitsService);
  const questions = inject(QuestionsService);
  const router = inject(Router);

  const begin = async () => {
    const { _id } = await permits.initPermit();
    await router.navigate(['/tabs/es-workitem'], { queryParams: { permitId: _id }, replaceUrl: true });
  };
  return action(
    async () => {
      const draft = await overlays.during(() => drafts.find());
      const answer = draft
        ? await questions.choose({ header: `${draft.number} is not finished` }, ['Continue', 'New Permit'])
        : 'New Permit';
      if (answer === 'New Permit') await overlays.during(begin);
      if (answer === 'Continue') await router.navigateByUrl(draft!.address, { replaceUrl: true });
    },
    { overlay: false },
  );
}
