/** A person as the server knows him. */
export interface Person {
  _id: string;
  username: string;
  password: string;
  full_name: string;
  email: string;
  ic: string;
  contact_num: string;
  /** 6 is a contractor's user. */
  user_role: number;
  tenant_id: string;
  contractor_id?: string;
  /** The roles he may sign in under, by module: "1:ES" is an Entry Supervisor of confined spaces. */
  roles: string[];
  password_status?: 'EXPIRED' | 'EXPIRING' | 'NOT_SET';
  password_expire_date?: string;
}

/** All demo people have this password. */
export const DEMO_PASSWORD = 'Zuvo123';

export function demoPeople(): Person[] {
  const people: [username: string, full_name: string, roles: string[], more?: Partial<Person>][] = [
    ['aminah', 'Aminah binti Yusof', ['1:ES']],
    ['farid', 'Farid bin Hassan', ['1:AGT']],
    ['siti', 'Siti Nur Aisyah', ['1:SP']],
    ['kumar', 'Kumar a/l Rajan', ['1:AE']],
    ['noraini', 'Noraini binti Zakaria', ['1:PI']],
    ['ali', 'Ali bin Osman', ['1:ES'], { password_status: 'EXPIRED' }],
    ['mei', 'Tan Mei Ling', ['1:ES'], { password_status: 'EXPIRING', password_expire_date: '2027-01-15' }],
  ];
  return people.map(([username, full_name, roles, more], index) => ({
    _id: `person-${username}`,
    username,
    password: DEMO_PASSWORD,
    full_name,
    email: `${username}@kavrena.example`,
    ic: `8${String(index).padStart(2, '0')}101-14-50${String(index).padStart(2, '0')}`,
    contact_num: `01230000${String(index).padStart(2, '0')}`,
    user_role: 6,
    tenant_id: 'tenant-1',
    contractor_id: 'contractor-1',
    roles,
    ...more,
  }));
}
