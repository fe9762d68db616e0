import { titleCase } from '../core/title-case';
import type { OfflinePermitRecord, UploadState } from './offline-permit';
import { photoName, photosOf } from './photo-groups';

/** A notice about a problem with uploaded permits. */
interface UploadNotice {
  header: string;
  text: string;
  /** What the notice says about a permit; undefined if it doesn't concern it. */
  detailOf: (permit: OfflinePermitRecord) => string | undefined;
  /** The member of `upload` that is cleared once the user has read the notice. */
  member: keyof UploadState;
}

export const UPLOAD_NOTICES: UploadNotice[] = [
  {
    header: 'Photos are missing',
    text: 'They were no longer on the phone, so the permits were sent without them.',
    detailOf: (permit) => permit.upload?.lost?.map((index) => photoName(photosOf(permit)[index])).join(', '),
    member: 'lost',
  },
  {
    header: 'Still open on the server',
    text: 'You ended this work, but the server still shows it as open. Tell the Permit Issuer.',
    detailOf: (permit) => endedAfter('surely', permit),
    member: 'openThere',
  },
  {
    header: 'Perhaps still open on the server',
    text: 'The server may still show this permit as open. Ask the Permit Issuer to check.',
    detailOf: (permit) => endedAfter('perhaps', permit),
    member: 'openThere',
  },
];

/** How the user ended a permit that the server has as open. */
function endedAfter(
  isOpenThere: UploadState['openThere'],
  { permit_status, upload = {} }: OfflinePermitRecord,
) {
  const { permit_id, isSent, openThere, ending } = upload;
  const status = ending?.status ?? permit_status;
  const isLate = (permit_id || isSent) && openThere === isOpenThere && status !== 'approved';
  return isLate ? titleCase(status) : undefined;
}

/** Whether the phone can delete the permit: the server has all of it, and the user has read all notices. */
export function canBeRemoved(permit: OfflinePermitRecord): boolean {
  return !!permit.upload?.isSent && !UPLOAD_NOTICES.some(({ detailOf }) => detailOf(permit));
}
