/** Matches the local address of a photo that isn't uploaded yet. */
const ADDRESS = /\/pending\/\d{13}_\d{1,4}\.\w+/g;

/** The address of a file in the app's data folder, and its name, which ends with the time and a random number. */
export const OWN_FILE = /^(?:file:|\/).*\/([\w-]*\d{13}_\d{1,4}\.\w+)$/;

/** Ends the names of this run's files. It starts at random, because another window may store one at the same time. */
let fileNumber = Math.floor(Math.random() * 10_000);

/** Returns the end of a new file's name, which no other file on the phone has: the time and a number. */
export function newFileName(extension: string): string {
  fileNumber = (fileNumber + 1) % 10_000;
  return `${Date.now()}_${fileNumber}.${extension}`;
}

/** Returns the address for a new photo. `DataFolderService` finds the file by the name in it. */
export function newLocalPhoto(extension: string): string {
  return `/pending/${newFileName(extension || 'bin')}`;
}

/**
 * Returns the local addresses of photos that a value contains. Skips `file` and `fileUrl`: they only record where an uploaded
 * photo was on the phone.
 */
export function localPhotosIn(value: unknown): string[] {
  const text = JSON.stringify(value, (name, part) => (/^file(Url)?$/.test(name) ? undefined : part)) ?? '';
  return text.match(ADDRESS) ?? [];
}
