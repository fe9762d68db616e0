import { complianceChecklist, siteChecklist } from '../permit-server/demo/checklists.ts';
import { confinedSpacePermit, highRiskPermit } from '../permit-server/demo/permits.ts';
import type { PermitServer } from '../permit-server/server.ts';
import { completeForm } from './complete-form.ts';
import { test } from './journey.ts';
import { enterOffline } from './offline.ts';
import type { Phone } from './phone.ts';

/** Adds a second segment of the same name. */
const repeat = (segments: object[], place: number) => segments.push(structuredClone(segments[place]));

/** Opens each form. */
const FORMS: Record<string, (phone: Phone, server: PermitServer) => Promise<void>> = {
  'a new permit': async (phone) => {
    await phone.signInAs('aminah', 'Entry Supervisor');
    await phone.tap('New Permit');
  },
  'a gas test': async (phone, { world }) => {
    const { number } = confinedSpacePermit(world, 'requested');
    await phone.signInAs('farid', 'Authorised Gas Tester');
    await phone.openPermit(number);
  },
  'the tools on site': async (phone, { world }) => {
    const standBy = { SSKL_approve_date: undefined, traffic_control_front_image_url: [] };
    const { number } = confinedSpacePermit(world, 'filled in', { standBy });
    await phone.signInAs('siti', 'Stand-by Person');
    await phone.openPermit(number);
    await phone.tap('Edit Permit');
  },
  'high-risk work': async (phone, { world }) => {
    const draft = highRiskPermit(world, 'drafted');
    delete draft.permit_forms.permit_form_work_type_high_risk;
    await phone.signInAs('hafiz', 'Requestor', 'landing-hr');
    await phone.open(`hrpermit/work?permitId=${draft._id}`);
    await phone.tap(/^Work at Height/);
    await phone.tick('Tower');
    await phone.tap(/^Work at Height/);
    await phone.tap(/^Hot Work/);
    await phone.tick('Brazing');
    await phone.tap(/^Hot Work/);
    await phone.tap(/^Machinery/);
    await phone.tap('Ok');
    await phone.tick('Skylift');
    await phone.tap(/^Machinery/);
  },
  'a site checklist': async (phone, { world }) => {
    const { _id } = siteChecklist(world, 'described');
    repeat(world.siteChecklistConfigs.find(({ type }) => type === '1')!.checklist_config_segment, 0);
    await phone.signInAs('hafiz', 'Requestor', 'landing-ss');
    await phone.open(`tabs-ss/requester-ss-checklist?checklistId=${_id}`);
    await phone
      .button(/^Climbing Equipment/)
      .last()
      .click();
    await phone.field('Ladder').last().check();
  },
  'an assessment': async (phone, { world }) => {
    const { number } = complianceChecklist(world, 'described');
    repeat(world.checklistTypes.find(({ _id }) => _id === 'type-excavation')!.segment, 1);
    await phone.signInToCompliance('zainab', 'Quality Assessment');
    await phone.openPermit(number);
  },
  'a permit without a network': async (phone, server) => {
    await enterOffline(phone, server, 'Confined Space');
    await phone.tap('New Permit');
  },
};

for (const [form, open] of Object.entries(FORMS)) {
  test(`${form}: leads from each missing entry to its field`, async ({ phone, server }) => {
    await open(phone, server);
    await phone.page.locator('app-missing button').waitFor();
    await completeForm(phone);
  });
}
