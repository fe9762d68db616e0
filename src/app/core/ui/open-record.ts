import { type Signal, inject, untracked } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { type Load, load } from './load';

/**
 * The record that the address names by its id: for the frame of a module and for all screens in it, so that each acts on
 * what is on screen.
 */
export abstract class OpenRecord<T> {
  protected readonly frame = inject(ActivatedRoute);
  private readonly router = inject(Router);
  readonly loaded: Load<T>;

  constructor(
    readonly id: Signal<string | undefined>,
    private readonly read: (id: string) => Promise<T>,
  ) {
    this.loaded = load(id, read);
  }

  /** For screens that open once it is there. */
  get present(): T {
    return untracked(this.loaded.value)!;
  }

  /** What a step has saved, the next one finds in the record. */
  async readAgain(): Promise<void> {
    this.loaded.set(await this.read(this.id()!));
  }

  /** To another step of the same record, by its name in this frame or, in another one, by its whole address. */
  async goOn(step: string): Promise<void> {
    const relativeTo = this.frame;
    await this.router.navigate([step], { relativeTo, queryParamsHandling: 'preserve', replaceUrl: true });
  }
}
