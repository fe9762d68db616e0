import { type Signal, type WritableSignal, computed, inject, linkedSignal, untracked } from '@angular/core';
import { timeOf } from '../dates';
import { MinuteClockService } from '../device/minute-clock.service';
import { isEquivalent, isForm, mergeFields } from '../merging';
import { type DraftState, FormDraftsService } from '../session/form-drafts.service';
import { agesAfterChange, agesAfterCheck } from './declaration-ages';
import { ToastsService } from './toasts.service';

/*
 * A form's draft is one side of a three-way merge: `value` is what the user has entered (local), `base` is the version of the
 * record that it builds on, and the record itself is the remote version. The server has no versions, so the contents are
 * compared.
 *
 * Example: the record's note is "Pump on", without photos. The user changes the note to "Pump off"; meanwhile a colleague
 * saves a photo. Once the record is reloaded, the draft has both changes, and the colleague's version is its new base. If both
 * have changed the note, the draft keeps the user's. `hasRemoteChanges` is set in both cases.
 *
 * - The user's own save comes back with the record: it equals `value`, so nothing has changed.
 * - The response to a save is lost: the draft remembers what was sent as `unconfirmed`. If the record then shows just that,
 *   it is the user's own change, not a conflict.
 * - The app is killed: the phone has stored every change. The draft opens again, and is merged with the record as it is then.
 */

interface FormDraftOptions<T> {
  /** The form's name, and the id of the record that it is about. Several steps of one form share a draft if both are the same. */
  form: string;
  recordId: string;
  /** All users of this phone share the draft: the phone is handed from person to person. */
  isShared?: boolean;
  /** The form's content as the record has it now. */
  fromRecord: () => T;
  /** The part of the content that counts when versions are compared. By default, all of it. */
  compareBy?: (value: T) => unknown;
  /** The server never returns what was sent: the record only shows its effects. */
  isWriteOnly?: boolean;
  /** Merges what others have changed, by default field by field. What belongs together uses `mergeValue`. */
  merge?: typeof mergeFields<T>;
  /** What else in the record the user relies on; undefined while that is unknown. */
  dependsOn?: () => unknown;
  /**
   * Returns the content without what the user has to confirm again: once `dependsOn` or the record's version has changed, or
   * once the declarations have expired. Notes, readings and photos stay. `unconfirmed` was sent last, without a response.
   *
   * Everything that it removes or replaces counts as a declaration, and their age is that of the oldest one.
   */
  expire?: (value: T, unconfirmed?: T) => T;
  /** When the declarations in the record were made. By default, they count from the opening of the form. */
  declaredAt?: () => unknown;
}

/** The record compared with a draft as it was earlier. */
interface Comparison {
  /** The record holds exactly what the user had entered. */
  isSaved: boolean;
  /** The record holds something that the user has neither entered, seen nor sent. */
  hasConflict: boolean;
}

/** What `OpenRecord` uses of a draft. */
export interface SubmittableDraft {
  /** This was sent before, and its outcome is unknown. */
  readonly isUnconfirmed: Signal<boolean>;
  /** Remembers the draft as it is now. The returned function compares the record with that, at any time later. */
  trackChanges(): () => Comparison;
  /** The draft is being sent. */
  markSent(): void;
  /** The server has accepted what was sent: it is the new base. */
  confirmSent(): void;
  /** Forgets what was sent: its outcome is known, or the record can't show it. */
  clearUnconfirmed(): void;
}

/** A form's content as a writable signal. The phone stores every change. */
export interface FormDraft<T> extends WritableSignal<T>, SubmittableDraft {
  /** Changes some fields. */
  readonly patch: (changed: Partial<T>) => void;
  /**
   * Tells the user if the form opens with earlier entries that differ from the record: sending them would undo what is recorded.
   * Declarations don't count, because they may only have expired. To be called when the screen is created.
   */
  announceCorrection(): void;
  /** The content differs from the record. */
  readonly isDirty: Signal<boolean>;
  /** Another user has saved changes since the draft was started, and it still differs from the record. */
  readonly hasRemoteChanges: Signal<boolean>;
  /** Deletes the draft from the phone. */
  discard(): void;
}

/**
 * The draft of a form for the signed-in user and one record. It outlives a page that Android drops while the camera is open,
 * an expired session, and another user's sign-in, until it is sent or discarded.
 *
 *     protected readonly test = formDraft({
 *       form: 'gas-test',
 *       recordId: this.open.record._id,
 *       fromRecord: () => partsOf(this.open.record).form_segment_agt ?? {},
 *     });
 */
export function formDraft<T>(options: FormDraftOptions<T>): FormDraft<T> {
  const { form, recordId, isShared, fromRecord, dependsOn, expire, isWriteOnly, declaredAt } = options;
  const { merge = mergeFields, compareBy = (value) => value } = options;
  const minuteClock = inject(MinuteClockService);
  const formDrafts = inject(FormDraftsService);
  const key = formDrafts.storageKey(form, recordId, isShared);
  const stored = formDrafts.read<T>(key);
  const restored = stored && withNewFields(stored, untracked(fromRecord));
  const isSame = (one: T, other: T) => isEquivalent(compareBy(one), compareBy(other));

  const recorded = computed(fromRecord);
  const conflictsWith = (remote: T, { value, base, unconfirmed = base }: DraftState<T>) =>
    base !== undefined && ![value, base, unconfirmed].some((version) => isSame(version!, remote));
  const state = linkedSignal({
    source: () => ({ recorded: recorded(), dependsOn: dependsOn?.(), now: minuteClock.now() }),
    computation: ({ recorded, dependsOn }, last): DraftState<T> => {
      const before: DraftState<T> = formDrafts.latest(
        last?.value ??
          restored ?? { value: recorded, declaredAt: timeOf(untracked(() => declaredAt?.())) ?? Date.now() },
      );
      // If the record hasn't been reloaded since, `base` is newer: it may be the user's own save.
      const remote = last && last.source.recorded === recorded ? before.base! : recorded;
      const { base = remote, unconfirmed } = before;
      const hasConflict = conflictsWith(remote, before);
      // What was sent without a response may have been applied, and others may have changed more since.
      const wasApplied = unconfirmed !== undefined && isSame(merge(unconfirmed, base, remote), remote);
      const value = hasConflict ? merge(before.value, wasApplied ? unconfirmed : base, remote) : before.value;
      // While one side is unknown, they count as the same.
      const hasDependencyChanged = !isEquivalent(
        before.dependsOn ?? dependsOn,
        dependsOn ?? before.dependsOn,
      );
      const isExpired = minuteClock.isExpired(before.declaredAt ?? 0);
      const mustExpire = hasDependencyChanged || isExpired || !isSame(value, before.value);
      return {
        value: expire && mustExpire ? expire(value, unconfirmed) : value,
        base: remote,
        // The record has changed in other ways since, so it can't show any more whether that attempt was applied.
        unconfirmed: hasConflict || hasDependencyChanged ? undefined : unconfirmed,
        hasRemoteChanges: (hasConflict || !!before.hasRemoteChanges) && !isSame(value, remote),
        dependsOn: dependsOn ?? before.dependsOn,
        ...agesAfterCheck(before, { isExpired, isRemoved: mustExpire }),
      };
    },
  });
  // Declarations count from when the form was opened, even if nothing reads it before they expire.
  untracked(state);
  const persist = () => formDrafts.write(key, untracked(state));
  const change = (changed: Partial<DraftState<T>>) => {
    state.update((before) => untracked(() => formDrafts.latest({ ...before, ...changed })));
    persist();
  };

  const content = linkedSignal(() => state().value);
  content.set = (value) => change({ value, ...agesAfterChange(untracked(state), value, expire) });
  content.update = (changed) => content.set(changed(untracked(content)));
  const discard = () => formDrafts.remove(key);

  const isUnconfirmed = computed(() => {
    const { unconfirmed } = state();
    return unconfirmed !== undefined && isSame(content(), unconfirmed);
  });
  const trackChanges = () => {
    const shown = untracked(state);
    const wasSent = untracked(isUnconfirmed);
    return () => {
      const { base, dependsOn } = untracked(state);
      // The stored draft follows the record, too.
      if (formDrafts.read(key)) persist();
      return {
        isSaved: isWriteOnly ? wasSent : isSame(shown.value, base!),
        hasConflict: !isEquivalent(shown.dependsOn, dependsOn) || conflictsWith(base!, shown),
      };
    };
  };

  const hasNewConflict =
    !!restored && conflictsWith(untracked(recorded), restored) && !!untracked(state).hasRemoteChanges;
  const announce = (reason: string) =>
    void inject(ToastsService).information(`${reason} Your entries are kept. Please check them.`);
  if (hasNewConflict) {
    announce('This has changed since you started.');
    persist();
  }
  const withoutDeclarations = (value: T) => (expire ? expire(value) : value);
  const announceCorrection = () => {
    const { value, base } = untracked(state);
    const isResumed = !isSame(withoutDeclarations(value), withoutDeclarations(base!));
    if (isResumed && !hasNewConflict) announce('You started this correction earlier.');
  };
  formDrafts.registerOpenForm(discard, content);
  return Object.assign(content, {
    patch: (changed: Partial<T>) => content.update((before) => ({ ...before, ...changed })),
    discard,
    announceCorrection,
    trackChanges,
    isDirty: computed(() => !isSame(content(), state().base!)),
    hasRemoteChanges: computed(() => !!state().hasRemoteChanges),
    isUnconfirmed,
    markSent: () => change({ unconfirmed: untracked(content) }),
    confirmSent: () => {
      const { base, unconfirmed = base } = untracked(state);
      change({ unconfirmed: undefined, base: unconfirmed });
    },
    clearUnconfirmed: () => change({ unconfirmed: undefined }),
  });
}

/** Adds the fields that the form has had since an earlier version of the app stored the draft; they are merged like all others. */
function withNewFields<T>(draft: DraftState<T>, initial: T): DraftState<T> {
  if (!isForm(initial)) return draft;
  const isEmpty = ([, value]: [string, unknown]) => !value || isEquivalent(value, undefined);
  const empty = Object.fromEntries(Object.entries(initial as object).filter(isEmpty));
  const complete = <V>(version: V) => (isForm(version) ? { ...empty, ...version } : version);
  const { value, base, unconfirmed } = draft;
  return { ...draft, value: complete(value), base: complete(base), unconfirmed: complete(unconfirmed) };
}
