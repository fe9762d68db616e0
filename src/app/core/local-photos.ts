/** Matches the local address of a photo that isn't uploaded yet. */
const ADDRESS = /\/pending\/\d{13}_\d{1,4}\.\w+/g;

/** Returns the address for a new photo. `DataFolderService` finds the file by the name in it. */
export function newLocalPhoto(extension: string): string {
  return `/pending/${Date.now()}_${Math.floor(Math.random() * 10_000)}.${extension || 'bin'}`;
}

/**
 * Returns the local addresses of photos that a value contains. Skips `file` and `fileUrl`: they only record where an uploaded
 * photo was on the phone.
 */
export function localPhotosIn(value: unknown): string[] {
  const text = JSON.stringify(value, (name, part) => (/^file(Url)?$/.test(name) ? undefined : part)) ?? '';
  return text.match(ADDRESS) ?? [];
}
