import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Directory, Filesystem } from '@capacitor/filesystem';
import { OWN_FILE, newFileName } from '../local-photos';
import { base64 } from './base64';
import { RECORDS, filesIn, ownFolder, unreadable } from './own-folder';
import { PhoneFull } from './phone-full';

/** An empty file, in place of a lost one. For any other unknown address, a web server may return its first page. */
const EMPTY_FILE = 'data:,';

/**
 * Files that stay on the phone until the app is removed. They are identified by name, because iOS moves the folder when the app
 * is updated. In a browser, they are in its database. Screens can show them after `open`.
 */
@Injectable({ providedIn: 'root' })
export class DataFolderService {
  private readonly isBrowser = !Capacitor.isNativePlatform();
  private address = '';
  private opening?: Promise<void>;
  /** Current addresses of the files that aren't in the folder yet, by name. In a browser, all files have one, in memory. */
  private readonly shown = new Map<string, string>();

  open(): Promise<void> {
    this.opening ??= this.prepare()
      // In a browser, a file may have been removed since the folder was listed.
      .catch(() => this.prepare())
      .catch(unreadable)
      .finally(() => (this.opening = undefined));
    return this.opening;
  }

  private async prepare(): Promise<void> {
    const { directory } = ownFolder();
    this.address = (await Filesystem.getUri({ path: '', directory })).uri.replace(/\/?$/, '/');
    if (directory !== Directory.Data) await this.moveTo(directory);
    if (!this.isBrowser) return;
    const { files } = await Filesystem.readdir({ path: '', directory });
    for (const { name } of files) {
      if (this.shown.has(name)) continue;
      const { data } = await Filesystem.readFile({ path: name, directory });
      this.shown.set(name, URL.createObjectURL(data as Blob));
    }
  }

  /** Moves the files of earlier versions here: iPhones copy the old folder to their owner's cloud. */
  private async moveTo(toDirectory: Directory): Promise<void> {
    await Filesystem.mkdir({ path: '', directory: toDirectory }).catch(() => undefined); // it exists already
    const { files } = await Filesystem.readdir({ path: '', directory: Directory.Data });
    for (const { name } of files.filter(({ uri }) => OWN_FILE.test(uri))) {
      await Filesystem.rename({ from: name, to: name, directory: Directory.Data, toDirectory });
    }
  }

  /** Copies a file here, and returns the address to store in records. Throws a message for the user if there is no room. */
  async keep(file: string): Promise<string> {
    const [, base, extension = 'jpg'] = /([^/.]*)(?:\.(\w+))?[^/]*$/.exec(file)!;
    const path = `${base.replace(/[^\w-]/g, '')}${newFileName(extension)}`;
    try {
      if (!this.isBrowser) {
        return (await Filesystem.copy({ from: file, to: path, toDirectory: ownFolder().directory })).uri;
      }
      const data = await (await fetch(file)).blob();
      const { uri } = await Filesystem.writeFile({ path, data, ...ownFolder() });
      this.shown.set(path, URL.createObjectURL(data));
      return uri;
    } catch {
      throw new PhoneFull();
    }
  }

  /** Assigns an address in this folder to a file, which stays where it is until `move`. */
  adopt(file: string, address: string): void {
    this.shown.set(OWN_FILE.exec(address)![1], file);
  }

  /** Moves an adopted file here. That works on a full phone, too, unless the file is only in memory. */
  async move(address: string): Promise<void> {
    const path = OWN_FILE.exec(address)![1];
    const file = this.shown.get(path)!;
    await this.open();
    if (this.isBrowser || file.startsWith('blob:')) {
      const content = await (await fetch(file)).blob();
      const data = this.isBrowser ? content : await base64(content);
      await Filesystem.writeFile({ path, data, ...ownFolder() });
    } else {
      await Filesystem.rename({ from: file, to: path, toDirectory: ownFolder().directory });
      this.shown.delete(path);
    }
  }

  async remove(address: string): Promise<void> {
    const path = OWN_FILE.exec(address)![1];
    this.shown.delete(path);
    await Filesystem.deleteFile({ path, ...ownFolder() }).catch(() => undefined); // it may never have been moved here
  }

  /** Whether a file is missing or empty. Throws if the phone can't tell now. */
  async isLost(address: string): Promise<boolean> {
    await this.open();
    const name = OWN_FILE.exec(address)?.[1];
    if (this.isBrowser || this.shown.has(name!)) return !this.shown.has(name!);
    return !(await filesIn('', RECORDS)).some((file) => file.name === name && file.size);
  }

  /** Returns a file's current address. Other addresses are returned unchanged. */
  locate(address: string): string {
    const name = OWN_FILE.exec(address)?.[1];
    if (!name) return address;
    return this.shown.get(name) ?? (this.isBrowser ? EMPTY_FILE : this.address + name);
  }
}
