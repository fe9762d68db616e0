import { inject } from '@angular/core';
import { SETTINGS } from '../core/settings';
import { DialogsService } from '../core/ui/dialogs.service';
import { OverlayService } from '../core/ui/overlay.service';
import { QuestionsService } from '../core/ui/questions.service';
import { type Person, nameOf } from './person';
import { PiModalComponent } from './pi-modal.component';

interface Search {
  find: () => Promise<Person[]>;
  exemptUsers?: (Pick<Person, '_id' | 'ic'> | undefined)[];
  /** Checks the chosen person's face with a photo. Throws if it isn't recognised. */
  verify: (person: Person) => Promise<void>;
  /** Whether no check is needed, as for the signed-in user. */
  isKnown?: (person: Person) => boolean;
}

/**
 * Lets the user choose a person who is present, which a photo of the face has to prove if face recognition is enabled. Returns
 * undefined if the user cancels.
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
    // The user hands the phone to the chosen person.
    const message = 'must look into the camera.';
    const isReady = await questions.choose({ header: nameOf(person), message }, ['Open camera']);
    if (!isReady) return undefined;
    await overlays.during(() => verify(person), 'Verifying. Please Wait...');
    return person;
  };
}
