import { settle } from '../permit-server/compliance/checklist.ts';
import { complianceChecklist } from '../permit-server/demo/checklists.ts';
import { expect, received, test } from './journey.ts';

const LIST = 'GET qaci/get-assigned-checklist-list';
/** Nobody learns at first what became of it; a browser may have tried again by itself. */
const LOST = /No answer from the server|by you now/;

interface Decision {
  by: [loginId: string, role: string];
  /** What has happened to the checklist last. */
  after: Parameters<typeof complianceChecklist>[1];
  call: string;
  taps: string[];
  status: string;
}

const decisions: Record<string, Decision> = {
  'an assessment is submitted': {
    by: ['zainab', 'Quality Assessment'],
    after: 'returned',
    call: 'submit-checklist-request',
    taps: ['Submit'],
    status: 'QA SUBMITTED',
  },
  'an assessment is cancelled': {
    by: ['zainab', 'Quality Assessment'],
    after: 'returned',
    call: 'cancel-checklist-qa',
    taps: ['Cancel', 'Yes'],
    status: 'QA CANCELLED',
  },
  'an inspection is submitted': {
    by: ['daniel', 'Compliance Inspection'],
    after: 'inspected',
    call: 'inspect-checklist-request',
    taps: ['Submit'],
    status: 'CI SUBMITTED',
  },
  'an inspection is cancelled': {
    by: ['daniel', 'Compliance Inspection'],
    after: 'inspection returned',
    call: 'cancel-checklist-ci',
    taps: ['Cancel', 'Yes'],
    status: 'CI CANCELLED',
  },
};
for (const [name, { by, after, call, taps, status }] of Object.entries(decisions)) {
  test(`${name} once, whatever answer is lost`, async ({ phone, server }) => {
    const checklist = complianceChecklist(server.world, after);
    await phone.signInToCompliance(...by);
    if (by[0] === 'daniel') await phone.turnTo('Checklist');
    await phone.openPermit(checklist.number);

    server.rehearsal.lose(`PUT qaci/${call}`);
    server.rehearsal.refuse(LIST, 'Out of reach', { httpStatus: 502 });
    for (const button of taps) await phone.tap(button);
    await phone.expectToast(LOST);
    expect(checklist.status).toBe(status);
    for (const button of taps) await phone.tap(button);
    await expect(phone.page).toHaveURL(/-cm-landing/);
    expect(checklist.status).toBe(status);
  });
}

test('only what the server has counts as handed in', async ({ phone, server }) => {
  const checklist = complianceChecklist(server.world, 'returned');
  await phone.signInToCompliance('zainab', 'Quality Assessment');
  await phone.openPermit(checklist.number);
  await phone.fill('Summary of Findings', 'Two points');
  server.rehearsal.lose('PUT qaci/submit-checklist-request');
  server.rehearsal.refuse(LIST, 'Out of reach', { httpStatus: 502 });
  await phone.tap('Submit');
  await phone.expectToast(LOST);
  expect(checklist.status).toBe('QA SUBMITTED');

  await phone.fill('Summary of Findings', 'Three points');
  await phone.tap('Submit');
  await phone.expectToast(/can't be changed by you now/);
  await phone.fill('Summary of Findings', 'Two points');
  await phone.tap('Submit');
  await phone.expectPath('/tabs-cm/qa-cm-landing');
});

test('a rework is handed in once, also when the answer is lost', async ({ phone, server }) => {
  const checklist = complianceChecklist(server.world, 'accepted');
  await phone.signInAs('bala', 'Rework', 'landing-cm');
  await phone.openPermit(checklist.number);
  await expect(phone.page.getByText(/The inspector saw/)).toHaveCount(0);
  await phone.answer('Walkways are free', 'C');
  await phone.addEvidence('1 Housekeeping', 'Camera');
  await phone.takePhoto();
  server.rehearsal.lose('PUT qaci/submit-rework-segment');
  await phone.tap('Submit');
  await phone.expectPath('/tabs-cm/rework-cm-landing');
  await phone.expectText('No checklist yet...');
  expect(checklist.status).toBe('REWORK SUBMITTED');
});

test('nobody takes a colleague’s rework for his own', async ({ phone, server }) => {
  const checklist = complianceChecklist(server.world, 'accepted');
  await phone.signInAs('bala', 'Rework', 'landing-cm');
  server.rehearsal.refuse('GET qaci/rework-segment', 'Too busy');
  await phone.openPermit(checklist.number);
  await phone.expectText('What is asked could not be loaded');
  await phone.tap('Try again');
  await phone.answer('Walkways are free', 'C');
  await phone.addEvidence('1 Housekeeping', 'Camera');
  await phone.takePhoto();

  const person = server.world.people.find(({ username }) => username === 'fatin')!;
  settle(server.world, checklist, 'reworked', {}, { person, role: 'REWORK', permitType: 4 });
  await phone.tap('Submit');
  await phone.expectToast('This rework was handed in already');
  expect(received(server, 'PUT qaci/submit-rework-segment')).toHaveLength(0);
  await expect(phone.page.getByRole('radio', { name: 'Comply', exact: true }).first()).toBeChecked();
});
