import type { UploadResult } from './photo';

/**
 * Returns a draft in which uploaded photos have their URLs in place of local addresses, and what was recognised on them. Returns
 * the same object if it contains none of them.
 */
export function withUploads<T>(draft: T, uploads: ReadonlyMap<unknown, UploadResult>): T {
  if (typeof draft === 'string') return (uploads.get(draft)?.url ?? draft) as T;
  if (typeof draft !== 'object' || !draft) return draft;
  const photo = 'url' in draft && uploads.get(draft.url);
  if (photo) return { ...draft, ...photo };

  const changes: Record<string, unknown> = {};
  for (const [name, value] of Object.entries(draft)) {
    // `file` only records where the photo was on the phone.
    const latest: unknown = name === 'file' ? value : withUploads(value, uploads);
    if (latest === value) continue;
    changes[name] = latest;
    const recognition = name.replace(/_url$/, '_recognition');
    if (recognition !== name && recognition in draft) changes[recognition] = uploads.get(value)?.objDetection;
  }
  if (!Object.keys(changes).length) return draft;
  return Array.isArray(draft) ? (Object.assign([...draft], changes) as T) : { ...draft, ...changes };
}
