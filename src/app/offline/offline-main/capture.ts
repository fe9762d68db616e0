/*
 * Gives a screen three things for one kind of permit: a look at the unfinished draft, an action
 * that resumes it, and one that begins anew. Both actions first make sure that the form drafts of
 * the permit can be read, since these help to decide which step is left. `begin` asks before it
 * replaces an unfinished permit. The function injects its services at once, so it has to be called
 * in an injection context.
 */
import { inject } from '@angular/core';
import { FormDraftsService } from '../../core/session/form-drafts.service';
import { action } from '../../core/ui/action';
import { QuestionsService } from '../../core/ui/questions.service';
import { chooseNearHighVoltage } from '../../high-risk-work/choose-type';
import type { OfflineKind } from '../../offline-store/offline-permit';
import { OfflinePermitService } from '../../offline-store/offline-permit.service';
import { SAFE_DISTANCE, WIZARDS, stepLeft } from '../wizard';
import { WizardService } from '../wizard.service';

/** Captures a new permit, or continues the `unfinished` one that the user left with "Home" or when the app ended. */
export function capture(kind: OfflineKind) {
  const offline = inject(OfflinePermitService);
  const questions = inject(QuestionsService);
  const formDrafts = inject(FormDraftsService);
  const wizard = inject(WizardService);

  // Looks the draft up anew at each call. The result is undefined without a draft, and also falsy
  // if no step of it is left, so callers need only one test.
  const unfinished = () => {
    const permit = offline.draftOf(kind);
    if (!permit) return undefined;
    const isOutdated = (path: string) => offline.isOutdated(permit, path);
    const hasEntered = (path: string) => !!formDrafts.read(formDrafts.storageKey(path, permit._id, true));
    const step = stepLeft(permit, isOutdated, hasEntered);
    const name = permit.permit_forms.permit_form_project_details?.project_title;
    return step && { permit, step, name };
  };
  const isReadable = async () => {
    // Having no draft counts as readable: otherwise `begin` could not start the first permit.
    const draft = offline.draftOf(kind);
    return !draft || (await formDrafts.isReadable(draft._id));
  };

  const openUnfinished = async () => {
    // Requires an unfinished permit. `begin` has checked this before, but `resume` has not, so it
    // may be offered only while `unfinished()` returns one.
    const { permit, step } = unfinished()!;
    offline.setActivePermit(permit);
    await wizard.open(step.path, { isUpdate: step.isWritten || undefined });
  };
  const openNew = async () => {
    if (kind === 'cs') {
      offline.prepareCsPermit();
      return wizard.open(WIZARDS.cs.data[0].path);
    }
    const nearHighVoltage = await chooseNearHighVoltage(questions);
    // Leaving the question unanswered stops before `prepareHrPermit`. `false` goes on, to the
    // first step of the ordinary wizard.
    if (nearHighVoltage === undefined) return;
    offline.prepareHrPermit(nearHighVoltage);
    await wizard.open(nearHighVoltage ? SAFE_DISTANCE.path : WIZARDS.hr.data[0].path);
  };

  return {
    unfinished,
    resume: action(async () => (await isReadable()) && openUnfinished(), { overlay: false }),
    begin: action(
      async () => {
        if (!(await isReadable())) return;
        const draft = unfinished();
        if (!draft) return openNew();
        const header = 'Your last permit is not finished';
        // A permit without a name leaves no stray full stop: "Roof repair" gives "Roof repair.
        // Starting a new permit deletes this one.", and no name gives the second sentence alone.
        const message = [draft.name, 'Starting a new permit deletes this one.'].filter(Boolean).join('. ');
        const answer = await questions.choose({ header, message }, ['Continue', 'New Permit'], 'New Permit');
        if (answer === 'Continue') await openUnfinished();
        // Any other outcome, such as closing the question, matches neither line and changes
        // nothing.
        if (answer === 'New Permit') await openNew();
      },
      { overlay: false },
    ),
  };
}
