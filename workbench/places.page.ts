/*
 * Puts the division cascade and the site position on one page and prints what each of them yields.
 * The cascade gets its people through the `issuers` callback, which asks the divisions service for
 * the permit and the place chosen. An earlier choice can be pushed in with the Copy button.
 * Results come back into signals, which are shown as JSON.
 */
import { JsonPipe } from '@angular/common';
import { Component, inject, signal } from '@angular/core';
import { PermitType } from '../src/app/core/session/sign-in-record';
import {
  type DivisionChoice,
  DivisionCascadeComponent,
  type EarlierChoice,
} from '../src/app/places/division-cascade.component';
import { type DivisionPlace, DivisionsService } from '../src/app/places/divisions.service';
import type { Site } from '../src/app/places/site';
import { SiteLocationComponent } from '../src/app/places/site-location.component';

/** A place chosen down to its Permit Issuer, and the position of a site. */
@Component({
  imports: [DivisionCascadeComponent, JsonPipe, SiteLocationComponent],
  template: `
    <main style="padding: 16px; display: grid; gap: 12px; height: 100%; overflow: auto">
      <button class="secondary" (click)="earlier.set(copy)">Copy</button>
      <section class="card">
        <app-division-cascade
          [permitType]="permit.permitType"
          [people]="issuers"
          [earlier]="earlier()"
          (choice)="choice.set($event)"
        />
      </section>
      <output aria-label="Choice">{{ choice() | json }}</output>
      <section class="card"><app-site-location [(site)]="site" /></section>
      <output aria-label="Site">{{ site() | json }}</output>
    </main>
  `,
})
export class PlacesWorkbenchPage {
  private readonly divisions = inject(DivisionsService);
  protected readonly permit = {
    permitId: 'permit-1',
    permitType: PermitType.confinedSpace,
    stateId: 'state-1',
  };
  /**
   * An arrow function in a field keeps `this` when the cascade calls it, and its identity stays
   * the same, so the `people` input does not change between renderings.
   */
  protected readonly issuers = (place: DivisionPlace) => this.divisions.permitIssuers(this.permit, place);
  /**
   * The four value ids and the person have to belong together under division d4, since they are
   * handed over as one choice.
   */
  protected readonly copy: EarlierChoice = {
    division_id: 'd4',
    value_ids: ['a1', 'b1', 'c1', 'e2'],
    person_id: 'pi2',
  };
  /**
   * Undefined until Copy is tapped. A second tap sets the same object, which a signal treats as no
   * change, so the cascade is not told again.
   */
  protected readonly earlier = signal<EarlierChoice | undefined>(undefined);
  protected readonly choice = signal<DivisionChoice | undefined>(undefined);
  protected readonly site = signal<Site | undefined>(undefined);
}
