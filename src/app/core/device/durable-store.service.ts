import { Injectable, inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Encoding, Filesystem } from '@capacitor/filesystem';
import { RECORDS, filesIn, ownFolder, unreadable } from './own-folder';
import { StoreService } from './store.service';
import { MutexService } from './mutex.service';

/** An empty file that is always among them. */
const MARK = 'all';
/** Earlier versions had these in the phone's store. */
const MOVED = /^(unsent |offline-)/;

/** What a file says: how often its record was written by then, and the record. */
interface Written {
  count: number;
  text: string;
}

/**
 * On a phone, whose store never says that it could not write: files do. Each record has two, written in turn, so that one
 * of them is whole whatever ends a write. Nobody writes over what he hasn't read: what the phone can't read now it still has.
 */
@Injectable({ providedIn: 'root' })
export class FileStoreService implements StoreService {
  private readonly store = inject(StoreService);
  private readonly turns = inject(MutexService);
  private readonly written = new Map<string, Written>();
  /** The names of the files that an earlier run has left, by their records, until those are read. */
  private readonly unread = new Map<string, string[]>();
  private readonly waiting = new Map<string, { text?: string; end: Promise<void> }>();
  private listing?: Promise<void>;

  async get<T>(key: string): Promise<T | undefined> {
    await this.list();
    await this.read(key);
    const record = this.written.get(key);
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
    return [...new Set([...this.unread.keys(), ...this.written.keys()])];
  }

  /** Forms change faster than files are written: what comes during a write is written as one. */
  private change(key: string, text?: string): Promise<void> {
    const waiting = this.waiting.get(key);
    if (waiting) {
      waiting.text = text;
      return waiting.end;
    }
    const end = this.turns.runExclusive(`record ${key}`, async () => {
      const isRead = await this.list().then(
        () => !this.unread.has(key),
        () => false,
      );
      const { text } = this.waiting.get(key)!;
      this.waiting.delete(key);
      if (text === undefined) return this.erase(key);
      if (!isRead) unreadable();
      await this.write(key, text);
    });
    this.waiting.set(key, { text, end });
    return end;
  }

  private async write(key: string, record: string): Promise<void> {
    const count = (this.written.get(key)?.count ?? 0) + 1;
    // An iPhone reads no text that ends within a letter, as one does whose write was ended there.
    const letters = record.replace(
      /[^ -~]/g,
      (one) => `\\u${one.charCodeAt(0).toString(16).padStart(4, '0')}`,
    );
    const text = `[${count},${letters}]`;
    await Filesystem.writeFile({
      ...fileOf(key, count),
      data: text,
      encoding: Encoding.UTF8,
      recursive: true,
    });
    this.written.set(key, { count, text });
  }

  private async erase(key: string): Promise<void> {
    const count = this.written.get(key)?.count ?? 0;
    this.written.delete(key);
    this.unread.delete(key);
    await this.store.remove(key);
    // The older one first: alone, it would count again.
    for (const turn of [count + 1, count]) {
      await Filesystem.deleteFile(fileOf(key, turn)).catch(() => undefined); // there may be none
    }
  }

  /** Tries again for each who asks, until the phone can tell what it has. */
  private list(): Promise<void> {
    this.listing ??= this.findFiles().catch((thrown) => {
      this.listing = undefined;
      throw thrown;
    });
    return this.listing;
  }

  private async findFiles(): Promise<void> {
    const mark = { path: `${RECORDS}/${MARK}`, data: '', encoding: Encoding.UTF8, recursive: true };
    await Filesystem.writeFile({ ...mark, ...ownFolder() }).catch(() => undefined); // a full phone has it already
    const moved = (await this.store.keys()).filter((key) => MOVED.test(key));
    for (const { name } of await filesIn(RECORDS, MARK)) {
      const key = decodeURIComponent(name.replace(/\.\d$/, '').replaceAll('~', '%'));
      this.unread.set(key, [...(this.unread.get(key) ?? []), name]);
    }
    for (const key of moved) await this.takeOver(key);
  }

  /** Of two files of which one can't be read, nobody knows which is the later one. */
  private async read(key: string): Promise<void> {
    const options = { ...ownFolder(), encoding: Encoding.UTF8 };
    const files = (this.unread.get(key) ?? []).map((name) =>
      Filesystem.readFile({ path: `${RECORDS}/${name}`, ...options }),
    );
    for (const { data } of await Promise.all(files).catch(unreadable)) {
      const text = data as string;
      const count = countIn(text);
      if (count > (this.written.get(key)?.count ?? 0)) this.written.set(key, { count, text });
    }
    this.unread.delete(key);
  }

  /** On a full phone it stays where it was, and is known all the same. */
  private async takeOver(key: string): Promise<void> {
    try {
      await this.read(key);
      if (!this.written.has(key)) {
        const record = JSON.stringify(await this.store.get(key));
        this.written.set(key, { count: 0, text: `[0,${record}]` });
        await this.write(key, record);
      }
      await this.store.remove(key);
    } catch {
      return;
    }
  }
}

/** Nothing where its write was ended: the record's other file is whole. */
function countIn(text: string): number {
  try {
    return JSON.parse(text)[0] as number;
  } catch {
    return 0;
  }
}

function fileOf(key: string, count: number) {
  // In a path, a "%" may be taken for a part of an address.
  const name = encodeURIComponent(key).replaceAll('~', '%7E').replaceAll('%', '~');
  return { path: `${RECORDS}/${name}.${count % 2}`, ...ownFolder() };
}

/** The same as the phone's store for what only this phone has: permits, and what people entered. A failed write throws. */
@Injectable({
  providedIn: 'root',
  useFactory: () => inject(Capacitor.isNativePlatform() ? FileStoreService : StoreService),
})
export abstract class DurableStoreService extends StoreService {}
