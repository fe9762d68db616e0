import { titleCase } from '../core/title-case';
import type { OfflinePermitRecord, UploadState } from './offline-permit';
import { photoName, photosOf } from './photo-groups';

/** What the user of a permit must learn of its way to the server. */
interface UploadNews {
  header: string;
  words: string;
  /** What of the permit it is about; nothing where there is nothing to learn. */
  of: (permit: OfflinePermitRecord) => string | undefined;
  /** What of its `upload` says so, until he has read it. */
  member: keyof UploadState;
}

export const UPLOAD_NEWS: UploadNews[] = [
  {
    header: 'Photos are missing',
    words: 'They were no longer on the phone, so the permits were sent without them.',
    of: (permit) => permit.upload?.lost?.map((place) => photoName(photosOf(permit)[place])).join(', '),
    member: 'lost',
  },
  {
    header: 'Still open on the server',
    words: "You ended this permit, but it's still open on the server. Tell the Permit Issuer.",
    of: (permit) => endedAfter('surely', permit),
    member: 'openThere',
  },
  {
    header: 'Perhaps still open on the server',
    words: 'The server may still show this permit as open. Ask the Permit Issuer to check.',
    of: (permit) => endedAfter('perhaps', permit),
    member: 'openThere',
  },
];

/** How its user has ended it, once the server has it, too. */
function endedAfter(then: UploadState['openThere'], { permit_status, upload = {} }: OfflinePermitRecord) {
  const { permit_id, isSent, openThere, ending } = upload;
  const status = ending?.status ?? permit_status;
  const isLate = (permit_id || isSent) && openThere === then && status !== 'approved';
  return isLate ? titleCase(status) : undefined;
}

/** It may leave the phone: the server has all of it, and its user knows what there is to know. */
export function mayLeave(permit: OfflinePermitRecord): boolean {
  return !!permit.upload?.isSent && !UPLOAD_NEWS.some(({ of }) => of(permit));
}
