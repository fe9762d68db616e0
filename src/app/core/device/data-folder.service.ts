import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Directory, Filesystem } from '@capacitor/filesystem';
import { base64 } from './base64';
import { RECORDS, filesIn, ownFolder, unreadable } from './own-folder';
import { PhoneFull } from './phone-full';

/** A file that was kept here, and its name: that ends with the time, and a number for what was kept at the same time. */
const KEPT = /^(?:file:|\/).*\/([\w-]*\d{13}_\d{1,4}\.\w+)$/;

/** An empty file. A web server would answer any other address that leads nowhere with its first page. */
const LOST = 'data:,';

/**
 * Files that stay on the phone until the app is removed. They are known by their names: with an update of the app, iOS
 * moves the folder. In a browser they lie in its database. Screens can show them after `open`.
 */
@Injectable({ providedIn: 'root' })
export class DataFolderService {
  private readonly isBrowser = !Capacitor.isNativePlatform();
  private address = '';
  private opening?: Promise<void>;
  /** Where files are shown from that aren't in the folder yet, by their names; in a browser, all are shown from memory. */
  private readonly shown = new Map<string, string>();

  open(): Promise<void> {
    this.opening ??= this.prepare()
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

  /** Earlier versions kept them where an iPhone copies them to its owner's cloud. */
  private async moveTo(toDirectory: Directory): Promise<void> {
    await Filesystem.mkdir({ path: '', directory: toDirectory }).catch(() => undefined); // it is there
    const { files } = await Filesystem.readdir({ path: '', directory: Directory.Data });
    for (const { name } of files.filter(({ uri }) => KEPT.test(uri))) {
      await Filesystem.rename({ from: name, to: name, directory: Directory.Data, toDirectory });
    }
  }

  /** Copies a file here; gives the address under which records know it. Throws for the user if there is no room. */
  async keep(file: string): Promise<string> {
    const [, base, extension = 'jpg'] = /([^/.]*)(?:\.(\w+))?[^/]*$/.exec(file)!;
    const path = `${base.replace(/[^\w-]/g, '')}${Date.now()}_${Math.floor(Math.random() * 10_000)}.${extension}`;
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

  /** Gives a file an address here. It is shown and read from where it is, until it can be moved. */
  adopt(file: string, address: string): void {
    this.shown.set(KEPT.exec(address)![1], file);
  }

  /** Moves an adopted file here. On a full phone, too, there is room for that, unless the file is in memory. */
  async move(address: string): Promise<void> {
    const path = KEPT.exec(address)![1];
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
    const path = KEPT.exec(address)![1];
    this.shown.delete(path);
    await Filesystem.deleteFile({ path, ...ownFolder() }).catch(() => undefined); // it may never have been moved here
  }

  /** Whether a file is known to be lost, as a whole. Throws where the phone can't tell: it may be there. */
  async isLost(address: string): Promise<boolean> {
    await this.open();
    const name = KEPT.exec(address)?.[1];
    if (this.isBrowser || this.shown.has(name!)) return !this.shown.has(name!);
    return !(await filesIn('', RECORDS)).some((file) => file.name === name && file.size);
  }

  /** Where a file lies now; the same address for one that isn't kept here. */
  locate(address: string): string {
    const name = KEPT.exec(address)?.[1];
    if (!name) return address;
    return this.shown.get(name) ?? (this.isBrowser ? LOST : this.address + name);
  }
}
