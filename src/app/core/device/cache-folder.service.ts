import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Directory, type FileInfo, Filesystem } from '@capacitor/filesystem';
import { base64 } from './base64';

const IN_CACHE = { directory: Directory.Cache };

/** This client's photos, what Android's camera wrote, and plugins' copies: an iPhone has a folder for each document. */
const OURS = /^(photo-|PIC_|file\.|[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12})/i;

/** Where plugins put their copies, on Android and on an iPhone. The phone's own pictures lie elsewhere. */
const COPY = /\/data\/.*\/cache\/|\/Containers\/.*\/(tmp|Caches)\//;

/** Where photos lie until they are sent or kept: in the phone's cache; in a browser, in its memory. */
@Injectable({ providedIn: 'root' })
export class CacheFolderService {
  private readonly isBrowser = !Capacitor.isNativePlatform();
  private emptied?: Promise<unknown>;

  /**
   * Called before anything new comes: takes away what earlier runs left there. That can be a face, too, where the phone
   * ended the client while the camera was open.
   */
  async prepare(): Promise<void> {
    if (!this.isBrowser) await (this.emptied ??= this.empty().catch(() => undefined));
  }

  /** Gives the address of the new file. On a full phone it is in memory, too. */
  async write(photo: Blob): Promise<string> {
    if (this.isBrowser) return URL.createObjectURL(photo);
    const file = { path: `photo-${Date.now()}.jpg`, data: await base64(photo), ...IN_CACHE };
    return Filesystem.writeFile(file).then(
      ({ uri }) => uri,
      () => URL.createObjectURL(photo),
    );
  }

  /** Deletes what a plugin wrote for the client. */
  async removeCopy(file = ''): Promise<void> {
    if (COPY.test(file)) await Filesystem.deleteFile({ path: file }).catch(() => undefined);
  }

  private async empty(): Promise<void> {
    const { files } = await Filesystem.readdir({ path: '', ...IN_CACHE });
    const left = files.filter(({ name }) => OURS.test(name));
    const remove = ({ name: path, type }: FileInfo) =>
      type === 'file'
        ? Filesystem.deleteFile({ path, ...IN_CACHE })
        : Filesystem.rmdir({ path, ...IN_CACHE, recursive: true });
    await Promise.all(left.map(remove));
  }
}
