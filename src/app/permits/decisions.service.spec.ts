import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import { changeRequest, confinedSpacePermit, highRiskPermit } from '../../../permit-server/demo/permits.ts';
import type { World } from '../../../permit-server/world.ts';
import { startClient } from '../../testing/calls';
import { type DecidingCall, DecisionsService } from './decisions.service';

type Make = (world: World) => { _id: string };
const confined =
  (last: Parameters<typeof confinedSpacePermit>[1]): Make =>
  (world) =>
    confinedSpacePermit(world, last);
const highRisk =
  (last: Parameters<typeof highRiskPermit>[1]): Make =>
  (world) =>
    highRiskPermit(world, last);
const change =
  (last: Parameters<typeof changeRequest>[2]): Make =>
  (world) =>
    changeRequest(world, highRiskPermit(world, 'approved'), last);

const ES = ['aminah', '1:ES'];
const AE = ['kumar', '1:AE'];
const PI = ['noraini', '1:PI'];
const REQUESTER = ['hafiz', '2:REQUESTER'];
const SUPERVISOR = ['ismail', '2:SUPERVISOR'];
const HR_PI = ['noraini', '2:PI'];

const CHANGE = 'permit/permit-change';
/** A decision is sent with words, which the record keeps. */
const wordsOf = (call: DecidingCall, text: string) => {
  const [, name] = /(review|evaluate)-permit/.exec(call) ?? [];
  return name ? { [`${name}_comment`]: text } : {};
};

/** Each decision, who makes it, on what; and a state that looks alike, in which it isn't done. */
const DECISIONS: [DecidingCall, who: string[], on: Make, not: Make, sent?: object][] = [
  ['permit/create-permit-request', ES, confined('drafted'), confined('rejected')],
  ['permit/review-permit-request', ES, confined('filled in'), confined('rejected'), { review_result: true }],
  [
    'permit/review-permit-request',
    SUPERVISOR,
    highRisk('amended'),
    highRisk('closed'),
    { review_result: false },
  ],
  [
    'permit/evaluate-permit-request',
    PI,
    confined('submitted'),
    confined('rejected'),
    { evaluation_result: true },
  ],
  [
    'permit/evaluate-permit-request',
    HR_PI,
    highRisk('submitted'),
    highRisk('approved'),
    { evaluation_result: false },
  ],
  ['permit/acknowledge-permit-reject', ES, confined('rejected'), confined('submitted')],
  ['permit/accept-permit-request', ES, confined('approved'), confined('closed')],
  // He is out again, or everybody is: an earlier entry proves nothing.
  ['permit/update-ae-entry-time', AE, confined('accepted'), confined('left')],
  ['permit/update-ae-entry-time', AE, confined('accepted'), confined('terminated')],
  ['permit/update-ae-exit-time', ES, confined('entered'), confined('accepted'), { ae_id: 'person-kumar' }],
  ['permit/close-permit', ES, confined('left'), confined('terminated')],
  ['permit/terminate-permit', ES, confined('accepted'), confined('expired')],
  ['permit/acknowledge-permit-complete', PI, confined('closed'), confined('submitted')],
  [`${CHANGE}/create-permit-change-request`, REQUESTER, change('drafted'), change('rejected')],
  [
    `${CHANGE}/review-permit-change-request`,
    SUPERVISOR,
    change('requested'),
    change('approved'),
    { review_change_result: true },
  ],
  [
    `${CHANGE}/evaluate-permit-change-request`,
    HR_PI,
    change('submitted'),
    change('approved'),
    { evaluate_change_result: false },
  ],
];

test.each(DECISIONS)('%s by %s', async (call, who, on, not, sent) => {
  const { server } = await startClient({}, who);
  const decisions = TestBed.inject(DecisionsService);
  const path = `POST ${call.replace(/^\//, '')}`;
  const send = (_id: string, words = '-') => decisions.send(call, { _id, ...wordsOf(call, words), ...sent });
  const decide = (make: Make) => send(make(server.world)._id);

  const { _id } = on(server.world);
  server.rehearsal.lose(path);
  await send(_id);
  // The server refuses a second time what it has done.
  await send(_id);
  expect(server.rehearsal.requests.filter((request) => request.call === path)).toHaveLength(2);

  if (Object.keys(wordsOf(call, '')).length)
    await expect(send(_id, 'Better now'), 'other words').rejects.toThrow("can't be");
  await expect(decide(not), 'what is not done').rejects.toThrow(/can't be|Nobody of that name/);
  server.rehearsal.refuse(path, 'Not now');
  await expect(decide(on), 'what was refused').rejects.toThrow('Not now');
});
