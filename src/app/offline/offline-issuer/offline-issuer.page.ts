/*
 * Collects a division, a region and a person in one draft and turns them into the issuer section
 * of the permit. The draft starts from what the permit already holds, and each field of the form
 * patches only its own part. The region depends on the division: a new division clears it, and the
 * list of regions follows. `missing` checks the three in the order of the screen, and `sections`
 * needs that check to have found nothing.
 */
import { Component, computed, inject, untracked } from '@angular/core';
import { issueAt } from '../../core/ui/form-issue';
import { loadable } from '../../core/ui/loadable';
import type { OfflinePersonEntry, OfflineSections } from '../../offline-store/offline-permit';
import { OfflinePermitService } from '../../offline-store/offline-permit.service';
import { ROLE_TITLES } from '../../people/role-titles';
import { type PartialPerson, OfflinePersonComponent, missingOf } from '../offline-person.component';
import { OfflineStepComponent } from '../offline-step.component';
import { stepDraft } from '../step-draft';

interface Issuer {
  /**
   * The `_id` of the division, or an empty string while none is chosen. That is also the value of
   * the "Select" option.
   */
  division: string;
  /** The phone has no lists for the levels below it. */
  region?: { _id: string; name: string };
  person?: PartialPerson;
}

/** The division and region of the work, and the Permit Issuer on site. */
@Component({
  selector: 'app-offline-issuer',
  imports: [OfflinePersonComponent, OfflineStepComponent],
  template: `
    <app-offline-step [missing]="missing()" [sections]="sections" [draft]="issuer">
      <section class="card">
        <label>
          Division
          <select #division (change)="patch({ division: division.value, region: undefined })">
            <option value="">Select</option>
            @for (offered of divisions.value(); track offered._id) {
              <option [value]="offered._id" [selected]="offered._id === issuer().division">
                {{ offered.name }}
              </option>
            }
          </select>
        </label>
        <label>
          Region
          <select #region [disabled]="!issuer().division" (change)="chooseRegion(region.value)">
            <option value="">Select Region</option>
            @for (offered of regions(); track offered._id) {
              <option [value]="offered._id" [selected]="offered._id === issuer().region?._id">
                {{ offered.name }}
              </option>
            }
          </select>
        </label>
      </section>
      <section class="card">
        <h2 class="title">{{ title }}</h2>
        <app-offline-person
          [who]="who"
          [person]="issuer().person"
          (personChange)="patch({ person: $event })"
        />
      </section>
    </app-offline-step>
  `,
})
export class OfflineIssuerPage {
  private readonly offline = inject(OfflinePermitService);
  protected readonly title = ROLE_TITLES.PI;
  protected readonly who = `the ${ROLE_TITLES.PI}`;
  /**
   * The permit is read untracked, so that this read does not make the list depend on later changes
   * of the active permit.
   */
  protected readonly divisions = loadable(
    () => true,
    () => this.offline.getDivistions(untracked(this.offline.activePermit)?.tenant_id),
  );
  protected readonly issuer = stepDraft<Issuer>(({ permit_forms }) => {
    // A permit without this section gives an empty division, no region and no person, so the form
    // starts blank.
    const { division_id = '', division_values, permit_issuer } = permit_forms.permit_form_permit_issuer ?? {};
    // Only the first stored value is used. With an empty or absent list, `region` is undefined and
    // stays so in the draft.
    const [region] = division_values ?? [];
    return {
      division: division_id,
      region: region && { _id: region.division_value_id, name: region.division_value_name },
      person: permit_issuer,
    };
  });
  protected readonly patch = this.issuer.patch;
  /** Includes the chosen region, even if it is no longer in the list. */
  protected readonly regions = computed(() => {
    const { division, region } = this.issuer();
    // Until the divisions are loaded, or while none is chosen, nothing is offered except a region
    // that the draft already has.
    const offered = this.divisions.value()?.find(({ _id }) => _id === division)?.division_values ?? [];
    // With B and C offered and A chosen, the list becomes A, B, C. With B chosen it stays B, C, so
    // no region appears twice.
    return !region || offered.some(({ _id }) => _id === region._id) ? offered : [region, ...offered];
  });
  protected readonly missing = computed(() => {
    const { division, region, person } = this.issuer();
    if (!division) return issueAt('Division');
    return region ? missingOf(person, this.who, this.offline.faces()) : issueAt('Region');
  });

  protected chooseRegion(id: string): void {
    // "Select Region" has an empty value, which clears the region unless one is offered under that
    // id. Searching `regions()` also finds a stored region that its division no longer offers.
    this.patch({ region: this.regions().find(({ _id }) => _id === id) });
  }

  protected readonly sections = (): OfflineSections => {
    // The `!` and the cast rely on `missing()` being undefined: only then are a region and a
    // person with name and number certain to be there.
    const { division, region, person } = this.issuer();
    return {
      permit_form_permit_issuer: {
        division_id: division,
        division_values: [{ division_value_id: region!._id, division_value_name: region!.name }],
        permit_issuer: person as OfflinePersonEntry,
      },
    };
  };
}
