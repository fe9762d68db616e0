import { type Subject, byId, ofOwnTenant } from './api.ts';
import { type Certificate, certificateTypes } from './certificates.ts';
import type { Contractor, Tenant } from './companies.ts';
import { fileAddress } from './photos.ts';
import { lastActive } from './store.ts';
import type { World } from './world.ts';

/** A user account. */
export interface Person {
  _id: string;
  username: string;
  password: string;
  full_name: string;
  email: string;
  ic: string;
  contact_num?: string;
  /** Fallback for users without `contact_num`. */
  user_number?: string;
  /** 6 for a contractor's user, 3 for the tenant's own. */
  user_role: number;
  tenant_id: string;
  tenant: Tenant;
  contractor_id?: string;
  contractor?: Contractor;
  /** Roles that the user can sign in under, each with its module: "1:ES" is an Entry Supervisor of confined spaces. */
  roles: string[];
  certificates: Certificate[];
  /** The only states in which the user may work. Without a list, all states are allowed. */
  states?: string[];
  /** The user's face is enrolled for face recognition. */
  enrolled: boolean;
  password_status?: 'EXPIRED' | 'EXPIRING' | 'NOT_SET';
  /** Identifies the phone that receives the user's push messages. */
  device_token?: string;
  device_info?: { manufacturer: string; model: string };
}

/** All demo people have this password. */
export const DEMO_PASSWORD = 'Zuvo123';

/** The part of a person's record that other users can see. */
export function profile(person: Person) {
  const { _id, username, full_name, email, ic, contact_num, user_number, contractor, certificates } = person;
  const known = { _id, username, full_name, email, ic, contact_num, user_number, contractor, certificates };
  return { ...known, last_active: lastActive() };
}

/** The photo that all demo people share, encoded as base64. */
export function faceImage(world: World): string | undefined {
  return world.files.get('face.png')?.bytes.toString('base64');
}

/** Whether the person's name or identity number contains the search text. */
export function matches({ full_name, ic }: Person, search = ''): boolean {
  return `${full_name} ${ic}`.toLowerCase().includes(search.toLowerCase());
}

/** Searches for people, single profiles, and the list of certificate types. */
export const people: Subject = (api, world) => {
  api.get<{ Querystring: { ic_passport: string } }>('/users/team-member-by-ic-passport', (request) =>
    ofOwnTenant(world.people, request)
      .filter(({ ic }) => ic.includes(request.query.ic_passport))
      .map(profile),
  );
  api.get<{ Querystring: { full_name?: string; certificate_type_id?: string } }>(
    '/users/field-team-members',
    (request) => {
      const { full_name, certificate_type_id: type } = request.query;
      return ofOwnTenant(world.people, request)
        .filter((person) => person.contractor && matches(person, full_name))
        .filter(({ certificates }) => !type || certificates.some((held) => held.certificate_type_id === type))
        .map((person) => ({
          ...profile(person),
          user_certificates: person.certificates.map(({ certificate_type_name, status }) => ({
            name: certificate_type_name,
            status: { value: status === 'VALID' ? 'Valid' : 'Expired' },
          })),
        }));
    },
  );
  api.get<{ Params: { id: string } }>('/users/:id', (request) => ({
    ...profile(byId(world.people, request.params.id, 'User')),
    face_image_url: fileAddress(request, 'face.png'),
    face_image_base64: faceImage(world),
  }));

  api.get('/certificate-types/pick-list', () => certificateTypes.map(({ _id, name }) => ({ _id, name })));
};
