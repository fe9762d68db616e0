import { Capacitor } from '@capacitor/core';
import { Directory, type FileInfo, Filesystem } from '@capacitor/filesystem';
import { UserError } from '../api/failure';

/** The folder of stored records. It exists from the first start on. */
export const RECORDS = 'records';

/** The app's own folder. On an iPhone, any other one would be copied to its owner's cloud. */
export function ownFolder(): { directory: Directory } {
  return { directory: Capacitor.getPlatform() === 'ios' ? Directory.LibraryNoCloud : Directory.Data };
}

/**
 * Throws for data that is on the phone but can't be read now, because the phone is still locked after a start, or has too many
 * files open.
 */
export function unreadable(): never {
  throw new UserError("This phone can't read its saved entries. Please try again.");
}

/**
 * Lists one of the app's folders, without the entry `always`. That always exists: if it is missing, the list is wrong, and this
 * throws. Android returns an empty list for a folder that it can't read, and iOS doesn't tell whether the folder exists.
 */
export async function filesIn(path: string, always: string): Promise<FileInfo[]> {
  const { files } = await Filesystem.readdir({ path, ...ownFolder() }).catch(() => ({ files: [] }));
  if (!files.some(({ name }) => name === always)) unreadable();
  return files.filter(({ name }) => name !== always);
}
