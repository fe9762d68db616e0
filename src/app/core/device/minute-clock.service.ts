import { Injectable, signal } from '@angular/core';
import { isDeclarationExpired } from '../dates';
import { everyMinute } from './every-minute';

/** The phone's clock, to the minute, as a signal: a page may stay open for days. */
@Injectable({ providedIn: 'root' })
export class MinuteClockService {
  private readonly time = signal(Date.now());
  readonly now = this.time.asReadonly();

  constructor() {
    everyMinute(() => this.time.set(Date.now()));
  }

  /** Whether something that was declared then has to be declared again. */
  isExpired(declaredAt: number): boolean {
    return isDeclarationExpired(declaredAt, this.now());
  }
}
