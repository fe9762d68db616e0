import { Injectable, inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Encoding, Filesystem } from '@capacitor/filesystem';
import { RECORDS, filesIn, ownFolder, unreadable } from './own-folder';
import { StoreService } from './store.service';
import { MutexService } from './mutex.service';

/** An empty file that is always in the folder: a list of files without it is wrong. */
const MARKER = 'all';
/** Keys of records that earlier versions had in the phone's store. */
const MIGRATED = /^(unsent |offline-)/;

/** The content of a record's file: `[count, record]`. `count` is how often the record has been written. */
interface StoredRecord {
  count: number;
  text: string;
}

/**
 * Stores records in files, because a phone's own store doesn't report failed writes. Each record has two files that are written
 * in turn: if a write is interrupted, the other file still has the previous version. Records that exist but can't be read now
 * are never overwritten.
 */
@Injectable({ providedIn: 'root' })
export class FileStoreService implements StoreService {
  private readonly store = inject(StoreService);
  private readonly mutex = inject(MutexService);
  private readonly records = new Map<string, StoredRecord>();
  /** The files of earlier runs that haven't been read yet, by key. */
  private readonly unread = new Map<string, string[]>();
  private readonly pending = new Map<string, { text?: string; end: Promise<void> }>();
  private listing?: Promise<void>;

  async get<T>(key: string): Promise<T | undefined> {
    await this.list();
    await this.read(key);
    const record = this.records.get(key);
    return record && (JSON.parse(record.text)[1] as T);
  }

  set(key: string, value: unknown): Promise<void> {
    return this.change(key, JSON.stringify(value));
  }

  remove(key: string): Promise<void> {
    return this.change(key);
  }

  async keys(): Promise<string[]> {
    await this.list();
    return [...new Set([...this.unread.keys(), ...this.records.keys()])];
  }

  /** Writes or deletes a record. Changes that are made during a write are combined into one more write. */
  private change(key: string, text?: string): Promise<void> {
    const waiting = this.pending.get(key);
    if (waiting) {
      waiting.text = text;
      return waiting.end;
    }
    const end = this.mutex.runExclusive(`record ${key}`, async () => {
      const isRead = await this.list().then(
        () => !this.unread.has(key),
        () => false,
      );
      const { text } = this.pending.get(key)!;
      this.pending.delete(key);
      if (text === undefined) return this.erase(key);
      if (!isRead) unreadable();
      await this.write(key, text);
    });
    this.pending.set(key, { text, end });
    return end;
  }

  private async write(key: string, record: string): Promise<void> {
    const count = (this.records.get(key)?.count ?? 0) + 1;
    // Escapes all letters outside ASCII: after an interrupted write, a file may end in the middle of one, and an iPhone couldn't
    // read it.
    const ascii = record.replace(/[^ -~]/g, (one) => `\\u${one.charCodeAt(0).toString(16).padStart(4, '0')}`);
    const text = `[${count},${ascii}]`;
    await Filesystem.writeFile({
      ...fileOf(key, count),
      data: text,
      encoding: Encoding.UTF8,
      recursive: true,
    });
    this.records.set(key, { count, text });
  }

  private async erase(key: string): Promise<void> {
    const count = this.records.get(key)?.count ?? 0;
    this.records.delete(key);
    this.unread.delete(key);
    await this.store.remove(key);
    // Deletes the older file first: if only that remained, the record would come back.
    for (const turn of [count + 1, count]) {
      await Filesystem.deleteFile(fileOf(key, turn)).catch(() => undefined); // there may be none
    }
  }

  /** Lists the files of earlier runs, once. After a failure, the next call tries again. */
  private list(): Promise<void> {
    this.listing ??= this.findFiles().catch((thrown) => {
      this.listing = undefined;
      throw thrown;
    });
    return this.listing;
  }

  private async findFiles(): Promise<void> {
    const mark = { path: `${RECORDS}/${MARKER}`, data: '', encoding: Encoding.UTF8, recursive: true };
    await Filesystem.writeFile({ ...mark, ...ownFolder() }).catch(() => undefined); // a full phone has it already
    const moved = (await this.store.keys()).filter((key) => MIGRATED.test(key));
    for (const { name } of await filesIn(RECORDS, MARKER)) {
      const key = decodeURIComponent(name.replace(/\.\d$/, '').replaceAll('~', '%'));
      this.unread.set(key, [...(this.unread.get(key) ?? []), name]);
    }
    for (const key of moved) await this.migrate(key);
  }

  /** Reads both files of a record; the one that was written last counts. Fails if either can't be read: it may be that one. */
  private async read(key: string): Promise<void> {
    const options = { ...ownFolder(), encoding: Encoding.UTF8 };
    const files = (this.unread.get(key) ?? []).map((name) =>
      Filesystem.readFile({ path: `${RECORDS}/${name}`, ...options }),
    );
    for (const { data } of await Promise.all(files).catch(unreadable)) {
      const text = data as string;
      const count = countIn(text);
      if (count > (this.records.get(key)?.count ?? 0)) this.records.set(key, { count, text });
    }
    this.unread.delete(key);
  }

  /**
   * Moves a record of an earlier version from the phone's store to a file. On a full phone, it stays there and is used from
   * memory.
   */
  private async migrate(key: string): Promise<void> {
    try {
      await this.read(key);
      if (!this.records.has(key)) {
        const record = JSON.stringify(await this.store.get(key));
        this.records.set(key, { count: 0, text: `[0,${record}]` });
        await this.write(key, record);
      }
      await this.store.remove(key);
    } catch {
      return;
    }
  }
}

/** Returns a file's `count`, or 0 if its write was interrupted: then the record's other file is complete. */
function countIn(text: string): number {
  try {
    return JSON.parse(text)[0] as number;
  } catch {
    return 0;
  }
}

function fileOf(key: string, count: number) {
  // A "%" in a path may be decoded, as in a URL.
  const name = encodeURIComponent(key).replaceAll('~', '%7E').replaceAll('%', '~');
  return { path: `${RECORDS}/${name}.${count % 2}`, ...ownFolder() };
}

/** The phone's store for data that exists nowhere else, such as offline permits and drafts. A failed write throws. */
@Injectable({
  providedIn: 'root',
  useFactory: () => inject(Capacitor.isNativePlatform() ? FileStoreService : StoreService),
})
export abstract class DurableStoreService extends StoreService {}
