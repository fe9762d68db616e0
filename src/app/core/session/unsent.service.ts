import { DestroyRef, Injectable, computed, inject, signal, untracked } from '@angular/core';
import { isDeclarationExpired } from '../dates';
import { SureStoreService } from '../device/sure-store.service';
import { localPhotosIn } from '../local-photos';
import { ToastsService } from '../ui/toasts.service';
import { AuthService } from './auth.service';

/** What was entered in a form, and on what it was. */
export interface Kept<T> {
  entries: T;
  /** The record as he knows it, in the form's own words: as it was shown to him, or as he has sent it himself. */
  known?: T;
  /** As he sent it last, without an answer. */
  tried?: T;
  /** Somebody else has recorded something else since he began. */
  isOvertaken?: boolean;
  /** The state in which somebody vouched for it. */
  state?: unknown;
  /** When the oldest declaration in it was made. */
  declaredAt?: number;
  /** The day of that, in drafts of earlier versions. */
  day?: string;
}

type Stored = Kept<unknown> & { keptAt: number };

/** A form on screen. */
interface OpenForm {
  giveUp: () => void;
  entered?: () => unknown;
}

const PREFIX = 'unsent ';
/** Work without a network is gone on with whenever there is one to do it. */
const ANYBODYS = `${PREFIX}anybody `;
const WEEK = 7 * 24 * 3_600_000;

const recordOf = (key: string) => key.split(' ').at(-1);

/**
 * What people have entered and not sent yet, as the phone keeps it for each person, form and record. `ready` resolves
 * once what an earlier run left is known; screens with forms open after that. Forms use it through `entries()`.
 */
@Injectable({ providedIn: 'root' })
export class UnsentService {
  private readonly auth = inject(AuthService);
  private readonly store = inject(SureStoreService);
  private readonly toasts = inject(ToastsService);
  private readonly kept = new Map<string, Stored>();
  private readonly open = signal<readonly OpenForm[]>([]);
  /** The contents of all open forms. */
  readonly entered = computed(() => this.open().map(({ entered }) => entered?.()));
  private readonly replacement = signal(<T>(draft: T): T => draft);
  private written = Promise.resolve();
  /** What a full phone has refused, and how it is written. */
  private readonly refused = new Map<string, () => Promise<void>>();
  private readonly clock = signal(Date.now());
  /** The phone's clock, to the minute: a page may stand open for days. */
  readonly now = this.clock.asReadonly();
  private reading?: Promise<void>;
  /** Records of which it can't read all that was entered, and why. */
  private unread = new Map<string | undefined, unknown>();

  constructor() {
    const look = () => {
      this.clock.set(Date.now());
      for (const [key, write] of this.refused) void this.keep(key, write);
    };
    const timer = setInterval(look, 60_000);
    // No timer runs while a phone sleeps.
    globalThis.document?.addEventListener('visibilitychange', look);
    inject(DestroyRef).onDestroy(() => {
      clearInterval(timer);
      globalThis.document?.removeEventListener('visibilitychange', look);
    });
  }

  /** Whether what was declared then has to be declared again by now. */
  isExpired(declaredAt: number): boolean {
    return isDeclarationExpired(declaredAt, this.now());
  }

  /** What the phone can't read now is read once somebody asks again. */
  get ready(): Promise<boolean> {
    this.reading ??= this.readStore().catch(() => (this.reading = undefined));
    return Promise.all([this.reading, this.auth.getCurrentUser()]).then(() => true);
  }

  /** Whether it is known what was entered about a record: if not, he is told so. A form would open empty, or half filled. */
  async isKnown(record: string): Promise<boolean> {
    await this.ready;
    if (this.unread.has(record)) void this.toasts.failure(this.unread.get(record));
    return !this.unread.has(record);
  }

  /** The place of the signed-in person's entries in a form of a record, or of those that anybody goes on with. */
  keyOf(form: string, record: string, isAnybodys = false): string {
    const person = isAnybodys ? 'anybody' : this.auth.currentUserHR()?.user._id;
    return PREFIX + [person, form, record].join(' ');
  }

  read<T>(key: string): Kept<T> | undefined {
    return this.kept.get(key) as (Stored & Kept<T>) | undefined;
  }

  /** What the signed-in person entered in such a form, whatever the record; the latest first. */
  all<T>(form: string): T[] {
    const all = [...this.kept].filter(([key]) => key.startsWith(this.keyOf(form, '')));
    return all.sort(([, one], [, other]) => other.keptAt - one.keptAt).map(([, { entries }]) => entries as T);
  }

  /**
   * A draft, or something from one, with what has been replaced in it since: a photo's local address by its URL. Returns the
   * same object if that is nothing.
   */
  latest<T>(draft: T): T {
    return this.replacement()(draft);
  }

  /** From now on, all drafts read so: those of open forms, too, and whatever is written to them later. */
  replace(replacement: <T>(draft: T) => T): void {
    this.replacement.set(replacement);
    for (const [key, draft] of this.kept) {
      const latest = replacement(draft);
      if (latest !== draft) this.writeStored(key, latest);
    }
  }

  /** The photos on this phone that drafts name. Nothing if some drafts can't be read now. */
  async localPhotos(): Promise<string[] | undefined> {
    await this.ready;
    return this.reading === undefined ? undefined : localPhotosIn([...this.kept.values()]);
  }

  write<T>(key: string, entered: Kept<T>): void {
    this.writeStored(key, { ...entered, keptAt: Date.now() });
  }

  private writeStored(key: string, stored: Stored): void {
    this.kept.set(key, stored);
    const latest = async () => {
      if (this.kept.has(key)) await this.store.set(key, this.kept.get(key));
    };
    const kept = this.keep(key, latest).then((isKept) => {
      if (!isKept) void this.toasts.notKept();
    });
    this.written = Promise.all([this.written, kept]).then(() => undefined);
  }

  /** Whether a restart would find what was entered last. */
  async isKept(): Promise<boolean> {
    await this.written;
    return !this.refused.size;
  }

  /** Writes the latest of something: now, or once a full phone has room again. Resolves to whether it is there now. */
  async keep(key: string, write: () => Promise<void>): Promise<boolean> {
    this.refused.delete(key);
    try {
      await write();
      return true;
    } catch {
      this.refused.set(key, write);
      return false;
    }
  }

  remove(key: string): void {
    this.kept.delete(key);
    this.store.remove(key).catch(() => undefined);
  }

  /** All that anybody entered about a record: it is gone, or stored elsewhere. */
  forget(record: string): void {
    for (const key of this.kept.keys()) if (recordOf(key) === record) this.remove(key);
  }

  /** Expires all declarations in the drafts of a record that is corrected once more. */
  declareAnew(record: string): void {
    for (const [key, { entries }] of this.kept) {
      if (recordOf(key) === record) this.write(key, { entries, declaredAt: 0 });
    }
  }

  /** For a form, as it is created: how its draft is discarded while it is open, and what that contains. */
  opened(giveUp: () => void, entered?: () => unknown): void {
    const form = { giveUp, entered };
    this.open.update((open) => [...open, form]);
    inject(DestroyRef).onDestroy(() => this.open.update((open) => open.filter((other) => other !== form)));
  }

  /** The user leaves the open form and has agreed that his entries go. */
  giveUp(): void {
    for (const { giveUp } of untracked(this.open)) giveUp();
  }

  /** What belongs to one record is kept, or goes, as a whole: a step that is missing would read as a "no". */
  private async readStore(): Promise<void> {
    const keys = (await this.store.keys()).filter((key) => key.startsWith(PREFIX) && !this.kept.has(key));
    const found = new Map<string, Stored>();
    const unread = new Map<string | undefined, unknown>();
    const read = async (key: string) => {
      const kept = await this.store
        .get<Stored>(key)
        .catch((thrown) => void unread.set(recordOf(key), thrown));
      if (kept) found.set(key, kept);
    };
    await Promise.all(keys.map(read));
    this.unread = unread;
    const isCurrent = ([key, { keptAt }]: [string, Stored]) =>
      key.startsWith(ANYBODYS) || Date.now() - keptAt < WEEK;
    const current = new Set([...found].filter(isCurrent).map(([key]) => recordOf(key)));
    for (const key of keys.filter((key) => !unread.has(recordOf(key)))) {
      const kept = found.get(key);
      if (kept && current.has(recordOf(key))) this.kept.set(key, kept);
      else this.remove(key);
    }
    if (unread.size) throw new Error('Not all of it could be read');
  }
}
