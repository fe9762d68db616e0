import { Injectable, inject, signal, untracked } from '@angular/core';
import { DataFolderService } from '../core/device/data-folder.service';
import { DurableStoreService } from '../core/device/durable-store.service';
import { RetriedWritesService } from '../core/device/retried-writes.service';
import { newLocalPhoto } from '../core/local-photos';
import { FormDraftsService } from '../core/session/form-drafts.service';
import { ToastsService } from '../core/ui/toasts.service';
import type { UploadResult } from './photo';
import type { PhotoFiling } from './uploads.service';

/** A photo that the server doesn't have yet, as the phone stores it. */
export interface LocalPhoto extends PhotoFiling {
  /** The local address under which drafts name it. */
  address: string;
  /** The id of the user who took it. */
  owner: string;
  /** Why it can't be uploaded. There are no more attempts. */
  refusal?: string;
  /** The photo on the server that will be deleted once this one is uploaded, or comes back if the server refuses this one. */
  replaces?: UploadResult;
}

/** The keys under which the phone stores them start with this. */
const PREFIX = 'photo ';
/** How long a new photo is kept although no draft contains it: its form is about to add it. */
const GRACE_PERIOD = 60_000;

/** Stores the photos that only this phone has: a record of each, and its file in the app's data folder. */
@Injectable({ providedIn: 'root' })
export class LocalPhotosService {
  private readonly folder = inject(DataFolderService);
  private readonly store = inject(DurableStoreService);
  private readonly toasts = inject(ToastsService);
  private readonly formDrafts = inject(FormDraftsService);
  private readonly writes = inject(RetriedWritesService);
  private readonly photos = signal<readonly LocalPhoto[]>([]);
  private readonly loaded = signal(false);
  private loading?: Promise<void>;
  /** Removed photos whose files can't be deleted yet. */
  private readonly removed = new Set<string>();

  readonly all = this.photos.asReadonly();
  /** Whether the photos of earlier runs are loaded. */
  readonly isLoaded = this.loaded.asReadonly();

  /** Loads the photos of earlier runs. After a failure, the next call tries again. */
  load(): Promise<void> {
    return (this.loading ??= this.read().catch(() => void (this.loading = undefined)));
  }

  find(address: string): LocalPhoto | undefined {
    return untracked(this.photos).find((photo) => photo.address === address);
  }

  /** Takes over a file, and returns its new address. If the phone is full, the file is only in memory, and the user is told. */
  async add(file: string, extension: string, filing: Omit<LocalPhoto, 'address'>): Promise<string> {
    const address = newLocalPhoto(extension);
    this.folder.adopt(file, address);
    this.photos.update((photos) => [...photos, { ...filing, address }]);
    const isKept = await this.writes.persist(address, async () => {
      const photo = this.find(address);
      if (!photo) return;
      // The record is stored first: a file without one would never be deleted.
      await this.store.set(PREFIX + address, photo);
      await this.folder.move(address);
    });
    if (!isKept) void this.toasts.notStored();
    return address;
  }

  async update(address: string, changed: Pick<LocalPhoto, 'refusal' | 'replaces'>): Promise<void> {
    this.photos.update((photos) =>
      photos.map((photo) => (photo.address === address ? { ...photo, ...changed } : photo)),
    );
    const photo = this.find(address);
    if (photo) await this.store.set(PREFIX + address, photo).catch(() => undefined);
  }

  /**
   * Removes a photo that no draft contains any more. While some drafts can't be stored, its file stays: their previous versions,
   * which the phone still has, may contain it.
   */
  async remove(address: string): Promise<void> {
    this.photos.update((photos) => photos.filter((photo) => photo.address !== address));
    this.removed.add(address);
    await this.deleteRemoved();
  }

  private async deleteRemoved(): Promise<void> {
    if (!(await this.formDrafts.isPersisted())) return;
    for (const address of this.removed) {
      this.removed.delete(address);
      await this.folder.remove(address);
      await this.store.remove(PREFIX + address).catch(() => undefined);
    }
  }

  /** Removes photos that no draft contains any more, except `needed`. */
  async prune(needed?: string): Promise<void> {
    const inDrafts = await this.formDrafts.localPhotos();
    if (!inDrafts) return;
    const isNeeded = ({ address }: LocalPhoto) =>
      inDrafts.includes(address) ||
      address === needed ||
      Date.now() - Number(/\d{13}/.exec(address)) < GRACE_PERIOD;
    const old = untracked(this.photos).filter((photo) => !isNeeded(photo));
    await Promise.all(old.map(({ address }) => this.remove(address)));
    await this.deleteRemoved();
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
