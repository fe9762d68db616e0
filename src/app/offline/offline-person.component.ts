import { Component, inject, input, model } from '@angular/core';
import { type FormIssue, issueAt } from '../core/ui/form-issue';
import type { OfflinePersonEntry } from '../offline-store/offline-permit';
import { photoNeeded, photoOf } from '../photos/photo';
import { PhotoSlotComponent } from '../photos/photo-slot.component';
import { WalkService } from './walk.service';

/** What is entered of somebody; his photo may come first. */
export type BegunPerson = Partial<OfflinePersonEntry>;

/** Why somebody isn't entered yet. */
export function missingOf(person: BegunPerson | undefined, who: string): FormIssue | undefined {
  if (!person?.full_name) return issueAt(`Name of ${who}`);
  return person.ic ? faceless(person, who) : issueAt(`Identity No. of ${who}`);
}

export function faceless({ face_image_url }: BegunPerson, who: string): FormIssue | undefined {
  return face_image_url ? undefined : photoNeeded(`Photo of ${who}`, who);
}

/** Somebody has taken his place. A slip that is corrected, or a better photo, makes nobody another. */
export function isReplaced(before: BegunPerson, now: BegunPerson | undefined): boolean {
  const changed = (['full_name', 'ic', 'face_image_url'] as const).filter(
    (key) => before[key] !== now?.[key],
  );
  return changed.length > 1;
}

/** Somebody who is there, without a network to find him: his name, his number and his face. */
@Component({
  selector: 'app-offline-person',
  imports: [PhotoSlotComponent],
  template: `
    @if (walk.isReadonly()) {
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
          [attr.aria-label]="'Name of ' + who()"
          [value]="person()?.full_name ?? ''"
          (input)="enter({ full_name: name.value })"
        />
      </label>
      <label>
        Identity No.
        <input
          #number
          placeholder="111111-11-1111 / Pelvo Id / Staff Id"
          [attr.aria-label]="'Identity No. of ' + who()"
          [value]="person()?.ic ?? ''"
          (input)="enter({ ic: number.value })"
        />
      </label>
    }
    <app-photo-slot
      [label]="'Photo of ' + who()"
      [photo]="photoOf(person()?.face_image_url)"
      (photoChange)="enter({ face_image_url: $event?.url })"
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
  readonly person = model<BegunPerson>();
  protected readonly photoOf = photoOf;
  protected readonly walk = inject(WalkService);

  protected enter(changed: BegunPerson): void {
    this.person.update((person) => ({ ...person, ...changed }));
  }
}
