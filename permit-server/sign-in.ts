import { randomUUID } from 'node:crypto';
import { Refusal, type Subject, open } from './api.ts';

interface SignInRequest {
  username: string;
  password: string;
  login_role: string;
  permit_type: number;
}

const REASONS = {
  EXPIRED: { message: 'Password expired', errorcode: '2051' },
  NOT_SET: { message: 'Password has not been set', errorcode: '2052' },
};

/** Signing in, and what the client asks around it: its version, feedback, push messages. */
export const signIn: Subject = (api, world) => {
  api.post<{ Body: SignInRequest }>('/authenticate', open, ({ body }) => {
    const person = world.people.find(({ username }) => username === body.username);
    if (!person || person.password !== body.password) throw new Refusal('Wrong Login ID or password');
    if (!person.roles.includes(`${body.permit_type}:${body.login_role}`)) {
      throw new Refusal('You do not hold this role', { httpStatus: 403 });
    }
    if (person.password_status === 'EXPIRED' || person.password_status === 'NOT_SET') {
      const data = REASONS[person.password_status];
      throw new Refusal(data.message, { data });
    }
    const token = randomUUID();
    world.sessions.set(token, { person, role: body.login_role, permitType: body.permit_type });
    const { password: _, roles: __, ...user } = person;
    return { jwt_token: token, tesk_token: `gateway-${token}`, user };
  });

  api.get('/version', open, () => world.release);

  api.get('/voc-config/tenant-voc-status', () => ({ is_active: world.feedbackAsked }));
  api.post('/voc', () => null);

  for (const path of ['/users/device-token', '/users/device-token/update']) api.post(path, () => null);
};
