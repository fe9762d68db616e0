import {
  DestroyRef,
  type Signal,
  type WritableSignal,
  computed,
  inject,
  linkedSignal,
  untracked,
} from '@angular/core';
import { merged, same, unmixed } from '../merging';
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
  /** How it takes in what others have changed, where that isn't one member after the other. */
  merge?: typeof merged<T>;
  /** It is one measurement: nobody's values ever stand among another's. */
  isWhole?: boolean;
  /** On what else of the record he builds; nothing while that isn't known. */
  state?: () => unknown;
  /**
   * What stays once that, what it began with, or the day has moved on. Notes, readings and photos do; what somebody has
   * read, checked or seen is declared anew. `tried` is what was sent without an answer, and is in the record now.
   */
  anew?: (entered: T, tried?: T) => T;
}

/** How the record stands to what somebody has entered, or wants to decide. */
export interface Stand {
  /** It holds just that. */
  isMine: boolean;
  /** It is as he knows it: as it was shown to him, or as he has sent it himself. */
  isKnown: boolean;
}

/** What `OpenRecord` needs to know of a form that is saved. */
export interface Versions {
  /** Called before the record is read again, it gives how that stands afterwards. */
  look(): () => Stand;
  /** It is on its way; and then whether the record has it, as soon as anybody knows. */
  sending(): void;
  answered(isAccepted: boolean): void;
}

/** The entries of a form; a signal like any other. */
export interface Entries<T> extends WritableSignal<T>, Versions {
  /** Changes some of its members. */
  readonly enter: (changed: Partial<T>) => void;
  /** The record doesn't hold just this: it is dirty. */
  readonly isChanged: Signal<boolean>;
  /** Somebody else has recorded the same since it began: sent, it takes the other's place. Only where it `isWhole`. */
  readonly isOvertaken: Signal<boolean>;
  /** It was sent as it is, and nobody knows what became of that. */
  readonly isUnanswered: Signal<boolean>;
  /** The record needs it no longer, or somebody has given it up: the phone forgets it. */
  forget(): void;
}

/** What the record says to a form. */
interface Ground<T> {
  began: T;
  state?: unknown;
  day: string;
}

/**
 * What is entered in a form. The phone keeps every change for this person and this record until it was sent: a page that
 * is dropped while the camera is open, an ended session or somebody else's sign-in cost nothing. Where the record moves
 * on meanwhile, the form follows by a three-way merge: what was entered stays, all else is as others have left it.
 *
 *     protected readonly test = entries({
 *       form: 'gas-test',
 *       record: this.open.record._id,
 *       begin: () => partsOf(this.open.record).form_segment_agt ?? {},
 *     });
 */
export function entries<T>(options: EntriesOf<T>): Entries<T> {
  const {
    form,
    record,
    isAnybodys,
    begin,
    isWhole,
    merge = isWhole ? unmixed : merged,
    state,
    anew,
  } = options;
  const { says = (entered) => entered } = options;
  const unsent = inject(UnsentService);
  const key = unsent.keyOf(form, record, isAnybodys);
  const kept = unsent.read<T>(key);
  const saySame = (one: T, other: T) => same(says(one), says(other));

  const ground = computed((): Ground<T> => ({ began: begin(), state: state?.(), day: unsent.today() }), {
    equal: same,
  });
  /** Somebody else has left the record otherwise than it was when this was entered, or sent. */
  const isNews = ({ entries: entered, began = entered, tried = entered }: Kept<T>, now: T) =>
    ![entered, began, tried].some((known) => saySame(known, now));
  const follow = (now: Ground<T>, held: Kept<T>): Kept<T> => {
    const { entries: before, began: read = now.began, tried } = held;
    // What he has sent without an answer he knows, too, once it is in the record.
    const isIn = tried !== undefined && saySame(merge(tried, read, now.began), now.began);
    const began = isIn ? tried : read;
    const entered = isNews(held, now.began) ? merge(before, began, now.began) : before;
    // What nobody can tell now is compared once somebody can.
    const known = now.state ?? held.state;
    const hasMovedOn =
      !saySame(entered, before) ||
      held.day !== now.day ||
      (held.state !== undefined && !same(held.state, known));
    return {
      entries: anew && hasMovedOn ? anew(entered, isIn ? tried : undefined) : entered,
      began: isWhole && !saySame(entered, now.began) ? began : now.began,
      tried: isIn ? undefined : tried,
      state: known,
      day: now.day,
    };
  };
  const held = linkedSignal<Ground<T>, Kept<T>>({
    source: ground,
    computation: (now, last) => {
      if (!last) return kept ? follow(now, kept) : { ...now, entries: now.began };
      // What was read before his last save says nothing against that.
      const isOld = saySame(last.source.began, now.began);
      return follow(isOld ? { ...now, began: last.value.began! } : now, last.value);
    },
  });
  // It is of the day on which it was opened, also where nobody looks at it before the next.
  untracked(held);
  const keep = () => unsent.write(key, untracked(held));
  const change = (changed: Partial<Kept<T>>) => {
    held.update((held) => ({ ...held, ...changed }));
    keep();
  };

  const value = linkedSignal(() => held().entries);
  value.set = (entries) => change({ entries });
  value.update = (changed) => value.set(changed(untracked(value)));
  const enter = (changed: Partial<T>) => value.update((entered) => ({ ...entered, ...changed }));
  const isChanged = computed(() => !saySame(value(), ground().began));
  const forget = () => unsent.remove(key);

  const look = () => {
    const mine = untracked(value);
    const { began, tried = began } = untracked(held);
    const seen = untracked(ground);
    return () => {
      const now = untracked(ground);
      if (unsent.read(key)) keep();
      const known = [seen.began, began, tried] as T[];
      return {
        isMine: saySame(mine, now.began),
        isKnown: same(seen.state, now.state) && known.some((version) => saySame(version, now.began)),
      };
    };
  };

  if (kept?.began !== undefined && isNews(kept, untracked(ground).began)) {
    const news = 'This was changed meanwhile. What you entered is kept: please look through it.';
    if (!saySame(kept.entries, kept.began)) void inject(ToastsService).information(news);
    keep();
  }
  inject(DestroyRef).onDestroy(unsent.opened(forget));
  return Object.assign(value, {
    enter,
    isChanged,
    isOvertaken: computed(() => isChanged() && !saySame(held().began!, ground().began)),
    isUnanswered: computed(() => !!held().tried && saySame(value(), held().tried!)),
    forget,
    look,
    sending: () => change({ tried: untracked(value) }),
    answered: (isAccepted: boolean) => {
      const { began, tried = began } = untracked(held);
      change({ tried: undefined, began: isAccepted ? tried : began });
    },
  });
}
