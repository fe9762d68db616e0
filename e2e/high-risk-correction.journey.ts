import { highRiskPermit } from '../permit-server/demo/permits.ts';
import { expect, expectRequest, received, test } from './journey.ts';

const SAVE_WORK = 'POST permit/update-work-type-form';
const SAVE_EQUIPMENT = 'POST permit/update-work-type-ppe-form';

test('a rejected permit goes back as it was stored, but for what was corrected; a refused save stays', async ({
  phone,
  page,
  server,
}) => {
  const permit = highRiskPermit(server.world, 'rejected');
  const before = structuredClone(permit.permit_forms.permit_form_work_type_high_risk!);
  await phone.signInAs('hafiz', 'Requestor', 'landing-hr');
  await phone.tap('Edit Permit');
  await phone.expectPath('/editpermit/work');

  // Given up, nothing has changed.
  await phone.tap('Cancel Editing');
  await phone.tap('Ok');
  await phone.expectPath('/requester');
  expect(received(server, SAVE_WORK)).toHaveLength(0);

  await phone.tap('Edit Permit');
  server.rehearsal.refuse(SAVE_WORK, 'Not now');
  await phone.tap('Next');
  await phone.expectToast('Not now');
  await phone.tap('Next');
  await phone.expectPath('/editpermit/equipment');
  await phone.tap('Next');
  await phone.expectPath('/editpermit/measures');
  server.rehearsal.refuse(SAVE_EQUIPMENT, 'Not now');
  await phone.tap('Submit Permit');
  await phone.expectToast(`Permit No.${permit.number} was failed to be submitted!!! Not now`);
  await phone.tap('Submit Permit');
  await phone.expectPath('/requester');
  await phone.expectToast(`Permit No.${permit.number} was submitted successfully.`);
  expect(permit.permit_forms.permit_form_work_type_high_risk).toEqual(before);
  await phone.expectNext(permit.number, 'pending supervisor review');

  // The Supervisor corrects it once more before he confirms it.
  await phone.signInAs('ismail', 'Supervisor', 'landing-hr');
  await phone.tap('Edit Permit');
  await phone.tap(/^Digging/);
  await phone.tick('Digging < 1.5 meters');
  await phone.tap('Next');
  await phone.expectPath('/editpermit/equipment');
  await phone.tap('Next');
  await phone.tap('Submit Permit');
  await phone.expectPath('/supervisor');
  expect(permit.permit_forms.permit_form_work_type_high_risk).toEqual({
    ...before,
    form_segment_digging_trenching: expect.objectContaining({
      digging_less_one_and_half_meter_selected: true,
    }),
  });
  await phone.openPermit(permit.number);
  await phone.tick('Confirm');
  await phone.tap('Submit');
  await phone.expectPath('/supervisor');
  expect(permit.status).toBe('SUBMITTED');

  // What can't be read is never saved over.
  const other = highRiskPermit(server.world, 'rejected');
  const work = other.permit_forms.permit_form_work_type_high_risk!;
  work.form_segment_hot_work = { hot_work_tools_image_url: { lost: true } };
  await page.reload();
  await phone.permitCard(other.number).getByRole('button', { name: 'Edit Permit' }).click();
  await phone.expectToast("This permit's work can't be read. Nothing was changed.");
  await expectRequest(server, SAVE_WORK);

  // Nor is a permit that was approved since the list was loaded.
  other.status = 'APPROVED';
  await phone.permitCard(other.number).getByRole('button', { name: 'Edit Permit' }).click();
  await phone.expectToast(`${other.number} was decided on meanwhile`);
  await expect(phone.permitCard(other.number)).toContainText('Approved');
});
