export type Platform = 'android' | 'ios';

/** An error of a native plugin. The client gets its message and code. */
export class NativeFailure extends Error {
  readonly code?: string;

  constructor(message: string, code?: string) {
    super(message);
    this.code = code;
  }
}

/** The paths of the client's folders. On an iPhone they change with each update of the app. */
const ANDROID = '/data/user/0/com.zuvo.client';
const IPHONE = '/var/mobile/Containers/Data/Application/5D1A0F37-92C4-4E5B-8F0E-6A7C2B9D1E40';
const FOLDERS: Record<Platform, Record<string, string>> = {
  android: { DATA: `${ANDROID}/files`, CACHE: `${ANDROID}/cache` },
  ios: {
    DATA: `${IPHONE}/Documents`,
    CACHE: `${IPHONE}/Library/Caches`,
    TEMPORARY: `${IPHONE}/tmp`,
    LIBRARY_NO_CLOUD: `${IPHONE}/Library/NoCloud`,
  },
};

/** A phone's files by their full paths, and documents of other apps by their `content://` addresses. */
export class PhoneFiles {
  readonly content = new Map<string, Buffer>();
  readonly folders: Record<string, string>;
  /** The phone has no space left: writing fails. */
  isFull = false;
  /** Whether a file can be read now. If not, it still exists. */
  canRead: (path: string) => boolean = () => true;
  canList = true;
  private readonly made: Set<string>;

  readonly platform: Platform;

  constructor(platform: Platform) {
    this.platform = platform;
    this.folders = FOLDERS[platform];
    this.made = new Set(Object.values(this.folders).filter((folder) => !folder.endsWith('NoCloud')));
  }

  /** The full path for a call's `path`, which is relative to a folder, or else a path or `file://` address. */
  path(path: string, folder?: string): string {
    const full = folder ? `${this.folders[folder]}/${path}` : decodeURI(path.replace(/^file:\/\//, ''));
    return full.replace(/\/+$/, '');
  }

  address(path: string): string {
    return `file://${encodeURI(path)}`;
  }

  read(path: string): Buffer {
    const content = this.content.get(path);
    if (!content) throw new NativeFailure(`The file at '${path}' does not exist.`, 'OS-PLUG-FILE-0008');
    if (!this.canRead(path)) throw new NativeFailure('Input/output error', 'OS-PLUG-FILE-0013');
    return content;
  }

  /** Writes a file. On a full phone this fails, but leaves an empty file. */
  write(path: string, content: Buffer, recursive = false): void {
    const folder = path.replace(/\/[^/]*$/, '');
    if (recursive) this.make(folder);
    if (!this.isFolder(folder)) throw new NativeFailure('Missing parent directory', 'OS-PLUG-FILE-0011');
    this.content.set(path, this.isFull ? Buffer.alloc(0) : content);
    if (this.isFull) throw new NativeFailure('No space left on device', 'OS-PLUG-FILE-0013');
  }

  make(folder: string): void {
    this.made.add(folder);
  }

  remove(path: string): void {
    this.read(path);
    this.content.delete(path);
  }

  removeFolder(folder: string, recursive = false): void {
    if (!this.isFolder(folder)) throw new NativeFailure('It does not exist.', 'OS-PLUG-FILE-0008');
    const inside = this.list(folder);
    if (inside.length && !recursive) throw new NativeFailure('It has contents.', 'OS-PLUG-FILE-0012');
    for (const path of this.content.keys()) if (path.startsWith(`${folder}/`)) this.content.delete(path);
    for (const path of this.made) if (`${path}/`.startsWith(`${folder}/`)) this.made.delete(path);
  }

  /** The paths of the files and folders directly in this folder. */
  list(folder: string): string[] {
    if (!this.isFolder(folder)) throw new NativeFailure('It does not exist.', 'OS-PLUG-FILE-0008');
    // Android returns an empty list for a folder that it can't read.
    if (!this.canList && this.platform === 'android') return [];
    if (!this.canList) throw new NativeFailure('You don’t have permission to view it.', 'OS-PLUG-FILE-0013');
    const inside = [...this.content.keys(), ...this.made].filter((path) => path.startsWith(`${folder}/`));
    return [...new Set(inside.map((path) => `${folder}/${path.slice(folder.length + 1).split('/')[0]}`))];
  }

  isFolder(path: string): boolean {
    return this.made.has(path) || [...this.content.keys()].some((file) => file.startsWith(`${path}/`));
  }
}
