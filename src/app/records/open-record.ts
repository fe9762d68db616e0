import { DestroyRef, type Signal, computed, inject, linkedSignal, untracked } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { Failure, GivenUp, SessionEnded, UserError } from '../core/api/failure';
import { PATIENCE, inTime, orNoAnswer } from '../core/api/once';
import { same } from '../core/merging';
import type { Sent } from '../core/ui/entries';
import { type Load, load } from '../core/ui/load';
import { ToastsService } from '../core/ui/toasts.service';
import { type Section, changesBetween, saidIn, warningsIn } from './section';

/** A request that changes the record: a saved form or a decision. */
export interface Act<T = unknown> {
  send: () => Promise<unknown>;
  /** Whether the record shows its result, as far as the form's entries don't tell. Without both, that is unknown. */
  isDone?(record: T): boolean | Promise<boolean>;
  /** The draft that is sent. */
  form?: Sent;
  /** What else in the record the user relies on. Without a form, that is all that people read in it. */
  about?(record?: T): unknown;
  /** The record as the screen showed it at the tap, if a question has covered it since. */
  seen?: T;
}

/** Whether the record shows the result of a request. */
type Trace = 'there' | 'missing' | 'unknown';

/** The record that the address names by its id. The frame of a module provides it for all its screens. */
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
  /** Aborts an `asSeen` that is still reloading the record. */
  private giveUp?: () => void;
  /** What people read in the record, and decide on. */
  readonly content = computed(() => this.contentOf(this.latest()), { equal: same });
  /** What is wrong in it. It is repeated where the user decides. */
  readonly warnings = computed(() => warningsIn(this.tell(this.present)));

  constructor(readonly id: Signal<string | undefined>) {
    this.loaded = load(id, (id, before) => this.read(id, before), {
      isLive: true,
      refreshing: (refresh) => this.refreshInBackground(refresh),
    });
  }

  /** Loads the record; `before` is what was loaded last. */
  protected abstract read(id: string, before?: T): Promise<T>;

  /** What people read in the record, its status first. Conflicts are found and named by this. */
  protected abstract tell(record: T): Section[];

  private contentOf(record?: T): Section[] {
    return record ? saidIn(this.tell(record)) : [];
  }

  /** The record as it was loaded last, for screens that open once it is there. Their forms follow it. */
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
   * Sends a decision, or a form that others can change, unless the record has changed since the screen showed it. For that it
   * is reloaded first. On a conflict nothing is sent: the screen shows the changes, the draft is kept, and the user submits
   * again. If the record has come to show the result since it was loaded last, or since an attempt without a response, the
   * request counts as done.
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
   * Sends at once, without reloading the record: for stopping work. After a timeout the user can send it again. Aborts an
   * `asSeen` that is still reloading the record.
   */
  act(act: Act<T>): Promise<void> {
    this.giveUp?.();
    const tried = this.attempt({ ...act, send: () => orNoAnswer(act.send(), PATIENCE) });
    // After a failure, the record is reloaded: that gets a little more time.
    return orNoAnswer(tried, PATIENCE + 2000).catch((thrown) => {
      // The end of the session must not hide that nobody knows whether work is stopped.
      throw thrown instanceof SessionEnded ? new Failure(0, '') : thrown;
    });
  }

  /**
   * Sends the request. If it fails, reloads the record, because the server may have applied it anyway. That counts as success
   * unless the record may have shown the same result `before`.
   */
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
      // Without a refusal, the request may still arrive, unless the record shows its result.
      const isRefused = !!after && failure instanceof Failure && failure.isRefusal;
      if (isUnsent || isDone || isRefused || before !== 'missing') form?.answered(false);
      if (isDone) return;
      throw failure;
    }
    form?.answered(true);
  }

  /** Remembers what is entered and on screen. The returned function compares the latest record with that. */
  private comparison({ form, isDone, about, seen = this.latest() }: Act<T>) {
    const standsOn = about ?? (form ? () => undefined : (record?: T) => this.contentOf(record));
    const compare = form?.comparison() ?? (() => ({ isSaved: !!isDone, isNews: false }));
    const shown = standsOn(seen);
    return async () => {
      const { isSaved, isNews } = compare();
      const record = this.latest();
      const isThere = isSaved && !!record && (!isDone || (await inTime(isDone(record))));
      const trace: Trace = isThere === undefined ? 'unknown' : isThere ? 'there' : 'missing';
      return { trace, isNews: isNews || !same(standsOn(record), shown) };
    };
  }

  /** Opens another step of the same record: by its name in this frame, or by its whole address in another one. */
  async goOn(step: string): Promise<void> {
    const relativeTo = this.frame;
    await this.router.navigate([step], { relativeTo, queryParamsHandling: 'preserve', replaceUrl: true });
  }
}
