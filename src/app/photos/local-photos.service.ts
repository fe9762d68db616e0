import { Injectable, inject, signal, untracked } from '@angular/core';
import { DataFolderService } from '../core/device/data-folder.service';
import { DurableStoreService } from '../core/device/durable-store.service';
import { newLocalPhoto } from '../core/local-photos';
import { FormDraftsService } from '../core/session/form-drafts.service';
import { ToastsService } from '../core/ui/toasts.service';
import type { PhotoFiling } from './uploads.service';

/** A photo that the server doesn't have yet, as the phone stores it. */
export interface LocalPhoto extends PhotoFiling {
  /** The local address under which drafts name it. */
  address: string;
  /** The id of the user who took it. */
  owner: string;
  /** Why it can't be uploaded: it isn't tried again. */
  refusal?: string;
}

/** Begins the keys under which the phone stores them. */
const PREFIX = 'photo ';
/** How long a photo may be in no draft: its form is about to take it. */
const UNNAMED_FOR = 60_000;

/** The photos that only this phone has: an entry for each, and its file in the app's data folder. */
@Injectable({ providedIn: 'root' })
export class LocalPhotosService {
  private readonly folder = inject(DataFolderService);
  private readonly store = inject(DurableStoreService);
  private readonly toasts = inject(ToastsService);
  private readonly unsent = inject(FormDraftsService);
  private readonly photos = signal<readonly LocalPhoto[]>([]);
  private readonly loaded = signal(false);
  private loading?: Promise<void>;

  readonly all = this.photos.asReadonly();
  /** Those of earlier runs are known, too. */
  readonly isLoaded = this.loaded.asReadonly();

  /** What the phone can't read now is read at the next call. */
  load(): Promise<void> {
    return (this.loading ??= this.read().catch(() => void (this.loading = undefined)));
  }

  find(address: string): LocalPhoto | undefined {
    return untracked(this.photos).find((photo) => photo.address === address);
  }

  /** Takes a file over; returns its new address. A full phone keeps it in memory, which the user is told. */
  async add(file: string, extension: string, filing: Omit<LocalPhoto, 'address'>): Promise<string> {
    const address = newLocalPhoto(extension);
    this.folder.adopt(file, address);
    this.photos.update((photos) => [...photos, { ...filing, address }]);
    const isKept = await this.unsent.persist(address, async () => {
      const photo = this.find(address);
      if (!photo) return;
      // The entry comes first: nothing would ever delete a file without one.
      await this.store.set(PREFIX + address, photo);
      await this.folder.move(address);
    });
    if (!isKept) void this.toasts.notKept();
    return address;
  }

  async refuse(photo: LocalPhoto, refusal: string): Promise<void> {
    const refused = { ...photo, refusal };
    this.photos.update((photos) =>
      photos.map((other) => (other.address === photo.address ? refused : other)),
    );
    await this.store.set(PREFIX + photo.address, refused).catch(() => undefined);
  }

  async remove(address: string): Promise<void> {
    this.photos.update((photos) => photos.filter((photo) => photo.address !== address));
    await this.folder.remove(address);
    await this.store.remove(PREFIX + address).catch(() => undefined);
  }

  /** Removes photos whose drafts are gone, or name others by now, but for one that is needed elsewhere. */
  async prune(needed?: string): Promise<void> {
    const named = await this.unsent.localPhotos();
    if (!named) return;
    const isNeeded = ({ address }: LocalPhoto) =>
      named.includes(address) ||
      address === needed ||
      Date.now() - Number(/\d{13}/.exec(address)) < UNNAMED_FOR;
    const old = untracked(this.photos).filter((photo) => !isNeeded(photo));
    await Promise.all(old.map(({ address }) => this.remove(address)));
  }

  private async read(): Promise<void> {
    await this.folder.open();
    const keys = (await this.store.keys()).filter((key) => key.startsWith(PREFIX));
    const stored = await Promise.all(keys.map((key) => this.store.get<LocalPhoto>(key)));
    const earlier = stored.filter((photo) => photo && !this.find(photo.address)) as LocalPhoto[];
    this.photos.update((photos) => [...earlier, ...photos]);
    this.loaded.set(true);
  }
}
