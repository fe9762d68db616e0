import { Injectable, inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Encoding, Filesystem } from '@capacitor/filesystem';
import { ownFolder } from './own-folder';
import { StoreService } from './store.service';
import { TurnsService } from './turns.service';

const FOLDER = 'records';
/** Earlier versions had these in the phone's store. */
const MOVED = /^(unsent |offline-)/;

/** What a file says: how often its record was written by then, and the record. */
interface Written {
  count: number;
  text: string;
}

/**
 * On a phone, whose store never says that it could not write: files do. Each record has two, written in turn, so that one
 * of them is whole whatever ends a write.
 */
@Injectable({ providedIn: 'root' })
export class SureFilesService implements StoreService {
  private readonly store = inject(StoreService);
  private readonly turns = inject(TurnsService);
  private readonly written = new Map<string, Written>();
  private readonly waiting = new Map<string, { text?: string; end: Promise<void> }>();
  private readonly loaded = this.load();

  async get<T>(key: string): Promise<T | undefined> {
    await this.loaded;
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
    await this.loaded;
    return [...this.written.keys()];
  }

  /** Forms change faster than files are written: what comes during a write is written as one. */
  private change(key: string, text?: string): Promise<void> {
    const waiting = this.waiting.get(key);
    if (waiting) {
      waiting.text = text;
      return waiting.end;
    }
    const end = this.turns.take(`record ${key}`, async () => {
      await this.loaded;
      const { text } = this.waiting.get(key)!;
      this.waiting.delete(key);
      await (text === undefined ? this.erase(key) : this.write(key, text));
    });
    this.waiting.set(key, { text, end });
    return end;
  }

  private async write(key: string, record: string): Promise<void> {
    const count = (this.written.get(key)?.count ?? 0) + 1;
    const text = `[${count},${record}]`;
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
    await this.store.remove(key);
    // The older one first: alone, it would count again.
    for (const turn of [count + 1, count]) {
      await Filesystem.deleteFile(fileOf(key, turn)).catch(() => undefined); // there may be none
    }
  }

  private async load(): Promise<void> {
    const folder = Filesystem.readdir({ path: FOLDER, ...ownFolder() });
    const { files } = await folder.catch(() => ({ files: [] })); // nothing was written yet
    await Promise.all(files.map(({ name }) => this.read(name).catch(() => undefined))); // the other one is whole
    for (const key of await this.store.keys()) if (MOVED.test(key)) await this.takeOver(key);
  }

  private async read(name: string): Promise<void> {
    const file = { path: `${FOLDER}/${name}`, ...ownFolder(), encoding: Encoding.UTF8 };
    const text = (await Filesystem.readFile(file)).data as string;
    const [count] = JSON.parse(text) as [number];
    const key = decodeURIComponent(name.replace(/\.\d$/, '').replaceAll('~', '%'));
    if (count > (this.written.get(key)?.count ?? 0)) this.written.set(key, { count, text });
  }

  /** On a full phone it stays where it was, and is known all the same. */
  private async takeOver(key: string): Promise<void> {
    try {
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

function fileOf(key: string, count: number) {
  // In a path, a "%" may be taken for a part of an address.
  const name = encodeURIComponent(key).replaceAll('%', '~');
  return { path: `${FOLDER}/${name}.${count % 2}`, ...ownFolder() };
}

/** The same as the phone's store for what only this phone has: permits, and what people entered. A failed write throws. */
@Injectable({
  providedIn: 'root',
  useFactory: () => inject(Capacitor.isNativePlatform() ? SureFilesService : StoreService),
})
export abstract class SureStoreService extends StoreService {}
