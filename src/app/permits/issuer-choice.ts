/*
 * Builds the state that a form for choosing the issuer works on. The draft in `chosen` is kept per
 * permit, `choice` holds the complete result, and `missing` follows from it. The function calls
 * `inject`, so it has to run in an injection context.
 */
import { computed, inject, signal } from '@angular/core';
import type { PermitType } from '../core/session/sign-in-record';
import { formDraft } from '../core/ui/form-draft';
import { issueAt } from '../core/ui/form-issue';
import { type DivisionChoice, NOTHING_CHOSEN } from '../places/division-cascade.component';
import { type DivisionPlace, DivisionsService } from '../places/divisions.service';
import { OpenPermitService } from './open-permit';
import { PermitsService } from './permits.service';

const NOT_SELECTED = issueAt(
  'division',
  'Permit Issuer (PI) not selected. Please select Permit Issuer to proceed ...',
);

/** The choice of the Permit Issuer for the draft on screen: what `app-division-cascade` needs, and how the choice is saved. */
export function issuerChoice(permitType: PermitType) {
  const divisions = inject(DivisionsService);
  const open = inject(OpenPermitService);
  const permits = inject(PermitsService);
  // `open.record` reads the loaded permit, so this has to run after loading has finished.
  const permit = permits.inState(open.record, permitType);

  const chosen = formDraft({ form: 'issuer', recordId: permit.permitId, fromRecord: () => NOTHING_CHOSEN });
  const choice = signal<DivisionChoice | undefined>(undefined);
  return {
    permitType,
    isTp: permit.isTp,
    issuers: (place: DivisionPlace) => divisions.permitIssuers(permit, place),
    chosen,
    /** Undefined until it is complete. */
    choice,
    missing: computed(() => (choice() ? undefined : NOT_SELECTED)),
    async save(): Promise<void> {
      // Throws while `choice` is undefined, so `missing` has to be checked first.
      const { person, ...place } = choice()!;
      await permits.updatePermitIssuer(permit, person!._id, place);
      // Reached only if the update succeeded: a failure rejects `save` before this.
      await open.refresh();
    },
  };
}
