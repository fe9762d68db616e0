import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Directory, type FileInfo, Filesystem } from '@capacitor/filesystem';
import { base64 } from './base64';

const IN_CACHE = { directory: Directory.Cache };

/** Files of this app: its photos, those of Android's camera, and plugins' copies, for which iOS creates a folder each. */
const OWN_FILES = /^(photo-|PIC_|file\.|[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12})/i;

/** Plugins' copies of files, on Android and on iOS. The user's own photos are in other folders. */
const PLUGIN_COPY = /\/data\/.*\/cache\/|\/Containers\/.*\/(tmp|Caches)\//;

/** Stores photos until they are sent or moved to the data folder: in the phone's cache, or in a browser's memory. */
@Injectable({ providedIn: 'root' })
export class CacheFolderService {
  private readonly isBrowser = !Capacitor.isNativePlatform();
  private emptied?: Promise<unknown>;

  /**
   * Has to be called before files are added: deletes those of earlier runs, once per run. They may include faces, if the phone
   * ended the client while the camera was open.
   */
  async prepare(): Promise<void> {
    if (!this.isBrowser) await (this.emptied ??= this.empty().catch(() => undefined));
  }

  /** Returns the address of the new file. If the phone is full, the photo is only in memory. */
  async write(photo: Blob): Promise<string> {
    if (this.isBrowser) return URL.createObjectURL(photo);
    const file = { path: `photo-${Date.now()}.jpg`, data: await base64(photo), ...IN_CACHE };
    return Filesystem.writeFile(file).then(
      ({ uri }) => uri,
      () => URL.createObjectURL(photo),
    );
  }

  /** Deletes a plugin's copy of a file. Other files stay. */
  async removeCopy(file = ''): Promise<void> {
    if (PLUGIN_COPY.test(file)) await Filesystem.deleteFile({ path: file }).catch(() => undefined);
  }

  private async empty(): Promise<void> {
    const { files } = await Filesystem.readdir({ path: '', ...IN_CACHE });
    const left = files.filter(({ name }) => OWN_FILES.test(name));
    const remove = ({ name: path, type }: FileInfo) =>
      type === 'file'
        ? Filesystem.deleteFile({ path, ...IN_CACHE })
        : Filesystem.rmdir({ path, ...IN_CACHE, recursive: true });
    await Promise.all(left.map(remove));
  }
}
