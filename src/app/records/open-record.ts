import { DestroyRef, type Signal, computed, inject, linkedSignal, untracked } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { Aborted, Failure, SessionEnded, UserError } from '../core/api/failure';
import { START_STOP_TIMEOUT, bestEffort, withTimeout } from '../core/api/timeouts';
import { isEquivalent } from '../core/merging';
import type { SubmittableDraft } from '../core/ui/form-draft';
import { type Loadable, loadable } from '../core/ui/loadable';
import { ToastsService } from '../core/ui/toasts.service';
import { type Section, changesBetween, comparableSections, warningsIn } from './section';

/*
 * The server has no versions, so the client detects conflicts itself: it reloads the record, compares it with what the screen
 * showed, and sends only if nothing has changed. A short gap between check and save remains.
 *
 * - Two users save the same record: the second one's `submit` finds the first one's changes. Nothing is sent; the screen shows
 *   what has changed, the draft takes it in, and the user submits again.
 * - The response to a request is lost: the record is reloaded. If it shows the result, the request counts as done. Otherwise
 *   the user sees the error, and the request may still arrive: the draft stays `isUnconfirmed`, and the next `submit` looks for
 *   the result before it sends anything.
 * - The app is killed meanwhile: the phone has stored the draft as unconfirmed, so the next `submit` does the same.
 */

/** A request that changes the record: a saved form or a decision. */
export interface Submission<T = unknown> {
  send: () => Promise<unknown>;
  /** Whether the record shows the result. If there is a `draft`, the record also has to contain that. */
  isDone?(record: T): boolean | Promise<boolean>;
  /** The draft that is sent. */
  draft?: SubmittableDraft;
  /** What else in the record the user relies on. Without a draft, that is by default everything that the screen shows of it. */
  dependsOn?(record?: T): unknown;
  /** The record as the screen showed it at the tap, if a question has covered it since. */
  shown?: T;
}

/** Whether the record shows the result of a request. */
type ResultInRecord = 'visible' | 'absent' | 'unknown';

/** The record that the address names by its id. The frame of a module provides it for all its screens. */
export abstract class OpenRecord<T = unknown> {
  protected readonly frame = inject(ActivatedRoute);
  private readonly router = inject(Router);
  private readonly toasts = inject(ToastsService);
  readonly loaded: Loadable<T>;
  private readonly latest = linkedSignal<T | undefined, T | undefined>({
    source: () => this.loaded.value(),
    computation: (loaded, before) => loaded ?? before?.value,
  });
  private readonly openForms = new Set<SubmittableDraft>();
  /** Aborts a `submit` that is still reloading the record. */
  private abortSubmit?: () => void;
  /** What people read in the record, and decide on. */
  readonly content = computed(() => this.contentOf(this.latest()), { equal: isEquivalent });
  /** What is wrong in it. It is repeated where the user decides. */
  readonly warnings = computed(() => warningsIn(this.describe(this.current)));

  constructor(readonly id: Signal<string | undefined>) {
    this.loaded = loadable(id, (id, before) => this.read(id, before), {
      isLive: true,
      name: () => id()!,
      refreshing: (refresh) => this.refreshInBackground(refresh),
    });
  }

  /** Loads the record; `before` is what was loaded last. */
  protected abstract read(id: string, before?: T): Promise<T>;

  /** What people read in the record, its status first. Conflicts are found and named by this. */
  protected abstract describe(record: T): Section[];

  /** Why the user can't try again after a conflict. Empty if that is possible. */
  protected obstacle(): string {
    return '';
  }

  private contentOf(record?: T): Section[] {
    return record ? comparableSections(this.describe(record)) : [];
  }

  /** The record as it was loaded last, for screens that open once it is there. Their forms follow it. */
  get current(): T {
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
  watch(form: SubmittableDraft): void {
    this.openForms.add(form);
    inject(DestroyRef).onDestroy(() => this.openForms.delete(form));
  }

  private async refreshInBackground(refresh: () => Promise<void>): Promise<void> {
    const content = untracked(this.content);
    // What is being sent changes the record, too.
    const forms = [...this.openForms].filter((form) => !untracked(form.isUnconfirmed));
    const comparisons = forms.map((form) => form.trackChanges());
    await refresh();
    if (!comparisons.some((compare) => compare().hasConflict)) return;
    const changes = changesBetween(content, this.content());
    void this.toasts.information(`This has changed${changes && `: ${changes}`}. Check it before you go on.`);
  }

  /**
   * Reloads the record, and sends unless it has changed since the screen showed it. On a conflict, nothing is sent, and the error
   * tells the user what has changed. If the record has come to show the result, since it was loaded last or since an attempt
   * without a response, the request counts as done.
   */
  async submit(submission: Submission<T>): Promise<void> {
    const { draft, shown = this.latest() } = submission;
    const wasLoaded = !!this.loaded.value();
    const shownContent = this.contentOf(shown);
    const isRepeated = !!draft?.isUnconfirmed();
    const compare = this.trackChanges(submission);
    // After an attempt without a response, the result counts as absent before, even if the record shows it already: it is that
    // attempt's result, so nothing is sent again.
    const before = isRepeated ? 'absent' : (await compare()).result;
    const aborted = new Promise<never>((_, reject) => (this.abortSubmit = () => reject(new Aborted())));
    await Promise.race([this.refresh(), aborted]);
    const { result, hasConflict } = await compare();
    if (before === 'absent' && result === 'visible') return draft?.clearUnconfirmed();
    if (!hasConflict) return this.send(submission, result);
    const changes = changesBetween(shownContent, this.content());
    const conflict = wasLoaded ? `This has changed${changes && `: ${changes}`}.` : 'This had not loaded yet.';
    const [outcome, advice] = isRepeated
      ? ['Your last attempt may have gone through.', 'Check it before you try again.']
      : ['Nothing was sent.', 'Check it, then try again.'];
    throw new UserError(`${conflict} ${outcome} ${this.obstacle() || advice}`);
  }

  /**
   * Sends at once, without reloading the record: for stopping work. After a timeout the user can send it again. Aborts a
   * `submit` that is still reloading the record.
   */
  submitUnchecked(submission: Submission<T>): Promise<void> {
    this.abortSubmit?.();
    const send = () => withTimeout(submission.send(), START_STOP_TIMEOUT);
    // After a failure, the record is reloaded: that gets a little more time.
    return withTimeout(this.send({ ...submission, send }), START_STOP_TIMEOUT + 2000).catch((thrown) => {
      // The end of the session must not hide that it is unknown whether work is stopped.
      throw thrown instanceof SessionEnded ? new Failure(0, '') : thrown;
    });
  }

  /**
   * Sends the request. If it fails, reloads the record, because the server may have applied it anyway. That counts as success
   * unless the record may have shown the same result `before`.
   */
  private async send(submission: Submission<T>, before: ResultInRecord = 'absent'): Promise<void> {
    const { draft } = submission;
    // If the record may show this result already, it won't tell later whether this request was applied.
    if (before === 'absent') draft?.markSent();
    else draft?.clearUnconfirmed();
    const compare = this.trackChanges(submission);
    try {
      await submission.send();
    } catch (failure) {
      // The user can't reload the record any more: if the draft was marked as sent, it stays unconfirmed.
      if (failure instanceof SessionEnded) throw failure;
      // What the client itself refuses was never sent.
      const isUnsent = failure instanceof UserError;
      const check = () => bestEffort(this.refresh().then(compare)).catch(() => undefined);
      const after = isUnsent ? undefined : await check();
      const isDone = before === 'absent' && after?.result === 'visible';
      // Without a refusal, the request may still arrive, unless the record shows its result.
      const isRefused = !!after && failure instanceof Failure && failure.isRefusal;
      if (isUnsent || isDone || isRefused) draft?.clearUnconfirmed();
      if (isDone) return;
      throw failure;
    }
    draft?.confirmSent();
  }

  /** Remembers what is entered and on screen. The returned function compares the latest record with that. */
  private trackChanges({ draft, isDone, dependsOn, shown = this.latest() }: Submission<T>) {
    const partOf = dependsOn ?? (draft ? () => undefined : (record?: T) => this.contentOf(record));
    const compareDraft = draft?.trackChanges() ?? (() => ({ isSaved: !!isDone, hasConflict: false }));
    const shownPart = partOf(shown);
    return async () => {
      const { isSaved, hasConflict } = compareDraft();
      const record = this.latest();
      const isVisible = isSaved && !!record && (!isDone || (await bestEffort(isDone(record))));
      const result: ResultInRecord = isVisible === undefined ? 'unknown' : isVisible ? 'visible' : 'absent';
      return { result, hasConflict: hasConflict || !isEquivalent(partOf(record), shownPart) };
    };
  }

  /** Opens another step of the same record: by its name in this frame, or by its whole address in another one. */
  async openStep(step: string): Promise<void> {
    const relativeTo = this.frame;
    await this.router.navigate([step], { relativeTo, queryParamsHandling: 'preserve', replaceUrl: true });
  }
}
