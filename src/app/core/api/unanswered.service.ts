import { Injectable } from '@angular/core';
import { inTime, once } from './once';

/** What was sent about records and can be done only once, as long as nobody knows what became of it. */
@Injectable({ providedIn: 'root' })
export class UnansweredService {
  private readonly checks = new Map<string, () => Promise<boolean>>();

  /** Sends it; resolves when the server has done it, at this try or at one before. */
  async send(id: string, send: () => Promise<unknown>, isDone: () => Promise<boolean>): Promise<void> {
    this.checks.set(id, isDone);
    await once(send, isDone);
    this.checks.delete(id);
  }

  /** The record shows what was sent last, though nobody has said so. */
  async wasDone(id: string): Promise<boolean> {
    return !!(await inTime(this.checks.get(id)?.()));
  }
}
