import { inject } from '@angular/core';
import { SETTINGS } from '../core/settings';
import { DialogsService } from '../core/ui/dialogs.service';
import { OverlayService } from '../core/ui/overlay.service';
import { QuestionsService } from '../core/ui/questions.service';
import { type Person, nameOf } from './person';
import { PiModalComponent } from './pi-modal.component';

interface Search {
  find: () => Promise<Person[]>;
  exemptUsers?: (Pick<Person, '_id'> | undefined)[];
  /** Proves with his face that he is there; throws when it isn't his. */
  verify: (person: Person) => Promise<void>;
  /** Whoever holds the phone needn't. */
  isKnown?: (person: Person) => boolean;
}

/**
 * Lets the user choose somebody who stands beside him; nobody, when he changes his mind. Where faces aren't checked, nobody
 * has to look into a camera.
 */
export function choosePresent() {
  const { enableFaceRecognition } = inject(SETTINGS);
  const dialogs = inject(DialogsService);
  const overlays = inject(OverlayService);
  const questions = inject(QuestionsService);

  return async ({ find, exemptUsers = [], verify, isKnown }: Search): Promise<Person | undefined> => {
    const data = await overlays.during(find);
    const inputs = { data, exemptUsers };
    const chosen: Person[] | undefined = await dialogs.open(PiModalComponent, inputs);
    const person = chosen?.[0];
    if (!person || !enableFaceRecognition || isKnown?.(person)) return person;
    // The phone goes to him now.
    const message = 'must look into the camera.';
    const isReady = await questions.choose({ header: nameOf(person), message }, ['Open camera']);
    if (!isReady) return undefined;
    await overlays.during(() => verify(person), 'Verifying. Please Wait...');
    return person;
  };
}
