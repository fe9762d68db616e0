import { type Signal, computed, inject, linkedSignal } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { Failure, UserError } from '../core/api/failure';
import { inTime } from '../core/api/once';
import { same } from '../core/merging';
import type { Sent } from '../core/ui/entries';
import { type Load, load } from '../core/ui/load';
import { type Section, changesBetween, saidIn } from './section';

/** Whoever stops work can say so again after that, where nobody answers. */
const PATIENCE = 8000;

/** What somebody does about a record: he saves a form, or decides on it. */
export interface Act<T> {
  send: () => Promise<unknown>;
  /** The record shows that it was done, as far as the form's own entries don't tell. Without both, nobody can tell. */
  isDone?: (record: T) => boolean | Promise<boolean>;
  /** What he has entered. */
  form?: Sent;
  /** On what else of his screen he stands. Where there is no form, that is all that the record says. */
  about?: () => unknown;
  /** What that was at his tap, where a question has covered the screen since. */
  seen?: unknown;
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
   * Around each decision on the record, and each save over what others can change: the record is read again, and held
   * against what was on his screen at the tap. What it has come to show since he read it last, or since a try of his that
   * nobody has answered, is done. As he knows it: sent. All else is news: nothing is sent, the screen shows it, what he
   * entered stays, and he taps once more.
   */
  async asSeen(act: Act<T>): Promise<void> {
    // What he himself has just saved may be on its way.
    await inTime(this.reading);
    const wasShown = !!this.loaded.value();
    const before = this.content();
    const isTriedAgain = !!act.form?.isUnanswered();
    const look = this.look(act);
    const { isDone: wasDone } = await look();
    await this.readAgain();
    const { isDone, isKnown } = await look();
    if (isDone && (wasDone === false || isTriedAgain)) return act.form?.answered(false);
    if (isKnown) return this.attempt(act, isDone !== false);
    const changes = wasShown && changesBetween(before, this.content());
    const news = wasShown ? 'was changed meanwhile' : 'can be shown only now';
    const sent = isTriedAgain ? 'What you sent last may be in it' : 'Nothing was sent';
    throw new UserError(`This ${news}${changes ? `: ${changes}` : ''}. ${sent}: look through it first.`);
  }

  /** The same without a look before it: stopping work waits for none, and not for long until it can be ordered again. */
  act(act: Act<T>): Promise<void> {
    const send = async () => {
      const answer = act.send();
      const isOver = () => true;
      if (!(await inTime(answer.then(isOver, isOver), PATIENCE))) throw new Failure(0, '');
      await answer;
    };
    return this.attempt({ ...act, send });
  }

  /** A try proves nothing, be it lost or refused: the record tells, unless it may have shown before what he wants. */
  private async attempt(act: Act<T>, wasDone = false): Promise<void> {
    const { form } = act;
    const look = this.look(act);
    form?.sending();
    try {
      await act.send();
    } catch (failure) {
      // What the client itself refuses was never sent.
      const isUnsent = failure instanceof UserError;
      const now = isUnsent ? undefined : await inTime(this.readAgain().then(look));
      const isDone = !wasDone && !!now?.isDone;
      // What nobody has refused may still arrive, unless the record tells; of two saves, one may be in.
      const isRefused = !!now && failure instanceof Failure && failure.isRefusal;
      if (isUnsent || wasDone || isDone || isRefused) form?.answered(false);
      if (isDone) return;
      throw failure;
    }
    form?.answered(true);
  }

  /**
   * Holds on to what he has entered and sees, and tells how the record stands to that at any time after. `isDone` is
   * nothing where that can't be learnt: nobody waits for it to decide, and nothing is concluded from it.
   */
  private look({ form, isDone, about = form ? () => undefined : this.content, seen = about() }: Act<T>) {
    const look = form?.look() ?? (() => ({ isIn: !!isDone, isKnown: true }));
    return async () => {
      const { isIn, isKnown } = look();
      const record = this.latest();
      return {
        isKnown: isKnown && same(about(), seen),
        isDone: isIn && !!record && (!isDone || (await inTime(isDone(record)))),
      };
    };
  }

  /** To another step of the same record, by its name in this frame or, in another one, by its whole address. */
  async goOn(step: string): Promise<void> {
    const relativeTo = this.frame;
    await this.router.navigate([step], { relativeTo, queryParamsHandling: 'preserve', replaceUrl: true });
  }
}
