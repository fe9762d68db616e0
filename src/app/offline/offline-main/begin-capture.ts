import { inject } from '@angular/core';
import { UnsentService } from '../../core/session/unsent.service';
import { action } from '../../core/ui/action';
import { QuestionsService } from '../../core/ui/questions.service';
import type { OfflineKind, OfflinePermitRecord } from '../../offline-store/offline-permit';
import { OfflinePermitService } from '../../offline-store/offline-permit.service';
import { SAFE_DISTANCE, WALKS, firstStep, stepMissing } from '../walk';
import { WalkService } from '../walk.service';

const NEAR_HIGH_VOLTAGE = 'PTW High Risk Near High Voltage';

/** "New Permit". Who left one half done, because his phone ended the app or he tapped "Home", is asked whether he goes on. */
export function beginCapture(kind: OfflineKind) {
  const offline = inject(OfflinePermitService);
  const questions = inject(QuestionsService);
  const unsent = inject(UnsentService);
  const walk = inject(WalkService);

  const begin = async () => {
    if (kind === 'cs') {
      offline.prepareCsPermit();
      return walk.open(WALKS.cs.data[0].path);
    }
    const types = ['PTW High Risk', NEAR_HIGH_VOLTAGE];
    const type = await questions.choose({ header: 'Choose Type of PTW' }, types);
    if (!type) return;
    offline.prepareHrPermit(type === NEAR_HIGH_VOLTAGE);
    await walk.open(type === NEAR_HIGH_VOLTAGE ? SAFE_DISTANCE.path : WALKS.hr.data[0].path);
  };
  /** Whoever has only opened the first step has begun nothing. */
  const isBegun = (draft: OfflinePermitRecord) => {
    const step = stepMissing(draft);
    return step !== firstStep(draft) || !!unsent.read(unsent.keyOf(step, draft._id));
  };
  return action(
    async () => {
      const draft = offline.draftOf(kind);
      if (!draft || !isBegun(draft)) return begin();
      const header = 'Your last permit is not finished';
      const order = draft.permit_forms.permit_form_project_details?.project_title;
      const message = `${order ? `${order}. ` : ''}A new permit takes its place.`;
      const answer = await questions.choose({ header, message }, ['Continue', 'New Permit']);
      if (answer === 'New Permit') await begin();
      if (answer !== 'Continue') return;
      offline.setActivePermit(draft);
      await walk.open(stepMissing(draft));
    },
    { overlay: false },
  );
}
