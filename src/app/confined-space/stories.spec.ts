import type { Type } from '@angular/core';
import { confinedSpacePermit } from '../../../permit-server/demo/permits.ts';
import type { Permit } from '../../../permit-server/permits/permit.ts';
import { type Phone, type Tap, testStories } from '../../testing/stories';
import { OpenPermitService } from '../permits/open-permit';
import { PermitEndingComponent } from '../permits/permit-ending.component';
import { AeDeclareEntryPage } from './ae-declare-entry/ae-declare-entry.page';
import { AeHealthPage } from './ae-health/ae-health.page';
import { EsAcceptApprovalPage } from './es-accept-approval/es-accept-approval.page';
import { OpenConfinedSpacePermit } from './open-confined-space-permit';
import { EsMainPage } from './es-main/es-main.page';
import { ApprovalComponent } from './pi-approved/approval.component';

type PermitPhone = Phone<Permit, OpenPermitService>;

/** By his own row, as his screen shows it or would. */
const must =
  (who: string, ...duties: string[]) =>
  ({ role, record, open }: PermitPhone) =>
    role === who &&
    duties.includes((open?.present.own ?? record.rows.find((row) => row.role === role))?.role_action ?? '');

async function decide(phone: PermitPhone, choice: 'approved' | 'rejected'): Promise<Tap<Permit>> {
  const approval = await phone.show('record', ApprovalComponent);
  const inputs = { decide: approval['decide'], leave: approval['leave'] };
  const { comment, go } = phone.decide(choice, inputs);
  const isShown = ({ status, evaluate_comment } = phone.record) =>
    (choice === 'rejected' ? ['REJECTED'] : ['APPROVED', 'ACCEPTED']).includes(status) &&
    (!comment || evaluate_comment.at(-1) === comment);
  return { go, isShown };
}

async function end(phone: PermitPhone, call: 'close' | 'terminate', status: string): Promise<Tap<Permit>> {
  const page = await phone.show('record', PermitEndingComponent, { words: {}, home: '', highRisk: false });
  if (!page['photo']()) page['photo'].set(await phone.photograph());
  const { url } = page['photo']()!;
  const isShown = ({ record } = phone) =>
    record.status === status && record.permit_forms['permit_site_image_url'] === url;
  return {
    go: () => (call === 'close' ? page['close']() : page['terminate']('Rain', page['photo']()!)),
    isShown,
    // Somebody may have gone in: closing waits for a look.
    ...(call === 'terminate' && { about: () => undefined }),
  };
}

const tap =
  <T extends object>(
    type: Type<T>,
    go: (page: T) => Promise<unknown>,
    isShown: (record: Permit) => boolean,
  ) =>
  async (phone: PermitPhone): Promise<Tap<Permit>> => {
    const page = await phone.show('record', type);
    return { go: () => go(page), isShown: () => isShown(phone.record) };
  };
const entrant = ({ rows }: Permit) => rows.find(({ role }) => role === 'AE')!;

testStories<Permit, OpenPermitService>('a confined-space permit', {
  phones: {
    Aminah: ['aminah', '1:ES'],
    'Aminah on her other phone': ['aminah', '1:ES'],
    Kumar: ['kumar', '1:AE'],
    Noraini: ['noraini', '1:PI'],
  },
  begin: (['filled in', 'submitted', 'approved', 'rejected', 'accepted', 'entered'] as const).map(
    (last) => (world) => confinedSpacePermit(world, last),
  ),
  open: OpenConfinedSpacePermit,
  as: OpenPermitService,
  things: () => ({}),
  acts: {
    'submits it': {
      isOffered: must('ES', 'review and submit', 'review and resubmit'),
      act: tap(
        EsMainPage,
        (page) => page['submit'](),
        ({ status }) => status === 'SUBMITTED',
      ),
    },
    'answers its rejection': {
      isOffered: must('ES', 'acknowledge rejection'),
      act: tap(
        EsMainPage,
        (page) => page['edit'](),
        ({ rows }) => rows[0].role_action === 'review and resubmit',
      ),
    },
    'accepts its approval': {
      isOffered: must('ES', 'pending ES acceptance'),
      act: tap(
        EsAcceptApprovalPage,
        (page) => page['acceptPermit'](),
        ({ status }) => status === 'ACCEPTED',
      ),
    },
    'declares his health': {
      isOffered: must('AE', 'form completed', 'declare entry and start work'),
      act: async (phone) => {
        const page = await phone.show('record', AeHealthPage);
        const isShown = ({ permit_forms } = phone.record) =>
          permit_forms.permit_form_work_type_confined_space!.form_segment_ae!.at(-1)!.is_healthy;
        return { go: () => page['submit'](true), isShown, about: () => undefined };
      },
    },
    'goes in': {
      isOffered: must('AE', 'declare entry and start work'),
      act: tap(
        AeDeclareEntryPage,
        (page) => page['submit'](),
        (record) =>
          record.status === 'ACCEPTED' && !!entrant(record).entry_time && !entrant(record).exit_time,
      ),
    },
    'approves it': { isOffered: must('PI', 'approve or reject'), act: (phone) => decide(phone, 'approved') },
    'rejects it': { isOffered: must('PI', 'approve or reject'), act: (phone) => decide(phone, 'rejected') },
    'closes it': {
      isOffered: must('ES', 'start work and close'),
      act: (phone) => end(phone, 'close', 'CLOSED'),
    },
    'terminates it': {
      isOffered: must('ES', 'start work and close'),
      act: (phone) => end(phone, 'terminate', 'TERMINATED'),
    },
  },
});
