import { type Signal, type WritableSignal, computed, inject, linkedSignal, untracked } from '@angular/core';
import { isForm, merged, same } from '../merging';
import { type Kept, UnsentService } from '../session/unsent.service';
import { ToastsService } from './toasts.service';

interface EntriesOf<T> {
  /** Its name, and the id of the record that it is about. Two steps of one form have the same. */
  form: string;
  record: string;
  /** Whoever has the phone goes on with it: it goes from hand to hand. */
  isAnybodys?: boolean;
  /** The form as it opens for the first time, with what the record holds by now. */
  begin: () => T;
  /** What it says, where that isn't all: only this is compared, whatever else a server notes beside it. */
  says?: (entered: T) => unknown;
  /** The record never gives back what was sent: it shows only how it stands since. */
  isNeverShown?: boolean;
  /** How it takes in what others have changed, where not member by member: a measurement is `mergedAsOne`. */
  merge?: typeof merged<T>;
  /** On what else of the record he builds; nothing while that isn't known. */
  state?: () => unknown;
  /**
   * What stays once that, or what it began with, has changed, or once its declarations have expired. Notes, readings and
   * photos do; what the user has read, checked or seen is declared again. `tried` is what was sent last without a response.
   */
  anew?: (entered: T, tried?: T) => T;
}

/** How the record stands to what somebody has entered. */
interface Stand {
  /** It says just that. */
  isSaved: boolean;
  /** It says what he has neither entered, nor seen, nor sent: it is somebody else's. */
  isNews: boolean;
}

/** What `OpenRecord` needs to know of a form that is saved. */
export interface Sent {
  /** His last try was just this, and nobody knows what became of it. */
  readonly isUnanswered: Signal<boolean>;
  /** Notes what he has entered, and compares the record with that at any time after. */
  comparison(): () => Stand;
  /** It is on its way; then nobody waits for an answer any more: the server has accepted it, or else the record tells. */
  sending(): void;
  answered(isAccepted: boolean): void;
}

/** The entries of a form; a signal like any other. */
export interface Entries<T> extends WritableSignal<T>, Sent {
  /** Changes some of its members. */
  readonly enter: (changed: Partial<T>) => void;
  /** The record doesn't hold just this: it is dirty. */
  readonly isChanged: Signal<boolean>;
  /** Somebody else has recorded something else since it began: sent, it takes the place of that. */
  readonly isOvertaken: Signal<boolean>;
  /** The record needs it no longer, or somebody has given it up: the phone forgets it. */
  forget(): void;
}

/**
 * What is entered in a form. The phone keeps every change for this person and this record until it was sent: a page that
 * is dropped while the camera is open, an ended session or somebody else's sign-in cost nothing. Where the record moves
 * on meanwhile, the form follows: what he changed stays, all else is as others have left it.
 *
 *     protected readonly test = entries({
 *       form: 'gas-test',
 *       record: this.open.record._id,
 *       begin: () => partsOf(this.open.record).form_segment_agt ?? {},
 *     });
 */
export function entries<T>(options: EntriesOf<T>): Entries<T> {
  const { form, record, isAnybodys, begin, state, anew, isNeverShown } = options;
  const { merge = merged, says = (entered) => entered } = options;
  const unsent = inject(UnsentService);
  const key = unsent.keyOf(form, record, isAnybodys);
  const stored = unsent.read<T>(key);
  const kept = stored && withNewFields(stored, untracked(begin));
  const saySame = (one: T, other: T) => same(says(one), says(other));

  const recorded = computed(begin);
  const isNewsTo = ({ entries: entered, known, tried = known }: Kept<T>, now: T) =>
    known !== undefined && ![entered, known, tried].some((version) => saySame(version!, now));
  const held = linkedSignal({
    source: () => ({ recorded: recorded(), state: state?.(), now: unsent.now() }),
    computation: ({ recorded, state }, last): Kept<T> => {
      const before: Kept<T> = unsent.latest(
        last?.value ?? kept ?? { entries: recorded, declaredAt: Date.now() },
      );
      // What was read before his last save says nothing against that.
      const now = last && last.source.recorded === recorded ? before.known! : recorded;
      const { known = now, tried } = before;
      const isNews = isNewsTo(before, now);
      // What he has sent without an answer may have arrived, and others have changed more since.
      const hasArrived = tried !== undefined && saySame(merge(tried, known, now), now);
      const entered = isNews ? merge(before.entries, hasArrived ? tried : known, now) : before.entries;
      // What nobody can tell now is compared once somebody can.
      const hasMovedOn = !same(before.state ?? state, state ?? before.state);
      // Without any date, a draft of an earlier version has expired.
      const declaredAt = before.declaredAt ?? (Date.parse(before.day ?? '') || 0);
      const isExpired = unsent.isExpired(declaredAt);
      const isOld = hasMovedOn || isExpired || !saySame(entered, before.entries);
      return {
        entries: anew && isOld ? anew(entered, tried) : entered,
        known: now,
        // What came of it before says nothing about how the record stands from now on.
        tried: isNews || hasMovedOn ? undefined : tried,
        isOvertaken: (isNews || !!before.isOvertaken) && !saySame(entered, now),
        state: state ?? before.state,
        declaredAt: isExpired ? Date.now() : declaredAt,
      };
    },
  });
  // Declarations count from when the form was opened, even if nothing reads it before they expire.
  untracked(held);
  const keep = () => unsent.write(key, untracked(held));
  const change = (changed: Partial<Kept<T>>) => {
    held.update((before) => untracked(() => unsent.latest({ ...before, ...changed })));
    keep();
  };

  const value = linkedSignal(() => held().entries);
  value.set = (entries) => {
    const before = untracked(held).entries;
    // A screen may be open for hours before anything is declared on it.
    const isFirstDeclaration = anew && saySame(anew(before), before);
    change({ entries, ...(isFirstDeclaration && { declaredAt: Date.now() }) });
  };
  value.update = (changed) => value.set(changed(untracked(value)));
  const forget = () => unsent.remove(key);

  const isUnanswered = computed(() => held().tried !== undefined && saySame(value(), held().tried!));
  const comparison = () => {
    const seen = untracked(held);
    const isSent = untracked(isUnanswered);
    return () => {
      const { known, state } = untracked(held);
      // What is kept follows the record, too.
      if (unsent.read(key)) keep();
      return {
        isSaved: isNeverShown ? isSent : saySame(seen.entries, known!),
        isNews: !same(seen.state, state) || isNewsTo(seen, known!),
      };
    };
  };

  if (kept && isNewsTo(kept, untracked(recorded)) && untracked(held).isOvertaken) {
    const news = 'This was changed meanwhile. What you entered is kept: please look through it.';
    void inject(ToastsService).information(news);
    keep();
  }
  unsent.opened(forget, value);
  return Object.assign(value, {
    enter: (changed: Partial<T>) => value.update((entered) => ({ ...entered, ...changed })),
    forget,
    comparison,
    isChanged: computed(() => !saySame(value(), held().known!)),
    isOvertaken: computed(() => !!held().isOvertaken),
    isUnanswered,
    sending: () => change({ tried: untracked(value) }),
    answered: (isAccepted: boolean) => {
      const { known, tried = known } = untracked(held);
      change({ tried: undefined, known: isAccepted ? tried : known });
    },
  });
}

/** A draft of an earlier version, with the fields that the form has had since. What the record holds in them is merged. */
function withNewFields<T>(draft: Kept<T>, initial: T): Kept<T> {
  if (!isForm(initial)) return draft;
  const isEmpty = ([, value]: [string, unknown]) => !value || same(value, undefined);
  const empty = Object.fromEntries(Object.entries(initial as object).filter(isEmpty));
  const complete = <V>(version: V) => (isForm(version) ? { ...empty, ...version } : version);
  const { entries, known, tried } = draft;
  return { ...draft, entries: complete(entries), known: complete(known), tried: complete(tried) };
}
