import { type Signal, computed, inject, linkedSignal } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { Failure, UserError } from '../core/api/failure';
import { inTime } from '../core/api/once';
import { same } from '../core/merging';
import type { Stand, Versions } from '../core/ui/entries';
import { type Load, load } from '../core/ui/load';
import { type Section, changesBetween, saidIn } from './section';

/** What somebody does about a record: he saves a form, or decides on it. */
export interface Act<T> {
  send: () => Promise<unknown>;
  /** The record shows that just this was done, at this try or at one before. What the form holds is compared anyway. */
  isDone?: (record: T) => boolean | Promise<boolean>;
  /** What he has entered: he builds on its part of the record, not on all that it says. */
  form?: Versions;
  /** On what else, or on what alone where there is no form. */
  about?: () => unknown;
}

/**
 * The record that the address names by its id: for the frame of a module and for all screens in it, so that each acts on
 * what is on screen.
 */
export abstract class OpenRecord<T = unknown> {
  protected readonly frame = inject(ActivatedRoute);
  private readonly router = inject(Router);
  readonly loaded: Load<T>;
  private readonly latest = linkedSignal<T | undefined, T | undefined>({
    source: () => this.loaded.value(),
    computation: (now, before) => now ?? before?.value,
  });
  private reading?: Promise<T>;
  /** What people read in it, and decide on. */
  readonly content = computed(() => (this.latest() ? saidIn(this.tell(this.present)) : []), { equal: same });

  constructor(
    readonly id: Signal<string | undefined>,
    private readonly read: (id: string) => Promise<T>,
  ) {
    this.loaded = load(id, (id) => this.readLatest(id));
  }

  /** What the record says, its status first: by this, people learn what others have changed. */
  protected abstract tell(record: T): Section[];

  /** As it was read last, for screens that open once it is there. What they enter on it follows it. */
  get present(): T {
    return this.latest()!;
  }

  /** What a step has saved, the next one finds in the record. Nobody has to wait for it. */
  async readAgain(): Promise<void> {
    const id = this.id()!;
    const record = await this.readLatest(id);
    if (this.id() === id) this.loaded.set(record);
  }

  /** The latest reading wins, whichever is answered first: an order may have been given meanwhile. */
  private readLatest(id: string): Promise<T> {
    const unlessOld = async (reading: Promise<T>): Promise<T> => {
      const record = await reading;
      return this.reading === reading ? record : unlessOld(this.reading!);
    };
    return unlessOld((this.reading = this.read(id)));
  }

  /**
   * Around each decision on the record, and each save over what others can change, against lost updates and conflicts.
   * Three versions are held against each other: the record as he knows it, as he wants it, and as it is now.
   *
   * | it is now          |                                                                                        |
   * | ------------------ | -------------------------------------------------------------------------------------- |
   * | as he wants it     | done, at this try or at one before                                                     |
   * | as he knows it     | sent                                                                                   |
   * | neither of the two | news: nothing is sent, the screen shows it, what he entered stays, and he taps once more |
   */
  async asSeen(act: Act<T>): Promise<void> {
    // What he himself has just saved may be on its way.
    await inTime(this.reading);
    const wasShown = !!this.loaded.value();
    const before = this.content();
    const look = this.look(act);
    await this.readAgain();
    const { isDone, isKnown } = await look();
    if (isDone) return;
    if (isKnown) return this.act(act);
    const changes = wasShown && changesBetween(before, this.content());
    const news = wasShown ? 'was changed meanwhile' : 'can be shown only now';
    throw new UserError(
      `This ${news}${changes ? `: ${changes}` : ''}. Nothing was sent: look through it first.`,
    );
  }

  /** The same without a look before it: stopping work waits for none. A try proves nothing, be it lost or refused. */
  async act(act: Act<T>): Promise<void> {
    const look = this.look(act);
    act.form?.sending();
    try {
      await act.send();
      act.form?.answered(true);
    } catch (failure) {
      if (failure instanceof UserError) {
        // What the client itself refuses was never sent.
        act.form?.answered(false);
        throw failure;
      }
      const now = await inTime(this.readAgain().then(look));
      // What nobody has refused may still arrive.
      const isRefused = failure instanceof Failure && failure.isRefusal;
      if (now?.isDone || isRefused) act.form?.answered(!!now?.isDone);
      if (!now?.isDone) throw failure;
    }
  }

  private look({ form, isDone, about = form ? () => undefined : this.content }: Act<T>) {
    const before = about();
    const look = form?.look() ?? ((): Stand => ({ isMine: !!isDone, isKnown: true }));
    return async () => {
      const { isMine, isKnown } = look();
      return {
        isKnown: isKnown && same(about(), before),
        isDone: isMine && (!isDone || (await isDone(this.present))),
      };
    };
  }

  /** To another step of the same record, by its name in this frame or, in another one, by its whole address. */
  async goOn(step: string): Promise<void> {
    const relativeTo = this.frame;
    await this.router.navigate([step], { relativeTo, queryParamsHandling: 'preserve', replaceUrl: true });
  }
}
