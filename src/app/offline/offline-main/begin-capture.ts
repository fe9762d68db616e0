import { inject } from '@angular/core';
import { action } from '../../core/ui/action';
import { QuestionsService } from '../../core/ui/questions.service';
import type { OfflineKind } from '../../offline-store/offline-permit';
import { OfflinePermitService } from '../../offline-store/offline-permit.service';
import { SAFE_DISTANCE, WALKS, stepMissing } from '../walk';
import { WalkService } from '../walk.service';

const NEAR_HIGH_VOLTAGE = 'PTW High Risk Near High Voltage';

/** "New Permit". Who left one half done, because his phone ended the app or he tapped "Home", is asked whether he goes on. */
export function beginCapture(kind: OfflineKind) {
  const offline = inject(OfflinePermitService);
  const questions = inject(QuestionsService);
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
  return action(
    async () => {
      const draft = offline.draftOf(kind);
      const step = draft && stepMissing(draft);
      const answer = step
        ? await questions.choose({ header: 'Your last permit is not finished' }, ['Continue', 'New Permit'])
        : 'New Permit';
      if (answer === 'New Permit') await begin();
      if (answer !== 'Continue') return;
      offline.setActivePermit(draft);
      await walk.open(step!);
    },
    { overlay: false },
  );
}
