import { DestroyRef, Injectable, computed, inject, signal, untracked } from '@angular/core';
import { DurableStoreService } from '../device/durable-store.service';
import { RetriedWritesService } from '../device/retried-writes.service';
import { localPhotosIn } from '../local-photos';
import { ToastsService } from '../ui/toasts.service';
import { AuthService } from './auth.service';

/** A form's draft, and the version of the record that it is based on. */
export interface DraftState<T> {
  /** What the user has entered. */
  value: T;
  /** The version of the record that the draft is based on: what the form has shown, or what the user has saved. */
  base?: T;
  /** What was sent last, while its outcome is unknown. */
  unconfirmed?: T;
  /** Another user has saved changes since the draft was started. */
  hasRemoteChanges?: boolean;
  /** What else in the record the user relied on. */
  dependsOn?: unknown;
  /** When the oldest declaration in it was made. Without it, declarations count as expired. */
  declaredAt?: number;
  /** When each declaration was made, in the order of `core/ui/declaration-ages.ts`. Missing if all were made at the same time. */
  declarationTimes?: number[];
}

/** A draft as phones store it. These names must stay: otherwise an update would lose existing drafts. */
interface StoredDraft {
  entries: unknown;
  known?: unknown;
  tried?: unknown;
  isOvertaken?: boolean;
  state?: unknown;
  declaredAt?: number;
  declarationTimes?: number[];
  /** Only in drafts of older versions, in place of `declaredAt`. */
  day?: string;
  keptAt: number;
}

type Draft = DraftState<unknown> & { savedAt: number };

function fromStored(stored: StoredDraft): Draft {
  const { entries, known, tried, isOvertaken, state, keptAt, day, declarationTimes } = stored;
  return {
    value: entries,
    base: known,
    unconfirmed: tried,
    hasRemoteChanges: isOvertaken,
    dependsOn: state,
    declaredAt: stored.declaredAt ?? (day ? Date.parse(day) : undefined),
    declarationTimes,
    savedAt: keptAt,
  };
}

function toStored(draft: Draft): StoredDraft {
  const { value, base, unconfirmed, hasRemoteChanges, dependsOn, declaredAt, declarationTimes, savedAt } =
    draft;
  return {
    entries: value,
    known: base,
    tried: unconfirmed,
    isOvertaken: hasRemoteChanges,
    state: dependsOn,
    declaredAt,
    declarationTimes,
    keptAt: savedAt,
  };
}

/** A form on screen. */
interface OpenForm {
  discard: () => void;
  content?: () => unknown;
}

const PREFIX = 'unsent ';
/** Offline permits are shared by all users of the phone. Their drafts are kept until they are finished. */
const SHARED = 'anybody';
const WEEK = 7 * 24 * 3_600_000;
/** A rework can't be saved before it is submitted: only the phone has its answers and photos. It is kept for three months. */
export const REWORK = 'rework';
const THREE_MONTHS = 13 * WEEK;

const recordOf = (key: string) => key.split(' ').at(-1);

/**
 * Stores the drafts of all forms on the phone, by user, form and record. Forms use it through `formDraft()`, and open once
 * `ready` has resolved: then the drafts of earlier runs are loaded.
 */
@Injectable({ providedIn: 'root' })
export class FormDraftsService {
  private readonly auth = inject(AuthService);
  private readonly store = inject(DurableStoreService);
  private readonly toasts = inject(ToastsService);
  private readonly writes = inject(RetriedWritesService);
  private readonly drafts = new Map<string, Draft>();
  private readonly open = signal<readonly OpenForm[]>([]);
  /** The contents of all open forms. */
  readonly openContents = computed(() => this.open().map(({ content }) => content?.()));
  private readonly replacement = signal(<T>(draft: T): T => draft);
  private written = Promise.resolve();
  private reading?: Promise<void>;
  /** Records whose drafts can't all be read, and the error. */
  private unreadable = new Map<string | undefined, unknown>();

  /** Resolves once the stored drafts are loaded. Those that can't be read are retried at the next call. */
  get ready(): Promise<boolean> {
    this.reading ??= this.readStore().catch(() => (this.reading = undefined));
    return Promise.all([this.reading, this.auth.getCurrentUser()]).then(() => true);
  }

  /**
   * Whether all drafts about a record could be read. If not, the user gets a message: a form would open without some of the
   * stored entries.
   */
  async isReadable(recordId: string): Promise<boolean> {
    await this.ready;
    if (this.unreadable.has(recordId)) void this.toasts.failure(this.unreadable.get(recordId));
    return !this.unreadable.has(recordId);
  }

  /** The key of a draft: of the signed-in user, or of all users of this phone. */
  storageKey(form: string, recordId: string, isShared = false): string {
    const user = isShared ? SHARED : this.auth.currentUserHR()?.user._id;
    return PREFIX + [user, form, recordId].join(' ');
  }

  read<T>(key: string): DraftState<T> | undefined {
    return this.drafts.get(key) as (Draft & DraftState<T>) | undefined;
  }

  /** What the signed-in user has entered in a form, for all records; the latest first. */
  list<T>(form: string): T[] {
    const drafts = [...this.drafts].filter(([key]) => key.startsWith(this.storageKey(form, '')));
    return drafts
      .sort(([, one], [, other]) => other.savedAt - one.savedAt)
      .map(([, { value }]) => value as T);
  }

  /**
   * Returns a draft, or a part of one, with the latest replacements: uploaded photos have URLs in place of local addresses.
   * Returns the same object if nothing was replaced.
   */
  latest<T>(draft: T): T {
    return this.replacement()(draft);
  }

  /** Applies `replacement` to all drafts, stored and open, and to everything that is written to them later. */
  replace(replacement: <T>(draft: T) => T): void {
    this.replacement.set(replacement);
    for (const [key, draft] of this.drafts) {
      const latest = replacement(draft);
      if (latest !== draft) this.writeDraft(key, latest);
    }
  }

  /** The photos on this phone that drafts name; undefined if some drafts can't be read now. */
  async localPhotos(): Promise<string[] | undefined> {
    await this.ready;
    return this.reading === undefined ? undefined : localPhotosIn([...this.drafts.values()]);
  }

  write<T>(key: string, draft: DraftState<T>): void {
    this.writeDraft(key, { ...draft, savedAt: Date.now() });
  }

  private writeDraft(key: string, draft: Draft): void {
    this.drafts.set(key, draft);
    // Several changes may wait for one write: it stores the latest.
    const writeLatest = async () => {
      const latest = this.drafts.get(key);
      if (latest) await this.store.set(key, toStored(latest));
    };
    const persisted = this.writes.persist(key, writeLatest).then((isPersisted) => {
      if (!isPersisted) void this.toasts.notStored();
    });
    this.written = Promise.all([this.written, persisted]).then(() => undefined);
  }

  /**
   * Whether all drafts are stored, so that they would survive a restart. Waits for pending writes. Also false while a write of
   * other data has failed.
   */
  async isPersisted(): Promise<boolean> {
    await this.written;
    return !this.writes.hasFailed;
  }

  remove(key: string): void {
    this.drafts.delete(key);
    this.store.remove(key).catch(() => undefined);
  }

  /** Removes all drafts about a record, of all users: it is gone, or stored elsewhere. */
  removeAll(recordId: string): void {
    for (const key of this.drafts.keys()) if (recordOf(key) === recordId) this.remove(key);
  }

  /** Expires all declarations in the drafts about a record that is corrected once more. */
  expireAll(recordId: string): void {
    for (const [key, { value }] of this.drafts) {
      if (recordOf(key) === recordId) this.write(key, { value, declaredAt: 0 });
    }
  }

  /** Registers a form until its screen closes: how to discard its draft, and its content. */
  registerOpenForm(discard: () => void, content?: () => unknown): void {
    const form = { discard, content };
    this.open.update((open) => [...open, form]);
    inject(DestroyRef).onDestroy(() => this.open.update((open) => open.filter((other) => other !== form)));
  }

  /** Discards the drafts of all open forms. The user has confirmed it. */
  discardOpen(): void {
    for (const { discard } of untracked(this.open)) discard();
  }

  /**
   * Loads the drafts of earlier runs. Most drafts expire after a week, but only together with all others about the same record:
   * the missing steps of a form would otherwise count as answered with "no".
   */
  private async readStore(): Promise<void> {
    const keys = (await this.store.keys()).filter((key) => key.startsWith(PREFIX) && !this.drafts.has(key));
    const found = new Map<string, Draft>();
    const unreadable = new Map<string | undefined, unknown>();
    const read = async (key: string) => {
      const stored = await this.store
        .get<StoredDraft>(key)
        .catch((thrown) => void unreadable.set(recordOf(key), thrown));
      if (stored) found.set(key, fromStored(stored));
    };
    await Promise.all(keys.map(read));
    this.unreadable = unreadable;
    const isCurrent = ([key, { savedAt }]: [string, Draft]) => {
      const [, user, form] = key.split(' ');
      return user === SHARED || Date.now() - savedAt < (form === REWORK ? THREE_MONTHS : WEEK);
    };
    const current = new Set([...found].filter(isCurrent).map(([key]) => recordOf(key)));
    for (const key of keys.filter((key) => !unreadable.has(recordOf(key)))) {
      const draft = found.get(key);
      if (draft && current.has(recordOf(key))) this.drafts.set(key, draft);
      else this.remove(key);
    }
    if (unreadable.size) throw new Error('Some drafts could not be read');
  }
}
