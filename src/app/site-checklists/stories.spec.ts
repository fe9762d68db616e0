import { siteChecklist } from '../../../permit-server/demo/checklists.ts';
import type { SiteChecklist } from '../../../permit-server/site-checklists/checklist.ts';
import { type Phone, type Tap, testStories } from '../../testing/stories';
import { PhotosService } from '../photos/photos.service';
import type { SsChecklistSegment } from './checklist';
import { ChecklistService } from './checklist.service';
import { answersIn } from './equipment';
import { OpenSiteChecklistService } from './open-site-checklist';
import { RequesterSsChecklistPage } from './requester-ss-checklist/requester-ss-checklist.page';
import { SupervisorSsApprovedPage } from './supervisor-ss-approved/supervisor-ss-approved.page';

type ChecklistPhone = Phone<SiteChecklist, OpenSiteChecklistService>;

const isOpenFor =
  (who: string, ...states: string[]) =>
  ({ role, record, open }: ChecklistPhone) =>
    role === who && states.includes(open?.present.checklist_status ?? record.status);
const mayFillIn = isOpenFor('REQUESTER', 'SUBMITTED', 'REJECTED');
const mayDecide = isOpenFor('SUPERVISOR', 'SUBMITTED');

const fillIn = (phone: ChecklistPhone) => phone.show('checklist', RequesterSsChecklistPage);

async function decide(phone: ChecklistPhone, choice: 'approved' | 'rejected'): Promise<Tap<SiteChecklist>> {
  const review = await phone.show('checklist', SupervisorSsApprovedPage);
  const inputs = { decide: review['review'], leave: review['leave'] };
  const { comment, go } = phone.decide(choice, inputs);
  const isShown = ({ status, review_comment } = phone.record) =>
    status === choice.toUpperCase() && (!comment || review_comment.at(-1) === comment);
  return { go, isShown };
}

testStories<SiteChecklist, OpenSiteChecklistService>('a site checklist', {
  phones: {
    Hafiz: ['hafiz', '3:REQUESTER'],
    'Hafiz on his other phone': ['hafiz', '3:REQUESTER'],
    Ismail: ['ismail', '3:SUPERVISOR'],
    'Ismail on his other phone': ['ismail', '3:SUPERVISOR'],
  },
  begin: (['submitted', 'rejected'] as const).map((last) => (world) => siteChecklist(world, last)),
  open: OpenSiteChecklistService,
  things: () => ({}),
  acts: {
    'photographs the equipment': {
      isOffered: mayFillIn,
      act: async (phone) => {
        const page = await fillIn(phone);
        const place = page['segments']()!.findIndex(({ images }) => images?.length);
        const [old] = page['segments']()![place].images!;
        page['enter'](place, { images: [await phone.photograph()] });
        await phone.get(PhotosService).deletePhoto(old.url);
      },
    },
    'counts the equipment': {
      isOffered: mayFillIn,
      act: async (phone) => {
        const page = await fillIn(phone);
        const { quantity } = page['segments']()![0].equipmentsData[0];
        page['enterItem'](0, 0, { quantity: quantity + 1 });
      },
    },
    'hands it in': {
      isOffered: mayFillIn,
      act: async (phone) => {
        const page = await fillIn(phone);
        page['agree']();
        const { checklist_segment } = phone
          .get(ChecklistService)
          .parseChecklistSegmentsToRequest(phone.record._id, page['segments']()!);
        const isShown = ({ status, checklist_segment: stored } = phone.record) =>
          status !== 'REJECTED' &&
          answersIn(stored as unknown as SsChecklistSegment[]) === answersIn(checklist_segment);
        const about = ({ status, checklist_segment, review_comment }: SiteChecklist) => [
          status === 'APPROVED',
          answersIn(checklist_segment as unknown as SsChecklistSegment[]),
          review_comment,
        ];
        return { go: () => page['submit'](), isShown, about };
      },
    },
    'lets it go on': { isOffered: mayDecide, act: (phone) => decide(phone, 'approved') },
    'sends it back': { isOffered: mayDecide, act: (phone) => decide(phone, 'rejected') },
  },
});
