import { type WritableSignal, inject, signal, untracked } from '@angular/core';
import type { mergeFields } from '../core/merging';
import { type FormDraft, formDraft } from '../core/ui/form-draft';
import type {
  OfflineConfinedSpaceForms,
  OfflineHighRiskForms,
  OfflinePermitRecord,
} from '../offline-store/offline-permit';
import { OfflinePermitService } from '../offline-store/offline-permit.service';
import { WizardService } from './wizard.service';

/** A permit of either kind. Each step reads its own sections. */
export type AnyPermit = Pick<OfflinePermitRecord, 'contractor_id' | 'permit_is_TP'> & {
  permit_forms: Partial<OfflineConfinedSpaceForms & OfflineHighRiskForms>;
};

/**
 * The draft of a step. It starts with what the permit contains, and is stored until the step has written it into the permit
 * (`discard()`). If an earlier step changes that part of the permit, it is merged. On another day, `expire` removes the
 * declarations. For a read-only permit, nothing is stored.
 */
export function stepDraft<T>(
  fromPermit: (permit: AnyPermit) => T,
  expire: (value: T, stored: T) => T = (value) => value,
  merge?: typeof mergeFields<T>,
): WritableSignal<T> & Pick<FormDraft<T>, 'patch' | 'discard'> {
  const offline = inject(OfflinePermitService);
  const wizard = inject(WizardService);
  const permit = untracked(offline.activePermit)!;
  const form = untracked(wizard.step).path;
  const stored = fromPermit(permit as AnyPermit);
  // Without the declarations if they have expired. Untracked, because saving the step renews them, and that must not look like a
  // change to the permit.
  const current = () => (untracked(() => offline.isOutdated(permit, form)) ? expire(stored, stored) : stored);
  const ignore = () => undefined;
  if (untracked(wizard.isReadonly)) return Object.assign(signal(stored), { patch: ignore, discard: ignore });
  return formDraft({
    form,
    recordId: permit._id,
    isShared: true,
    fromRecord: current,
    expire: (value) => expire(value, stored),
    merge,
    declaredAt: () => untracked(() => offline.declaredAt(permit, form)),
  });
}
