/*
 * Runs one journey for each of three roles and checks where a permit leads. While the role's part
 * is due that is its form, once submitted a view without editing, and after a rejection the permit
 * with its reason, from which the form can be reached. Each table row gives both the sign-in and
 * the expected paths, so a new row needs -landing and -main routes under its code.
 */
import { confinedSpacePermit } from '../permit-server/demo/permits.ts';
import { expect, test } from './journey.ts';

/** The roles that fill in a part of a permit, and the form of each. */
const FIELD_ROLES = [
  { loginId: 'farid', title: 'Authorised Gas Tester', code: 'agt', form: 'agt-gas-record' },
  { loginId: 'siti', title: 'Stand-by Person', code: 'sp', form: 'sp-record' },
  { loginId: 'kumar', title: 'Authorised Entrant', code: 'ae', form: 'ae-health' },
];

/** Why the Permit Issuer of the demo data rejects permits. */
const REASON = 'The manhole needs a barrier on the road side';

for (const { loginId, title, code, form } of FIELD_ROLES) {
  test(`opens the form for the ${title} if it is due, otherwise the permit`, async ({ phone, server }) => {
    const awaited = confinedSpacePermit(server.world, 'requested');
    const rejected = confinedSpacePermit(server.world, 'reopened');
    const submitted = confinedSpacePermit(server.world, 'submitted');
    await phone.signInAs(loginId, title);

    // The first load fails, so the tap on the retry text must lead to the form without going back
    // to the list.
    server.rehearsal.refuse(`GET permit/${awaited._id}`, 'Broken record', { httpStatus: 500 });
    await phone.openPermit(awaited.number);
    await phone.expectToast('Broken record');
    await phone.tap('Not loaded. Try again');
    await phone.expectPath(`/tabs/${form}`);
    await phone.goHome();

    await phone.openPermit(submitted.number);
    await phone.expectText('Company:');
    // A count of 0 also passes on a page that is still empty, so the text above has to be awaited
    // first.
    await expect(phone.button('Edit Permit')).toHaveCount(0);
    await phone.tap('Close');
    await phone.expectPath(`/tabs/${code}-landing`);
    await phone.openPermit(rejected.number);
    await phone.expectPath(`/tabs/${code}-main?permitId=${rejected._id}`);
    await phone.expectText(REASON);
    await phone.tap('Edit Permit');
    await phone.expectPath(`/tabs/${form}?isUpdateView=true`);
    await phone.expectText(REASON);
  });
}
