/*
 * Drives the order number field of two workbench pages and checks both ends of it: what the user
 * sees, and which requests reach the permit server. A test opens a page, picks a category, then
 * searches, types or copies a number. The outcome is read from the fields or from the JSON that
 * the page shows as its status. The server object is shared with the test, so a test can change
 * its people or make it refuse a call before the client asks.
 */
import { expect, received, test } from './journey.ts';
import type { Phone } from './phone.ts';

test.use({ client: 'workbench' });

/**
 * The label of the field is also part of the name of its search button, so both are looked up with
 * this one text.
 */
const NUMBER = 'LOR / REKTO / ZAV / ZIR / Order No';

test("searches the contractor's order numbers", async ({ phone, server }) => {
  await phone.open('project-number');
  await expect(phone.field(NUMBER)).toBeDisabled();
  await phone.choose('Project Category', 'Dalvo');

  await phone.fill(NUMBER, '410');
  await phone.tap(`Search ${NUMBER}`);
  await phone.expectToast('Please enter at least 4 letters');
  // '410' has three characters, one too few, so the client has to stop the search itself without
  // asking the server.
  expect(received(server, 'GET permit/order-numbers')).toHaveLength(0);

  // The refusal is used up by the first search. The same search again gets the register's real
  // answer, an empty list.
  server.rehearsal.refuse('GET permit/order-numbers', 'The register is closed');
  await phone.fill(NUMBER, 'none');
  await phone.tap(`Search ${NUMBER}`);
  await phone.expectToast('The register is closed');
  await phone.tap(`Search ${NUMBER}`);
  await phone.expectText('No items found');
  await phone.tap('Done');
  await phone.expectToast('No item selected');

  await phone.fill(NUMBER, '4101 ');
  await phone.tap(`Search ${NUMBER}`);
  await phone.tap('LOR-2026-4101');
  await expect(phone.field(NUMBER)).toHaveValue('LOR-2026-4101');
  // Refused and empty searches are recorded as well, so the last request is the one to check.
  // '4101 ' has arrived without its trailing space.
  expect(received(server, 'GET permit/order-numbers').at(-1)!.query).toEqual({
    category: 'Dalvo',
    search: '4101',
    limit: '100',
    skip: '0',
    vendor_number: '100200',
  });

  await test.step('another category starts again', async () => {
    await phone.choose('Project Category', 'Order');
    await expect(phone.field(NUMBER)).toHaveValue('');
  });
});

test('accepts a typed order number if no register has it, without a contractor', async ({
  phone,
  server,
}) => {
  await phone.open('project-number');
  await phone.choose('Project Category', 'Other (ZAV / Manual Task)');
  await phone.fill(NUMBER, '  ZAV 17 ');
  await expectProject(phone, { category: 'Other', number: 'ZAV 17' });
  // The typed number is trimmed, from '  ZAV 17 ' to 'ZAV 17', and the contractor's entry isn't
  // loaded for this category.
  expect(received(server, 'GET contractors/contractor-1')).toHaveLength(0);
});

test('searches order numbers without a contractor for staff of the host company', async ({
  phone,
  server,
}) => {
  delete server.world.people.find(({ username }) => username === 'aminah')!.contractor_id;
  await phone.open('project-number');
  await phone.choose('Project Category', 'Order');
  await phone.fill(NUMBER, '7701');
  await phone.tap(`Search ${NUMBER}`);
  await phone.tap('NI-2026-7701');
  await expectProject(phone, { category: 'NI', number: 'NI-2026-7701' });
  // Looks through all recorded calls instead of one named call, so that loading another
  // contractor's entry would fail the test too.
  expect(server.rehearsal.requests.filter(({ call }) => call.includes('contractors/'))).toHaveLength(0);
  expect(received(server, 'GET permit/order-numbers')[0].query).toMatchObject({
    category: 'NI',
    vendor_number: 'null',
  });
});

test('copies an order number with its category, and removes both with the copy', async ({ phone }) => {
  await phone.open('project-number');
  await phone.tap('Copy');
  await expectProject(phone, { category: 'NI', number: 'NI-2025-0042' });
  await expect(phone.field('Project Category')).toBeDisabled();
  // The same button undoes the copy, which also unlocks the category.
  await phone.tap('Copy');
  await expect(phone.field('Project Category')).toHaveValue('');
  await expect(phone.field(NUMBER)).toHaveValue('');
});

test('loads the register entry of a given company', async ({ phone, server }) => {
  await phone.open('company-project-number');
  await phone.choose('Project Category', 'Rekto');
  await expect(phone.field(NUMBER)).toBeDisabled();
  await phone.tap('Search Company Name');
  await phone.fill(NUMBER, 'REKTO');
  await phone.tap(`Search ${NUMBER}`);
  await phone.tap('REKTO-26-901');
  await expectProject(phone, {
    number: 'REKTO-26-901',
    vendor: { vendor_name: 'Sabar Elektrik', vendor_number: 'R-7002' },
  });
  expect(received(server, 'GET contractors/contractor-1')).toHaveLength(0);
  await phone.tap('Clear Company Name');
  await expect(phone.field(NUMBER)).toHaveValue('');
});

/** Expects the workbench to show the project that the field has returned. */
async function expectProject(phone: Phone, project: Record<string, unknown>): Promise<void> {
  // The status can still be empty when the tap returns. An empty text is read as null, which
  // matches no project, so polling goes on instead of failing in `JSON.parse`.
  await expect
    .poll(async () => JSON.parse((await phone.page.getByRole('status').textContent()) || 'null'))
    .toMatchObject(project);
}
