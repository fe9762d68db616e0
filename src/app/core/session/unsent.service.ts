import { Injectable, inject } from '@angular/core';
import { RecordsService } from '../device/records.service';
import { ToastsService } from '../ui/toasts.service';
import { AuthService } from './auth.service';

/** What was entered in a form, and what the record held when that began. */
interface Kept<T> {
  entries: T;
  begunOn: string;
  keptAt: number;
}

const PREFIX = 'unsent ';
const WEEK = 7 * 24 * 3_600_000;

/**
 * What people have entered and not sent yet, as the phone keeps it for each person, form and record. `ready` resolves
 * once what an earlier run left is known; screens with forms open after that. Forms use it through `entries()`.
 */
@Injectable({ providedIn: 'root' })
export class UnsentService {
  private readonly auth = inject(AuthService);
  private readonly store = inject(RecordsService);
  private readonly toasts = inject(ToastsService);
  private readonly kept = new Map<string, Kept<unknown>>();
  private readonly open = new Set<() => void>();
  readonly ready = Promise.all([this.readStore(), this.auth.getCurrentUser()]).then(() => true);

  /** The place of the signed-in person's entries in a form of a record, or of those that anybody goes on with. */
  keyOf(form: string, record: string, isAnybodys = false): string {
    const person = isAnybodys ? 'anybody' : this.auth.currentUserHR()?.user._id;
    return PREFIX + [person, form, record].join(' ');
  }

  read<T>(key: string): Kept<T> | undefined {
    return this.kept.get(key) as Kept<T> | undefined;
  }

  write(key: string, begunOn: string, entries: unknown): void {
    const kept = { entries, begunOn, keptAt: Date.now() };
    this.kept.set(key, kept);
    this.store.set(key, kept).catch(() => this.toasts.notKept());
  }

  remove(key: string): void {
    this.kept.delete(key);
    this.store.remove(key).catch(() => undefined);
  }

  /** For a form, while it is open: how it gives up what was entered. Returns how it is closed. */
  opened(giveUp: () => void): () => void {
    this.open.add(giveUp);
    return () => this.open.delete(giveUp);
  }

  /** The user leaves the open form and has agreed that his entries go. */
  giveUp(): void {
    for (const giveUp of this.open) giveUp();
  }

  private async readStore(): Promise<void> {
    for (const key of await this.store.keys().catch(() => [])) {
      if (!key.startsWith(PREFIX)) continue;
      const kept = await this.store.get<Kept<unknown>>(key).catch(() => undefined);
      if (kept && Date.now() - kept.keptAt < WEEK) this.kept.set(key, kept);
      else this.remove(key);
    }
  }
}
