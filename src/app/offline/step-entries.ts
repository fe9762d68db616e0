import { type WritableSignal, inject, signal, untracked } from '@angular/core';
import type { mergeFields } from '../core/merging';
import { type FormDraft, formDraft } from '../core/ui/form-draft';
import type {
  OfflineConfinedSpaceForms,
  OfflineHighRiskForms,
  OfflinePermitRecord,
} from '../offline-store/offline-permit';
import { OfflinePermitService } from '../offline-store/offline-permit.service';
import { WalkService } from './walk.service';

/** A permit of either kind, as its steps read it: each finds its own sections. */
export type AnyPermit = Pick<OfflinePermitRecord, 'contractor_id' | 'permit_is_TP'> & {
  permit_forms: Partial<OfflineConfinedSpaceForms & OfflineHighRiskForms>;
};

/**
 * What is entered on a step of a capture. It begins with what the permit holds, and is kept until the step has written it
 * into the permit (`forget()`), or an earlier step has changed that beginning. On another day it is `anew`: without what
 * somebody vouched for. Of a permit that is only looked at nothing is kept.
 */
export function stepEntries<T>(
  begin: (permit: AnyPermit) => T,
  anew: (entered: T, held: T) => T = (entered) => entered,
  merge?: typeof mergeFields<T>,
): WritableSignal<T> & Pick<FormDraft<T>, 'patch' | 'discard'> {
  const offline = inject(OfflinePermitService);
  const walk = inject(WalkService);
  const permit = untracked(offline.activePermit)!;
  const form = untracked(walk.step).path;
  const held = begin(permit as AnyPermit);
  // Only the day changes it: what the step itself writes is held already.
  const now = () => (untracked(() => offline.isOutdated(permit, form)) ? anew(held, held) : held);
  const nothing = () => undefined;
  if (untracked(walk.isReadonly)) return Object.assign(signal(held), { patch: nothing, discard: nothing });
  return formDraft({
    form,
    recordId: permit._id,
    isShared: true,
    fromRecord: now,
    expire: (entered) => anew(entered, held),
    merge,
  });
}
