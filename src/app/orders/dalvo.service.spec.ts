import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import { startClient, testCalls } from '../../testing/calls';
import { DalvoService } from './dalvo.service';

const PAGE = 'limit=100&skip=0';

testCalls(DalvoService, [
  [(dalvo) => dalvo.getProjectNumberCategory('tenant-1'), 'GET tenants/tenant-1'],
  [(dalvo) => dalvo.getDefaultContractor('c'), 'GET contractors/c'],
  [
    (dalvo) => dalvo.searchContractorDalvo('Merbau & Sons'),
    'GET contractor-dalvo/?vendor_name=Merbau%20%26%20Sons',
  ],
  [
    (dalvo) => dalvo.searchLorNumber('Dalvo', 'LOR+1', '100200'),
    `GET permit/order-numbers?category=Dalvo&search=LOR%2B1&${PAGE}&vendor_number=100200`,
  ],
  [
    (dalvo) => dalvo.searchLorNumber('NI', '7701', null),
    `GET permit/order-numbers?category=NI&search=7701&${PAGE}&vendor_number=null`,
  ],
]);

test('searches on the test server in test builds, and sends the test token only there', async () => {
  const { received, server } = await startClient({ production: false });
  const dalvo = TestBed.inject(DalvoService);
  await dalvo.searchLorNumber('NI', '7701', null);
  await dalvo.getDefaultContractor('contractor-1');
  expect(received()).toEqual([
    `GET /api/test-orders/permit/order-numbers?category=NI&search=7701&${PAGE}&vendor_number=null`,
    'GET contractors/contractor-1',
  ]);
  const tokens = server.rehearsal.requests.map(({ headers }) => headers['authorization-zuvo']);
  expect(tokens[0]).toBe('Bearer test-token');
  expect(tokens[1]).not.toBe(tokens[0]);
});
