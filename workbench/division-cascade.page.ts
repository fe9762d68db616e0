/*
 * Lets a division and a person be chosen, and prints the choice. The cascade gives out two forms
 * of it: full objects through its choice event, and ids through the two-way chosen binding.
 * Keeping turns the objects into ids, and copying writes those ids back into chosen.
 */
import { JsonPipe } from '@angular/common';
import { ScreenComponent } from '../src/app/core/ui/screen.component';
import { Component, inject, signal } from '@angular/core';
import { PermitType } from '../src/app/core/session/sign-in-record';
import {
  DivisionCascadeComponent,
  type DivisionChoice,
  NOTHING_CHOSEN,
} from '../src/app/places/division-cascade.component';
import { type DivisionPlace, DivisionsService } from '../src/app/places/divisions.service';

/** The choice of a division and its Permit Issuer. "Keep" remembers it, and "Copy" restores it like an earlier permit's. */
@Component({
  imports: [DivisionCascadeComponent, JsonPipe, ScreenComponent],
  template: `
    <app-screen heading="PI Selection">
      <section class="card">
        <app-division-cascade
          [permitType]="permit.permitType"
          [people]="issuers"
          [(chosen)]="chosen"
          (choice)="choice.set($event)"
        />
      </section>
      <button class="secondary" (click)="keep()">Keep</button>
      <button class="secondary" (click)="chosen.set(kept)">Copy</button>
      <output>{{ choice() | json }}</output>
    </app-screen>
  `,
})
export class DivisionCascadeWorkbenchPage {
  private readonly divisions = inject(DivisionsService);
  protected readonly permit = {
    permitId: 'permit-1',
    permitType: PermitType.confinedSpace,
    stateId: 'state-selangor',
    isTp: false,
  };
  protected readonly choice = signal<DivisionChoice | undefined>(undefined);
  protected readonly chosen = signal(NOTHING_CHOSEN);
  /**
   * Read only when Copy is clicked, so it needs no signal. Before the first Keep, Copy clears the
   * choice.
   */
  protected kept = NOTHING_CHOSEN;

  protected readonly issuers = (place: DivisionPlace) => this.divisions.permitIssuers(this.permit, place);

  /**
   * Needs an emitted choice, since undefined can't be destructured. Values with the ids a and b
   * and no person become value_ids [a, b] with an undefined person_id.
   */
  protected keep(): void {
    const { division_id, values, person } = this.choice()!;
    this.kept = { division_id, value_ids: values.map(({ _id }) => _id), person_id: person?._id };
  }
}
