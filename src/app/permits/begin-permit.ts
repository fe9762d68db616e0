import { DestroyRef, inject } from '@angular/core';
import { Router } from '@angular/router';
import { action } from '../core/ui/action';
import { OverlayService } from '../core/ui/overlay.service';
import { QuestionsService } from '../core/ui/questions.service';
import type { PermitRecord } from './permit-record';
import { UnfinishedDraftService } from './unfinished-draft.service';

/** A permit that somebody is about to draft: how the server begins it, and the address of its first step. */
interface Beginning {
  create: () => Promise<PermitRecord>;
  firstStep: string;
}

/**
 * "New Permit". No list shows drafts: who left one half done, because his phone or his session ended, is asked whether
 * he goes on with it. Nothing begins when `choose` has no answer.
 */
export function beginPermit(choose: () => Promise<Beginning | undefined>) {
  const drafts = inject(UnfinishedDraftService);
  const overlays = inject(OverlayService);
  const questions = inject(QuestionsService);
  const router = inject(Router);
  const screen = inject(DestroyRef);

  const begin = async () => {
    const chosen = await choose();
    if (!chosen) return;
    const { _id } = await overlays.during(chosen.create);
    // He has gone to running work meanwhile.
    if (screen.destroyed) return;
    await router.navigate([chosen.firstStep], { queryParams: { permitId: _id }, replaceUrl: true });
  };
  return action(
    async () => {
      const draft = await overlays.during(() => drafts.find());
      if (screen.destroyed) return;
      const answer = draft
        ? await questions.choose({ header: `${draft.number} is not finished` }, ['Continue', 'New Permit'])
        : 'New Permit';
      if (answer === 'New Permit') await begin();
      if (answer === 'Continue') await router.navigateByUrl(draft!.address, { replaceUrl: true });
    },
    { overlay: false },
  );
}
