import { afterEach, beforeEach, expect, test } from 'vitest';
import { type PermitServer, startPermitServer } from '../server.ts';
import { signedIn } from '../test-client.ts';
import { confinedSpacePermit, highRiskPermit } from './demo.ts';

let server: PermitServer;
beforeEach(async () => {
  server = await startPermitServer();
  server.world.permits.length = 0;
});
afterEach(() => server.stop());

interface Row {
  permit_number: string;
  permit_status: string;
}
const numbers = (rows: Row[]) => rows.map((row) => row.permit_number);

test('lists hold a role’s own permits in the asked statuses, the latest first', async () => {
  const { world } = server;
  const closed = confinedSpacePermit(world, 'acknowledged', { ago: 30 });
  const expired = confinedSpacePermit(world, 'expired', { ago: 40 });
  const terminated = confinedSpacePermit(world, 'terminated', { ago: 20 });
  const submitted = confinedSpacePermit(world, 'submitted', { ago: 2 });
  const requested = confinedSpacePermit(world, 'requested', { ago: 5 });
  for (const moment of ['drafted', 'cancelled'] as const) confinedSpacePermit(world, moment);
  confinedSpacePermit(world, 'submitted', { es: 'person-yusof' });
  highRiskPermit(world, 'approved');

  const aminah = await signedIn(server, 'aminah', '1:ES');
  const list = async (query: string) =>
    numbers((await aminah<Row[]>(`GET permit/role-assignment/get-${query}`)).data);
  const active = 'active-permit-list?permit_type=1&exclude_permit_status';
  const inactive = 'inactive-permit-list?permit_type=1&permit_status';
  expect(await list(`${active}=DRAFT`)).toEqual([submitted.number, requested.number]);
  expect(await list(`${active}=SUBMITTED`)).toEqual([requested.number]);
  expect(await list(`${inactive}=CLOSED,AUTOCLOSED`)).toEqual([closed.number, expired.number]);
  expect(await list(`${inactive}=TERMINATED`)).toEqual([terminated.number]);
  expect(await list(`${inactive}=CLOSED,AUTOCLOSED&max_record_count=1`)).toEqual([closed.number]);
});
