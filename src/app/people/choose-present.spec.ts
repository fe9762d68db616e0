/*
 * Runs `choosePresent` with stubbed services to show that the setting decides whether the face is
 * checked. The dialog stub picks the same person in both cases, so only the calls differ.
 */
import { Injector, runInInjectionContext } from '@angular/core';
import { expect, test, vi } from 'vitest';
import { SETTINGS } from '../core/settings';
import { DialogsService } from '../core/ui/dialogs.service';
import { OverlayService } from '../core/ui/overlay.service';
import { QuestionsService } from '../core/ui/questions.service';
import { choosePresent } from './choose-present';

test.each([
  ['checks the face of the chosen person', true],
  ['skips the check if face recognition is disabled', false],
])('%s', async (_, enableFaceRecognition) => {
  const kumar = { _id: 'kumar' };
  // Any truthy answer counts as ready. With undefined, the function would return before `verify`.
  const choose = vi.fn(async () => 'Open camera');
  const verify = vi.fn(async () => undefined);
  const injector = Injector.create({
    providers: [
      { provide: SETTINGS, useValue: { enableFaceRecognition } },
      { provide: DialogsService, useValue: { open: async () => [kumar] } },
      { provide: OverlayService, useValue: { during: (work: () => unknown) => work() } },
      { provide: QuestionsService, useValue: { choose } },
    ],
  });
  // `choosePresent` calls `inject`, so it needs this context; the function it returns doesn't.
  const choosePerson = runInInjectionContext(injector, choosePresent);
  expect(await choosePerson({ find: async () => [kumar], verify })).toBe(kumar);
  for (const called of [choose, verify]) expect(called).toHaveBeenCalledTimes(enableFaceRecognition ? 1 : 0);
});
