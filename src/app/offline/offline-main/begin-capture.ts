/*
 * Returns the action that starts a permit of the given kind, or goes on with the draft of that
 * kind. It first checks that the draft's unsent entries are known, then looks for a step that is
 * left, and asks the user only if there is one. A new permit is prepared before its first step is
 * opened, and a continued one is made active first.
 */
import { inject } from '@angular/core';
import { UnsentService } from '../../core/session/unsent.service';
import { action } from '../../core/ui/action';
import { QuestionsService } from '../../core/ui/questions.service';
import { chooseNearHighVoltage } from '../../high-risk-work/choose-type';
import type { OfflineKind } from '../../offline-store/offline-permit';
import { OfflinePermitService } from '../../offline-store/offline-permit.service';
import { SAFE_DISTANCE, WALKS, stepLeft } from '../walk';
import { WalkService } from '../walk.service';

/** "New Permit". Who left one half done, because his phone ended the app or he tapped "Home", is asked whether he goes on. */
export function beginCapture(kind: OfflineKind) {
  // `inject` works only in an injection context, so `beginCapture` itself has to be called in one.
  // The action can then run later, at a tap.
  const offline = inject(OfflinePermitService);
  const questions = inject(QuestionsService);
  const unsent = inject(UnsentService);
  const walk = inject(WalkService);

  const begin = async () => {
    if (kind === 'cs') {
      offline.prepareCsPermit();
      return walk.open(WALKS.cs.data[0].path);
    }
    const nearHighVoltage = await chooseNearHighVoltage(questions);
    // `false` is a real answer, so only undefined ends it here, before a new permit is prepared.
    if (nearHighVoltage === undefined) return;
    offline.prepareHrPermit(nearHighVoltage);
    await walk.open(nearHighVoltage ? SAFE_DISTANCE.path : WALKS.hr.data[0].path);
  };
  return action(
    async () => {
      const draft = offline.draftOf(kind);
      if (draft && !(await unsent.isKnown(draft._id))) return;
      const left =
        draft &&
        stepLeft(
          draft,
          (path) => offline.isOutdated(draft, path),
          (path) => !!unsent.read(unsent.keyOf(path, draft._id, true)),
        );
      if (!left) return begin();
      const header = 'Your last permit is not finished';
      const order = draft.permit_forms.permit_form_project_details?.project_title;
      const message = `${order ? `${order}. ` : ''}A new permit takes its place.`;
      const answer = await questions.choose({ header, message }, ['Continue', 'New Permit']);
      if (answer === 'New Permit') await begin();
      // After "New Permit", `begin` has already opened a step, and the old draft must not become
      // active again. Closing the question without an answer ends here, too.
      if (answer !== 'Continue') return;
      offline.setActivePermit(draft);
      await walk.open(left.path, { isUpdate: left.isWritten || undefined });
    },
    { overlay: false },
  );
}
