/** A company for which permits are issued, and the project categories that it allows. */
export interface Tenant {
  _id: string;
  name: string;
  contractor_registration_method: string[];
}

export interface Contractor {
  _id: string;
  name: string;
  tenant_id: string;
  is_TP: boolean;
  /** Its entries in the registration systems. */
  contractor_dalvo?: Vendor;
  contractor_rekto?: Vendor;
}

export interface Vendor {
  vendor_name: string;
  vendor_number: string;
}

export const demoTenants: Tenant[] = [
  {
    _id: 'tenant-1',
    name: 'Kavrena Group',
    contractor_registration_method: ['Dalvo', 'Rekto', 'NI', 'Other'],
  },
  { _id: 'tenant-2', name: 'Borneo Grid', contractor_registration_method: ['Rekto', 'Other'] },
  { _id: 'tenant-3', name: 'Selat Water', contractor_registration_method: ['NI'] },
];

export const demoContractors: Contractor[] = [
  {
    _id: 'contractor-1',
    name: 'Kavrena Berhad',
    tenant_id: 'tenant-1',
    is_TP: false,
    contractor_dalvo: { vendor_name: 'KAVRENA BERHAD', vendor_number: '100200' },
    contractor_rekto: { vendor_name: 'Kavrena Bhd.', vendor_number: 'R-7001' },
  },
  {
    _id: 'contractor-2',
    name: 'Duz Bina',
    tenant_id: 'tenant-1',
    is_TP: true,
    contractor_dalvo: { vendor_name: 'DUZ BINA SDN BHD', vendor_number: '100300' },
  },
  {
    _id: 'contractor-3',
    name: 'Sabar Elektrik',
    tenant_id: 'tenant-2',
    is_TP: false,
    contractor_rekto: { vendor_name: 'Sabar Elektrik', vendor_number: 'R-7002' },
  },
  { _id: 'contractor-4', name: 'Tirta Works', tenant_id: 'tenant-3', is_TP: false },
];
