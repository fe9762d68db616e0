/** A photo that the server doesn't have yet, as drafts name it. */
const ADDRESS = /\/pending\/\d{13}_\d{1,4}\.\w+/g;

/** The address of a new photo. Its file may lie anywhere: `DataFolderService` knows it by its name. */
export function newLocalPhoto(extension: string): string {
  return `/pending/${Date.now()}_${Math.floor(Math.random() * 10_000)}.${extension || 'bin'}`;
}

/**
 * The photos that a value names by their local addresses. `file` and `fileUrl` only say where a photo was on the phone:
 * they are recorded beside its URL.
 */
export function localPhotosIn(value: unknown): string[] {
  const text = JSON.stringify(value, (name, part) => (/^file(Url)?$/.test(name) ? undefined : part)) ?? '';
  return text.match(ADDRESS) ?? [];
}
