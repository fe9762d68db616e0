import { Component, inject, input, model } from '@angular/core';
import { type FormIssue, issueAt } from '../core/ui/form-issue';
import type { Faces, OfflinePersonEntry } from '../offline-store/offline-permit';
import { OfflinePermitService } from '../offline-store/offline-permit.service';
import { comparable } from '../people/person';
import { photoNeeded, photoOf } from '../photos/photo';
import { PhotoSlotComponent } from '../photos/photo-slot.component';
import { WizardService } from './wizard.service';

/** A person whose details may be incomplete. */
export type PartialPerson = Partial<OfflinePersonEntry>;

/** What is missing for this person, if anything. `faces` tells whom the photos show. */
export function missingOf(
  person: PartialPerson | undefined,
  who: string,
  faces: Faces,
): FormIssue | undefined {
  if (!person?.full_name) return issueAt(`Name of ${who}`);
  return person.ic ? missingPhoto(person, who, faces) : issueAt(`Identity No. of ${who}`);
}

export function missingPhoto(person: PartialPerson, who: string, faces: Faces): FormIssue | undefined {
  const { full_name, ic, face_image_url } = person;
  if (!face_image_url) return photoNeeded(`Photo of ${who}`, who);
  const shown = faces[face_image_url];
  // The number may have been noted while the user was typing it.
  const isContinued = !shown?.isComplete && ic?.startsWith(shown?.ic);
  const noted = { ...shown, face_image_url, ...(isContinued && { ic }) };
  // A team member may have neither name nor number: then nothing contradicts the photo.
  return shown && (full_name || ic) && isReplaced(noted, person)
    ? issueAt(`See photo: Photo of ${who}`, `New photo needed: this one shows ${shown.full_name}`)
    : undefined;
}

/** Whether another person was entered. One changed value is a correction, or a better photo. Another way of writing is no change. */
export function isReplaced(before: PartialPerson, after: PartialPerson | undefined): boolean {
  const isRewritten = (key: 'full_name' | 'ic') =>
    !!comparable(before[key]) && comparable(before[key]) === comparable(after?.[key]);
  const changed = (['full_name', 'ic', 'face_image_url'] as const).filter(
    (key) => before[key] !== after?.[key] && (key === 'face_image_url' || !isRewritten(key)),
  );
  return changed.length > 1;
}

/** A person on site, entered by hand: name, number and photo. */
@Component({
  selector: 'app-offline-person',
  imports: [PhotoSlotComponent],
  host: { '(focusin)': 'noteFace()' },
  template: `
    @if (wizard.isReadonly()) {
      <label
        >Name <output>{{ person()?.full_name }}</output></label
      >
      <label
        >Identity No. <output>{{ person()?.ic }}</output></label
      >
    } @else {
      <label>
        Name
        <input
          #name
          placeholder="Name"
          autocorrect="off"
          spellcheck="false"
          [attr.aria-label]="'Name of ' + who()"
          [value]="person()?.full_name ?? ''"
          (input)="patch({ full_name: name.value })"
        />
      </label>
      <label>
        Identity No.
        <input
          #number
          placeholder="111111-11-1111 / Pelvo Id / Staff Id"
          autocorrect="off"
          spellcheck="false"
          [attr.aria-label]="'Identity No. of ' + who()"
          [value]="person()?.ic ?? ''"
          (input)="patch({ ic: number.value })"
        />
      </label>
    }
    <app-photo-slot
      [label]="'Photo of ' + who()"
      [photo]="photoOf(person()?.face_image_url)"
      (taking)="photographed = person()"
      (photoChange)="patch({ face_image_url: $event?.url }); noteFace(photographed)"
    >
      <p class="title">Photo</p>
    </app-photo-slot>
  `,
  styles: `
    :host {
      display: grid;
      gap: 12px;
    }
  `,
})
export class OfflinePersonComponent {
  readonly who = input.required<string>();
  readonly person = model<PartialPerson>();
  private readonly offline = inject(OfflinePermitService);
  protected readonly photoOf = photoOf;
  protected readonly wizard = inject(WizardService);
  /** As entered when the camera opened: the user may type on while the photo is saved. */
  protected photographed?: PartialPerson;

  protected patch(changed: PartialPerson): void {
    this.person.update((person) => ({ ...person, ...changed }));
  }

  /**
   * Notes whom the photo shows, once name and number are there, too: when it is taken, or else when the user enters a field. While
   * the user types, they may be incomplete.
   */
  protected noteFace({ full_name, ic }: PartialPerson = this.person() ?? {}): void {
    const photo = this.person()?.face_image_url;
    if (photo && full_name && ic) this.offline.noteFace(photo, { full_name, ic });
  }
}
