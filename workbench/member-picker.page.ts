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

/** Somebody without an account. */
interface ByHand {
  name: string;
  number: string;
  selfie?: UploadResult;
}

const FEWEST_LETTERS = 3;

/**
 * Names a member of an audited team where faces are checked: a contractor's people look into the camera, and whoever is
 * registered by hand takes a selfie.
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
      <output>{{ told() }}</output>
    </app-screen>
  `,
})
export class MemberPickerWorkbenchPage {
  private readonly choosePresent = choosePresent();
  private readonly faces = inject(FaceRecognitionService);
  private readonly users = inject(UsersService);
  protected readonly person = signal<Person | undefined>(undefined);
  protected readonly byHand = formDraft<ByHand | undefined>({
    form: 'member',
    recordId: 'workbench',
    fromRecord: () => undefined,
  });
  protected readonly chosenName = computed(() => nameOf(this.person() ?? { _id: '' }));

  /** What a screen would be handed. */
  protected readonly told = computed(() => {
    const { name, number, selfie } = this.byHand() ?? {};
    const entry = { full_name: name, _id: number, image_url: selfie?.url, manual: true };
    return name || number ? JSON.stringify(entry) : (this.person()?._id ?? 'Nobody');
  });

  protected readonly search = action(
    async (text: string) => {
      if (text.length < FEWEST_LETTERS) {
        throw new UserError(`Please enter at least ${FEWEST_LETTERS} letters for name or ic/passport`);
      }
      const person = await this.choosePresent({
        find: () => this.users.findFieldTeamMembers(text),
        verify: ({ _id }) => this.faces.takePhotoAndVerify({ userId: _id }),
        // The host company answers for its own staff.
        isKnown: ({ contractor }) => !contractor?._id,
      });
      if (person) this.person.set(person);
    },
    { overlay: false },
  );

  /** Only letters and digits count. */
  protected numberOf(typed: string): string {
    return typed.replace(/[^a-z0-9]/gi, '').toUpperCase();
  }

  /** A photo of nobody goes. */
  protected enter(changed: Partial<ByHand>): void {
    const entered = { ...this.byHand()!, ...changed };
    this.byHand.set(entered.name || entered.number ? entered : { name: '', number: '' });
  }
}
