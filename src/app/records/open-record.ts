import { DestroyRef, type Signal, computed, inject, linkedSignal, untracked } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { Failure, GivenUp, SessionEnded, UserError } from '../core/api/failure';
import { PATIENCE, inTime, orNoAnswer } from '../core/api/once';
import { same } from '../core/merging';
import type { Sent } from '../core/ui/entries';
import { type Load, load } from '../core/ui/load';
import { ToastsService } from '../core/ui/toasts.service';
import { type Section, changesBetween, saidIn, warningsIn } from './section';

/** What somebody does about a record: he saves a form, or decides on it. */
export interface Act<T = unknown> {
  send: () => Promise<unknown>;
  /** The record shows that it was done, as far as the form's own entries don't tell. Without both, nobody can tell. */
  isDone?(record: T): boolean | Promise<boolean>;
  /** What he has entered. */
  form?: Sent;
  /** On what else of the record he stands. Where there is no form, that is all that it says. */
  about?(record?: T): unknown;
  /** The record as his screen showed it at his tap, where a question has covered that since. */
  seen?: T;
}

/** Whether the record shows that something was done. */
type Trace = 'there' | 'missing' | 'unknown';

/**
 * The record that the address names by its id: for the frame of a module and for all screens in it, so that each acts on
 * what is on screen.
 */
export abstract class OpenRecord<T = unknown> {
  protected readonly frame = inject(ActivatedRoute);
  private readonly router = inject(Router);
  private readonly toasts = inject(ToastsService);
  readonly loaded: Load<T>;
  private readonly latest = linkedSignal<T | undefined, T | undefined>({
    source: () => this.loaded.value(),
    computation: (now, before) => now ?? before?.value,
  });
  private readonly openForms = new Set<Sent>();
  /** Ends the look before what he was about to do. */
  private giveUp?: () => void;
  /** What people read in it, and decide on. */
  readonly content = computed(() => this.contentOf(this.latest()), { equal: same });
  /** What is wrong in it: whoever decides on it reads that again there. */
  readonly warnings = computed(() => warningsIn(this.tell(this.present)));

  constructor(readonly id: Signal<string | undefined>) {
    this.loaded = load(id, (id, before) => this.read(id, before), {
      isLive: true,
      refreshing: (refresh) => this.refreshInBackground(refresh),
    });
  }

  /** Loads the record; `before` is what was loaded last. */
  protected abstract read(id: string, before?: T): Promise<T>;

  /** What the record says, its status first: by this, people learn what others have changed. */
  protected abstract tell(record: T): Section[];

  private contentOf(record?: T): Section[] {
    return record ? saidIn(this.tell(record)) : [];
  }

  /** As it was read last, for screens that open once it is there. What they enter on it follows it. */
  get present(): T {
    return this.latest()!;
  }

  /** Reloads the record. Until the response has come, and if it never comes, the screen shows the old one. */
  refresh(): Promise<void> {
    return this.loaded.refresh();
  }

  /**
   * Call this for a form about the record. While it is open, the user is told what a background refresh has changed under it:
   * the form may have lost a choice for that, or taken in what a colleague has entered.
   */
  watch(form: Sent): void {
    this.openForms.add(form);
    inject(DestroyRef).onDestroy(() => this.openForms.delete(form));
  }

  private async refreshInBackground(refresh: () => Promise<void>): Promise<void> {
    const content = untracked(this.content);
    // What is being sent changes the record, too.
    const forms = [...this.openForms].filter((form) => !untracked(form.isUnanswered));
    const comparisons = forms.map((form) => form.comparison());
    await refresh();
    if (!comparisons.some((compare) => compare().isNews)) return;
    const changes = changesBetween(content, this.content());
    void this.toasts.information(`This has changed${changes && `: ${changes}`}. Check it before you go on.`);
  }

  /**
   * Around each decision on the record, and each save over what others can change: the record is read again, and held
   * against what was on his screen at the tap. What it has come to show since he read it last, or since a try of his that
   * nobody has answered, is done. As he knows it: sent. All else is news: nothing is sent, the screen shows it, what he
   * entered stays, and he taps once more.
   */
  async asSeen(act: Act<T>): Promise<void> {
    const wasShown = !!this.loaded.value();
    const content = this.contentOf(act.seen ?? this.latest());
    const isTriedAgain = !!act.form?.isUnanswered();
    const compare = this.comparison(act);
    const before = isTriedAgain ? 'missing' : (await compare()).trace;
    const givenUp = new Promise<never>((_, end) => (this.giveUp = () => end(new GivenUp())));
    await Promise.race([this.refresh(), givenUp]);
    const { trace, isNews } = await compare();
    if (before === 'missing' && trace === 'there') return act.form?.answered(false);
    if (!isNews) return this.attempt(act, trace);
    const changes = changesBetween(content, this.content());
    const news = wasShown ? `was changed meanwhile${changes && `: ${changes}`}` : 'can be shown only now';
    const sent = isTriedAgain ? 'What you sent last may be in it' : 'Nothing was sent';
    throw new UserError(`This ${news}. ${sent}: look through it first.`);
  }

  /**
   * The same without a look before it: stopping work waits for none, and not for long until it can be ordered again. What he
   * was about to do before isn't sent any more.
   */
  act(act: Act<T>): Promise<void> {
    this.giveUp?.();
    const tried = this.attempt({ ...act, send: () => orNoAnswer(act.send(), PATIENCE) });
    // What became of it is looked for a little longer.
    return orNoAnswer(tried, PATIENCE + 2000).catch((thrown) => {
      // The end of the session must not hide that nobody knows whether work is stopped.
      throw thrown instanceof SessionEnded ? new Failure(0, '') : thrown;
    });
  }

  /** A try proves nothing, be it lost or refused: the record tells, unless it may have shown before what he wants. */
  private async attempt(act: Act<T>, before: Trace = 'missing'): Promise<void> {
    const { form } = act;
    form?.sending();
    const compare = this.comparison(act);
    try {
      await act.send();
    } catch (failure) {
      // The user can't reload the record any more: the draft stays unconfirmed.
      if (failure instanceof SessionEnded) throw failure;
      // What the client itself refuses was never sent.
      const isUnsent = failure instanceof UserError;
      const check = () => inTime(this.refresh().then(compare)).catch(() => undefined);
      const after = isUnsent ? undefined : await check();
      const isDone = before === 'missing' && after?.trace === 'there';
      // What nobody has refused may still arrive, unless the record tells; of two saves, one may be in.
      const isRefused = !!after && failure instanceof Failure && failure.isRefusal;
      if (isUnsent || isDone || isRefused || before !== 'missing') form?.answered(false);
      if (isDone) return;
      throw failure;
    }
    form?.answered(true);
  }

  /** Notes what he has entered and what his screen shows, and compares the record with that at any time after. */
  private comparison({ form, isDone, about, seen = this.latest() }: Act<T>) {
    const standsOn = about ?? (form ? () => undefined : (record?: T) => this.contentOf(record));
    const compare = form?.comparison() ?? (() => ({ isSaved: !!isDone, isNews: false }));
    const shown = standsOn(seen);
    return async () => {
      const { isSaved, isNews } = compare();
      const record = this.latest();
      // Nobody waits long for this to decide.
      const isThere = isSaved && !!record && (!isDone || (await inTime(isDone(record))));
      const trace: Trace = isThere === undefined ? 'unknown' : isThere ? 'there' : 'missing';
      return { trace, isNews: isNews || !same(standsOn(record), shown) };
    };
  }

  /** To another step of the same record, by its name in this frame or, in another one, by its whole address. */
  async goOn(step: string): Promise<void> {
    const relativeTo = this.frame;
    await this.router.navigate([step], { relativeTo, queryParamsHandling: 'preserve', replaceUrl: true });
  }
}
