import { Capacitor } from '@capacitor/core';
import { Directory, type FileInfo, Filesystem } from '@capacitor/filesystem';
import { UserError } from '../api/failure';

/** The folder of its records, which is there from the first start on. */
export const RECORDS = 'records';

/** Where the app's own files lie. An iPhone copies any other folder to its owner's cloud. */
export function ownFolder(): { directory: Directory } {
  return { directory: Capacitor.getPlatform() === 'ios' ? Directory.LibraryNoCloud : Directory.Data };
}

/** What is on the phone is there, and can't be read now: after a start that nobody has unlocked, or with too much open. */
export function unreadable(): never {
  throw new UserError("This phone can't read its saved entries. Please try again.");
}

/**
 * What lies in one of the app's own folders, beside what is `always` there. Only that shows that the phone could look: an
 * Android phone calls a folder empty that it can't read, and an iPhone doesn't say whether there is one.
 */
export async function filesIn(path: string, always: string): Promise<FileInfo[]> {
  const { files } = await Filesystem.readdir({ path, ...ownFolder() }).catch(() => ({ files: [] }));
  if (!files.some(({ name }) => name === always)) unreadable();
  return files.filter(({ name }) => name !== always);
}
