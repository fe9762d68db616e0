import {
  DestroyRef,
  type Signal,
  type WritableSignal,
  computed,
  effect,
  inject,
  linkedSignal,
  untracked,
} from '@angular/core';
import { merged, same } from '../merging';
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
  /** How it takes in what others have changed, where that isn't one member after the other. */
  merge?: typeof merged<T>;
  /** What the record is told of it, where that isn't all. */
  told?: (entered: T) => unknown;
  /** What somebody vouches for in it, beside what it begins with; nothing while that isn't known. */
  state?: () => unknown;
  /**
   * What stays once that, or the day, has moved on. Notes, readings and photos do; what somebody has read, checked or
   * seen is declared anew.
   */
  anew?: (entered: T) => T;
}

/** The entries of a form; a signal like any other. */
export interface Entries<T> extends WritableSignal<T> {
  /** Changes some of its members. */
  readonly enter: (changed: Partial<T>) => void;
  /** The record doesn't hold just this. */
  readonly isChanged: Signal<boolean>;
  /** Others have changed the record since this form began: who sends his own has to see theirs. */
  readonly isOvertaken: Signal<boolean>;
  /** It is being sent. Where its answer gets lost, the record may hold it: that takes back nothing entered since. */
  sending(): void;
  /** The record holds it, or somebody has given it up: the phone needs to keep it no longer. */
  sent(): void;
}

/** On what somebody enters something. */
interface Ground<T> {
  began: T;
  state?: unknown;
  day: string;
}

/**
 * What is entered in a form. The phone keeps every change for this person and this record until it was sent: a page that
 * is dropped while the camera is open, an ended session or somebody else's sign-in cost nothing. Where the record moves
 * on meanwhile, the form follows: what was entered stays, all else is as others have left it.
 *
 *     protected readonly test = entries({
 *       form: 'gas-test',
 *       record: this.open.record._id,
 *       begin: () => partsOf(this.open.record).form_segment_agt ?? {},
 *     });
 */
export function entries<T>(options: EntriesOf<T>): Entries<T> {
  const { form, record, isAnybodys, begin, merge = merged, state, anew } = options;
  const { told = (entered) => entered } = options;
  const unsent = inject(UnsentService);
  const key = unsent.keyOf(form, record, isAnybodys);
  const kept = unsent.read<T>(key);

  const ground = linkedSignal<Ground<T>, Ground<T>>({
    source: () => ({ began: begin(), state: state?.(), day: unsent.today() }),
    // What nobody can tell now is compared once somebody can.
    computation: (now, last) => ({ ...now, state: now.state ?? (last ? last.value : kept)?.state }),
    equal: same,
  });
  let tried = kept?.tried;
  /** Nobody else has said this. */
  const isOwn = (now: T, entered: T) => [entered, tried ?? entered].some((own) => same(told(own), told(now)));
  const follow = (now: Ground<T>, last: Omit<Kept<T>, 'keptAt'>) => {
    const { entries: before, began } = last;
    const entered = isOwn(now.began, before) ? before : merge(before, began as T, now.began);
    const isKnown = last.state !== undefined && now.state !== undefined;
    const hasMovedOn = !same(entered, before) || (isKnown && !same(last.state, now.state));
    return anew && (hasMovedOn || last.day !== now.day) ? anew(entered) : entered;
  };
  const value = linkedSignal<Ground<T>, T>({
    source: ground,
    computation: (now, last) => {
      if (last) return follow(now, { entries: last.value, ...last.source });
      return kept ? follow(now, kept) : now.began;
    },
  });

  const show = value.set.bind(value);
  const first = kept?.first ?? kept?.began ?? untracked(ground).began;
  const keep = () => unsent.write(key, { entries: untracked(value), tried, first, ...untracked(ground) });
  value.set = (entered) => {
    show(entered);
    keep();
  };
  value.update = (change) => value.set(change(untracked(value)));
  const enter = (changed: Partial<T>) => value.update((entered) => ({ ...entered, ...changed }));
  const sending = () => {
    tried = untracked(value);
    keep();
  };
  const sent = () => unsent.remove(key);

  const now = untracked(ground).began;
  if (kept && !same(kept.began, now) && !isOwn(now, kept.entries)) {
    const news = 'This was changed meanwhile. What you entered is kept: please look through it.';
    void inject(ToastsService).information(news);
  }
  // What is kept follows the record, too.
  effect(() => {
    ground();
    if (unsent.read(key)) keep();
  });
  inject(DestroyRef).onDestroy(unsent.opened(sent));
  const isChanged = computed(() => !same(told(value()), told(ground().began)));
  const isOvertaken = computed(() => !same(first, ground().began) && !isOwn(ground().began, value()));
  return Object.assign(value, { enter, isChanged, isOvertaken, sending, sent });
}
