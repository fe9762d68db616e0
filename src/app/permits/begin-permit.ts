import { DestroyRef, inject } from '@angular/core';
import { Router } from '@angular/router';
import { action } from '../core/ui/action';
import { OverlayService } from '../core/ui/overlay.service';
import { QuestionsService } from '../core/ui/questions.service';
import type { PermitRecord } from './permit-record';
import { UnfinishedDraftService } from './unfinished-draft.service';

/** How to start a new permit: the request that creates it, and the address of its first step. */
interface Beginning {
  create: () => Promise<PermitRecord>;
  firstStep: string;
}

/**
 * "New Permit". If the user has an unfinished draft on this phone, asks first whether to continue it: no list shows drafts.
 * Nothing is created if `choose` returns undefined.
 */
export function beginPermit(choose: () => Promise<Beginning | undefined>) {
  const unfinishedDrafts = inject(UnfinishedDraftService);
  const overlays = inject(OverlayService);
  const questions = inject(QuestionsService);
  const router = inject(Router);
  const screen = inject(DestroyRef);

  const begin = async () => {
    const chosen = await choose();
    if (!chosen) return;
    const { _id } = await overlays.during(chosen.create);
    // The user has opened running work in the meantime.
    if (screen.destroyed) return;
    await router.navigate([chosen.firstStep], { queryParams: { permitId: _id }, replaceUrl: true });
  };
  return action(
    async () => {
      const draft = await overlays.during(() => unfinishedDrafts.find());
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
