/*
 * Chooses a team member in one of two ways, by search or by hand, and prints the result. A search
 * finds people, has the chosen one verified by a face check where needed, and stores the person in
 * a signal. Entry by hand is kept in a draft instead, and whether that draft is set decides which
 * of the two forms is shown. Once a name or number is entered by hand, it takes precedence over a
 * person found by search.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { UserError } from '../src/app/core/api/failure';
import { action } from '../src/app/core/ui/action';
import { formDraft } from '../src/app/core/ui/form-draft';
import { ScreenComponent } from '../src/app/core/ui/screen.component';
import { SearchFieldComponent } from '../src/app/core/ui/search-field.component';
import { choosePresent } from '../src/app/people/choose-present';
import { type Person, nameOf } from '../src/app/people/person';
import { UsersService } from '../src/app/people/users.service';
import { FaceRecognitionService } from '../src/app/photos/face-recognition.service';
import type { UploadResult } from '../src/app/photos/photo';
import { PhotoSlotComponent } from '../src/app/photos/photo-slot.component';

/** A person without an account, who is registered by hand. */
interface ByHand {
  name: string;
  number: string;
  selfie?: UploadResult;
}

const MIN_LETTERS = 3;

/**
 * The choice of a member of an audited team, with face checks: a contractor's people have to look into the camera, and people who
 * are registered by hand take a selfie.
 */
@Component({
  imports: [PhotoSlotComponent, ScreenComponent, SearchFieldComponent],
  template: `
    <app-screen heading="Member">
      <section class="card">
        @if (byHand(); as entered) {
          <label>
            Name
            <input
              #name
              placeholder="Input Name"
              autocapitalize="characters"
              [value]="entered.name"
              (input)="enter({ name: name.value.toUpperCase() })"
            />
          </label>
          <label>
            NRIC/Passport No.
            <input
              #number
              placeholder="Input NRIC/Passport No."
              autocapitalize="characters"
              [value]="entered.number"
              (input)="number.value = numberOf(number.value); enter({ number: number.value })"
            />
          </label>
          <fieldset [disabled]="!entered.name && !entered.number">
            <app-photo-slot
              label="Selfie"
              filedAs="checklist"
              [photo]="entered.selfie"
              (photoChange)="enter({ selfie: $event })"
            />
          </fieldset>
          <button class="link" (click)="byHand.set(undefined)">Register by search</button>
        } @else {
          <app-search-field
            label="Member"
            placeholder="Search Name/NRIC/Passport No."
            [chosen]="chosenName()"
            (searched)="search($event)"
            (cleared)="person.set(undefined)"
          />
          @if (!person()) {
            <button class="link" (click)="byHand.set({ name: '', number: '' })">
              Manually register member
            </button>
          }
        }
      </section>
      <output>{{ result() }}</output>
    </app-screen>
  `,
})
export class MemberPickerWorkbenchPage {
  private readonly choosePresent = choosePresent();
  private readonly faces = inject(FaceRecognitionService);
  private readonly users = inject(UsersService);
  protected readonly person = signal<Person | undefined>(undefined);
  /**
   * Undefined means search. An object, even one with an empty name and number, opens the form for
   * entry by hand.
   */
  protected readonly byHand = formDraft<ByHand | undefined>({
    form: 'member',
    recordId: 'workbench',
    fromRecord: () => undefined,
  });
  /**
   * nameOf needs a person, so while nobody is chosen it gets one with an empty id and no name.
   */
  protected readonly chosenName = computed(() => nameOf(this.person() ?? { _id: '' }));

  /** The member as a screen would get it. */
  protected readonly result = computed(() => {
    // Either a name or a number is enough for an entry by hand, and the number serves as its id.
    // ALI with A12 and no selfie gives {"full_name":"ALI","_id":"A12","manual":true}, since
    // JSON.stringify drops the undefined image_url. With both empty, the id of the person found
    // counts, or else Nobody.
    const { name, number, selfie } = this.byHand() ?? {};
    const entry = { full_name: name, _id: number, image_url: selfie?.url, manual: true };
    return name || number ? JSON.stringify(entry) : (this.person()?._id ?? 'Nobody');
  });

  protected readonly search = action(
    async (text: string) => {
      // Checked before any request is sent: two characters end in the error, three go on to the
      // search.
      if (text.length < MIN_LETTERS) {
        throw new UserError(`Please enter at least ${MIN_LETTERS} letters for name or ic/passport`);
      }
      const person = await this.choosePresent({
        find: () => this.users.findFieldTeamMembers(text),
        verify: ({ _id }) => this.faces.takePhotoAndVerify({ userId: _id }),
        // The host company's own staff needs no face check.
        isKnown: ({ contractor }) => !contractor?._id,
      });
      // Without a result, the person chosen before stays.
      if (person) this.person.set(person);
    },
    { overlay: false },
  );

  /** Removes everything except letters and digits. */
  protected numberOf(typed: string): string {
    // For example, a-12 34/b becomes A1234B. The template writes the result back into the input
    // itself: when A1 becomes A1-, the stored number stays A1, so the value binding sees no change
    // and would leave the hyphen in the field.
    return typed.replace(/[^a-z0-9]/gi, '').toUpperCase();
  }

  /** Once both the name and the number are empty, the selfie is removed, too. */
  protected enter(changed: Partial<ByHand>): void {
    // Merges the change into a new object, so a change of the name keeps the number and the
    // selfie.
    const entered = { ...this.byHand()!, ...changed };
    // The emptied entry is still an object, so the form stays open; undefined would switch back to
    // the search.
    this.byHand.set(entered.name || entered.number ? entered : { name: '', number: '' });
  }
}
