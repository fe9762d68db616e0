/*
 * Checks how the details of a checklist depend on who is audited and by whom. One test has an
 * assessor audit the host company's own staff remotely, with an order number typed by hand; the
 * other has a contractor's user audit the own company with one of its orders. Both fill in the
 * common fields through describe and compare the request with sent, to which they pass only what
 * differs.
 */
import { complianceChecklist } from '../permit-server/demo/checklists.ts';
import { expect, expectRequest, received, test } from './journey.ts';
import type { Phone } from './phone.ts';

const DETAILS = 'PUT qaci/update-checklist-details';
const ORDER_NUMBER = 'LOR / REKTO / ZAV / ZIR / Order No';

/** Fills in the fields that every checklist needs. */
async function describe(phone: Phone, mode: string): Promise<void> {
  await phone.choose('Assessment Type', 'Civil Work');
  await phone.choose('Team Roll Call', 'Yes');
  await phone.choose('Service Category', 'Fibre');
  await phone.choose('Mode', mode);
  await phone.choose('Checklist', 'Excavation');
  await phone.fill('Detail of Work', 'Mast 7');
  await phone.tap('Locate');
  await phone.expectText(/Jalan Kavrena.*Kuala Lumpur/);
}

/**
 * The project's own fields come last and would replace a common one of the same name. The cab_dp
 * value is null because these tests leave that input alone.
 */
const sent = (_id: string, contractor_id: string, project: object) => ({
  _id,
  checklist_type_name: 'Excavation',
  checklist_type_id: 'type-excavation',
  checklist_project_details: {
    work_detail: 'Mast 7',
    coordinates: { lat: 'N 3.139', long: 'W 101.6869', address: expect.stringContaining('Kuala Lumpur') },
    roll_call: 'Yes',
    service_category_id: 'service-fibre',
    cab_dp: null,
    ...project,
  },
  contractor_id,
  assessment_type_id: 'assessment-civil-work',
});

test("audits the host company's own staff, without offering to stop work remotely", async ({
  phone,
  server,
}) => {
  const { _id } = complianceChecklist(server.world, 'begun');
  await phone.signInToCompliance('zainab', 'Quality Assessment');
  await phone.open(`tabs-cm/qa-cm-info?id=${_id}`);

  for (const [list, message] of Object.entries({
    'Assessment Type': 'Assessment type is required',
    'Team Roll Call': 'Roll call is required',
    'Service Category': 'Service category is required',
    Mode: 'Mode is required',
    Checklist: 'Checklist is required',
  })) {
    await expect(phone.page.getByText(message)).toBeHidden();
    // Wait until the list has a second option. With only the first one loaded, the arrow keys
    // below could not change the choice.
    await expect(phone.field(list).getByRole('option').nth(1)).toBeAttached();
    await phone.field(list).focus();
    // Down picks an option, Up goes back to the empty one, and Tab leaves the field. The message
    // was hidden until then, so it must come from this visit to the field.
    for (const key of ['ArrowDown', 'ArrowUp', 'Tab']) await phone.page.keyboard.press(key);
    await phone.expectText(message);
  }

  await phone.fill('Company Name', 'KQ');
  await phone.tap('Search Company Name');
  await phone.expectText('No items found');
  await phone.tap('Done');
  await phone.find('Company Name', 'kq', 'KQ');
  await phone.choose('Project Category', 'Order');
  await phone.find(ORDER_NUMBER, '7701', 'NI-2026-7701');
  // The order found before belongs to another category, so changing the category has to clear it.
  // A number typed by hand has no vendor, hence the null in the request below.
  await phone.choose('Project Category', 'Other (ZAV / Manual Task)');
  await expect(phone.field(ORDER_NUMBER)).toHaveValue('');
  await phone.fill(ORDER_NUMBER, 'ZAV 17');
  await describe(phone, 'Remote');
  await phone.tap('Next');
  await phone.expectPath('/tabs-cm/qa-cm-members');
  const project = { title: 'ZAV 17', order_number_category: 'Other', vendor_number: null, mode: 'Remote' };
  await expectRequest(server, DETAILS, sent(_id, '', project));

  await phone.find('Auditee Team Leader', 'halim', /^Halim/);
  await phone.find('Verifier', 'gopal', /^Gopal/);
  // Clearing removes the chosen person but keeps the search text, so the next search can start
  // without typing again.
  await phone.tap('Clear Verifier');
  await expect(phone.field('Verifier')).toHaveValue('gopal');
  await phone.tap('Search Verifier');
  await phone.tap(/^Gopal/);
  await phone.tap('Next');
  // A remote assessment skips the page for stopping work. With the mode "On Site", the members
  // page leads there instead.
  await phone.expectPath('/tabs-cm/qa-cm-assess');
});

test("lets a contractor's user audit the own company, with its orders", async ({ phone, server }) => {
  const yusof = server.world.people.find(({ username }) => username === 'yusof')!;
  yusof.roles.push('4:QA');
  await phone.signInAs('yusof', 'Quality Assessment', 'landing-cm');
  // The response to the first request gets lost. A single tap on "New" must still lead to the
  // divisions page.
  server.rehearsal.lose('POST qaci/draft-checklist-request');
  await phone.tap('New');
  await phone.expectPath('/tabs-cm/qa-cm-divisions');
  const { _id } = server.world.checklists.at(-1)!;
  await phone.choose('State', 'Johor');
  await phone.choose('Division', 'Network Operations');
  // The lists depend on the division: this one asks for a region, whereas Major Projects asks for
  // a zone.
  await phone.choose('Region', 'South');
  await phone.tap('Next');

  await phone.choose('Project Category', 'Rekto');
  // A contractor's user has no company to choose. The request must still name contractor-1, which
  // then comes from the user.
  await expect(phone.field('Company Name')).toHaveCount(0);
  await phone.find(ORDER_NUMBER, '-801', 'REKTO-26-801');
  // The search is limited to the vendor number that the contractor has for this category. Rekto
  // orders use R-7001, while a Dalvo order of the same contractor carries 100200.
  expect(received(server, 'GET permit/order-numbers')[0].query['vendor_number']).toBe('R-7001');
  await describe(phone, 'On Site');
  await phone.tap('Next');
  await phone.expectPath('/tabs-cm/qa-cm-members');
  const order = { title: 'REKTO-26-801', order_number_category: 'Rekto', vendor_number: 'R-7001' };
  await expectRequest(server, DETAILS, sent(_id, 'contractor-1', { ...order, mode: 'On Site' }));
});
