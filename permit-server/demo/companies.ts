/*
 * Supplies the demo's tenants, contractors, registered vendors and orders, which refer to each
 * other by plain strings. A contractor names its tenant by id, and its vendor numbers recur in the
 * order series. An id or number changed in one list therefore has to be changed in the others too.
 */
import type { Contractor, Order, Tenant, Vendor } from '../companies.ts';

/**
 * The registration methods are the same words as the order categories in `SERIES`; "Other" has no
 * orders there.
 */
export const demoTenants: Tenant[] = [
  {
    _id: 'tenant-1',
    name: 'Kavrena Group',
    contractor_registration_method: ['Dalvo', 'Rekto', 'NI', 'Other'],
  },
  { _id: 'tenant-2', name: 'Borneo Grid', contractor_registration_method: ['Rekto', 'Other'] },
  { _id: 'tenant-3', name: 'Selat Water', contractor_registration_method: ['NI'] },
];

/**
 * The last contractor has no vendor record, and its tenant lists only NI, whose orders carry no
 * vendor number.
 */
export const demoContractors: Contractor[] = [
  {
    _id: 'contractor-1',
    name: 'Kavrena Berhad',
    tenant_id: 'tenant-1',
    phone_number: '0377220100',
    is_TP: false,
    contractor_dalvo: { vendor_name: 'KAVRENA BERHAD', vendor_number: '100200' },
    contractor_rekto: { vendor_name: 'Kavrena Bhd', vendor_number: 'R-7001' },
  },
  {
    _id: 'contractor-2',
    name: 'Duz Bina',
    tenant_id: 'tenant-1',
    phone_number: '0377220200',
    is_TP: true,
    contractor_dalvo: { vendor_name: 'DUZ BINA', vendor_number: '100300' },
  },
  {
    _id: 'contractor-3',
    name: 'Sabar Elektrik',
    tenant_id: 'tenant-2',
    phone_number: '0887220300',
    is_TP: false,
    contractor_rekto: { vendor_name: 'Sabar Elektrik', vendor_number: 'R-7002' },
  },
  {
    _id: 'contractor-4',
    name: 'Tirta Works',
    tenant_id: 'tenant-3',
    phone_number: '0627220400',
    is_TP: false,
  },
];

/** The companies registered in Dalvo. */
export const demoVendors: Vendor[] = [
  { vendor_name: 'KAVRENA BERHAD', vendor_number: '100200' },
  { vendor_name: 'KAVRENA CIVIL WORKS', vendor_number: '100201' },
  { vendor_name: 'DUZ BINA', vendor_number: '100300' },
  { vendor_name: 'MERANTI ENGINEERING', vendor_number: '100400' },
  { vendor_name: 'MERBAU & SONS', vendor_number: '100500' },
];

/** Series of consecutive order numbers, each starting with `first`. */
const SERIES: [category: string, prefix: string, first: number, count: number, vendor_number?: string][] = [
  ['Dalvo', 'LOR-2026-', 4101, 130, '100200'],
  ['Dalvo', 'LOR-2026-', 5101, 12, '100300'],
  ['Dalvo', 'LOR-2026-', 6101, 5, '100400'],
  ['Rekto', 'REKTO-26-', 801, 20, 'R-7001'],
  ['Rekto', 'REKTO-26-', 901, 20, 'R-7002'],
  ['NI', 'NI-2026-', 7701, 90],
];

/**
 * Each row yields `count` numbers from `first` on: 6101 with a count of 5 gives LOR-2026-6101 to
 * LOR-2026-6105. Numbers stay unique while a row ends before the next one with its prefix begins,
 * so the row from 4101 has room for 1000.
 */
export const demoOrders: Order[] = SERIES.flatMap(([category, prefix, first, count, vendor_number]) =>
  Array.from({ length: count }, (_, index) => ({
    category,
    vendor_number,
    order_number: `${prefix}${first + index}`,
  })),
);
