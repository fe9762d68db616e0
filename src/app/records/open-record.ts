import { type Signal, computed, inject, linkedSignal } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { UserError } from '../core/api/failure';
import { inTime } from '../core/api/once';
import { UnansweredService } from '../core/api/unanswered.service';
import { same } from '../core/merging';
import type { Entries } from '../core/ui/entries';
import { type Load, load } from '../core/ui/load';
import { type Section, changesBetween } from './section';

interface Told<T> {
  /** What is in the record: so he learns what has changed. */
  tell?: (record: T) => Section[];
  /** The record shows that just this was done, at this try or at one before. */
  isDone?: () => boolean;
  /** What of the record he has built on, where that isn't all. */
  about?: () => unknown;
  /** His form. It follows the record: what others have left in both isn't what he has sent. */
  entered?: Pick<Entries<unknown>, 'sending'> & (() => unknown);
}

/**
 * The record that the address names by its id: for the frame of a module and for all screens in it, so that each acts on
 * what is on screen.
 */
export abstract class OpenRecord<T = unknown> {
  protected readonly frame = inject(ActivatedRoute);
  private readonly router = inject(Router);
  private readonly unanswered = inject(UnansweredService);
  readonly loaded: Load<T>;
  private readonly latest = linkedSignal<T | undefined, T | undefined>({
    source: () => this.loaded.value(),
    computation: (now, before) => now ?? before?.value,
  });
  private reading?: Promise<T>;
  /** What was on screen when a try failed. */
  private tried?: unknown;
  /** What people decide on, and save over. */
  readonly content = computed(() => this.contentOf(this.present), { equal: same });

  constructor(
    readonly id: Signal<string | undefined>,
    private readonly read: (id: string) => Promise<T>,
  ) {
    this.loaded = load(id, read);
  }

  protected abstract contentOf(record: T): unknown;

  /** As it was read last, for screens that open once it is there. What they enter on it follows it. */
  get present(): T {
    return this.latest()!;
  }

  /** What a step has saved, the next one finds in the record. Nobody has to wait for it: the latest reading wins. */
  async readAgain(): Promise<void> {
    const id = this.id()!;
    const reading = (this.reading = this.read(id));
    const record = await reading;
    if (this.reading === reading && this.id() === id) this.loaded.set(record);
  }

  /**
   * Around each decision on the record, and each save over what others can change: nobody does that to what he hasn't
   * seen. Where it has moved on, nothing is sent. The screen shows it as it is now, with what was entered, and he taps once
   * more.
   */
  async asSeen(act: () => Promise<unknown>, told: Told<T> = {}): Promise<void> {
    const { tell = () => [], entered } = told;
    const sent = entered?.();
    const isDone = told.isDone && (() => told.isDone!() && same(entered?.(), sent));
    // What he himself has just saved may be on its way.
    await inTime(this.reading);
    const seen = this.present;
    const content = told.about ?? this.content;
    const [before, shown] = [content(), this.content()];
    await this.readAgain();
    const isSeen = same(content(), before);
    // What has changed since he tried may be what he has decided himself, without an answer: the next try tells him so.
    const isSameTry = !isDone && same(shown, this.tried);
    const mayAct = isSeen || (isSameTry && (await this.unanswered.wasDone(this.id()!)));
    if (mayAct) return this.act(act, { isDone, entered });
    if (isDone?.()) return;
    const changes = changesBetween(tell(seen), tell(this.present));
    const news = `This was changed meanwhile${changes && `: ${changes}`}.`;
    throw new UserError(`${news} Nothing was sent: look through it first.`);
  }

  /** A try proves nothing: after one that failed, the screen says how the record stands now. */
  async act(
    act: () => Promise<unknown>,
    { isDone, entered }: Pick<Told<T>, 'isDone' | 'entered'> = {},
  ): Promise<void> {
    entered?.sending();
    try {
      await act();
    } catch (failure) {
      this.tried = this.latest() && this.content();
      const done = inTime(this.readAgain().then(() => isDone?.()));
      if (!isDone || !(await done)) throw failure;
    }
  }

  /** To another step of the same record, by its name in this frame or, in another one, by its whole address. */
  async goOn(step: string): Promise<void> {
    const relativeTo = this.frame;
    await this.router.navigate([step], { relativeTo, queryParamsHandling: 'preserve', replaceUrl: true });
  }
}
