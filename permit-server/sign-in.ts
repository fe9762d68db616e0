/*
 * Signs people in by username and manages what their accounts need for it. A successful sign-in
 * stores a random token in `world.sessions`, where the server looks it up for each later request.
 * The other account routes change the same records in `world.people`, so the next sign-in or face
 * check sees the result.
 */
import { randomUUID } from 'node:crypto';
import { Refusal, type Subject, formOf, found, open, sessionOf } from './api.ts';
import { type Person, faceImage } from './people.ts';

interface SignInRequest {
  username: string;
  password: string;
  login_role: string;
  permit_type: number;
}

/**
 * The refusal uses the message and also carries the whole entry as data, which gives the client
 * the `errorcode`.
 */
const REASONS = {
  EXPIRED: { message: 'Password expired', errorcode: '2051' },
  NOT_SET: { message: 'Password has not been set', errorcode: '2052' },
};

/** How long an expiring password is still valid. */
const TIME_TO_EXPIRY = 23 * 86_400_000;

/** Sign-in, face enrolment and passwords, and also the client's version, feedback, and tokens for push messages. */
export const signIn: Subject = (api, world) => {
  const known = (username?: string) => world.people.find((person) => person.username === username);

  api.post<{ Body: SignInRequest }>('/authenticate', open, ({ body }) => {
    const person = known(body.username);
    const status = person?.password_status;
    // Without a password on the account there is nothing to compare: the refusal below says that it has to be set.
    if (!person || (status !== 'NOT_SET' && person.password !== body.password)) {
      throw new Refusal('Wrong Login ID or password');
    }
    // Comes after the comparison, so an expired password is reported only to someone who entered
    // it correctly.
    if (status === 'EXPIRED' || status === 'NOT_SET') {
      const data = REASONS[status];
      throw new Refusal(data.message, { data });
    }
    // Roles are stored as permit type and role together: type 1 and role "ES" must be listed as
    // "1:ES".
    if (!person.roles.includes(`${body.permit_type}:${body.login_role}`)) {
      throw new Refusal('You do not hold this role', { httpStatus: 403 });
    }
    const token = randomUUID();
    // The session refers to the person's record itself, not to a copy, so later changes to either
    // are seen in both.
    world.sessions.set(token, { person, role: body.login_role, permitType: body.permit_type });
    // Takes the password and the list of roles out of what is returned to the client.
    const { password: _, roles: __, ...user } = person;
    // Only an expiring password gets a date. It is counted from the current sign-in: 23 ×
    // 86,400,000 ms, or 23 days later.
    return {
      jwt_token: token,
      tesk_token: `gateway-${token}`,
      user: {
        ...user,
        ...(status === 'EXPIRING' && { password_expire_date: world.now() + TIME_TO_EXPIRY }),
        face_image_base64: faceImage(world),
      },
    };
  });

  api.get<{ Querystring: { username: string } }>('/users/check-user-existence', open, ({ query }) => {
    const person = known(query.username);
    // For an unknown name both answers are false.
    return { is_existed: !!person, is_reset_password_required: person?.password_status === 'NOT_SET' };
  });
  api.post('/users/enrol', open, (request) => {
    const {
      files: [file],
      fields,
    } = formOf(request);
    if (!file) throw new Refusal('A photo of your face is needed');
    // The photo itself isn't kept. The face check in `photos` reads only this mark.
    found(known(fields['username']), 'User').enrolled = true;
    return null;
  });
  api.post<{ Body: { username: string; new_password: string } }>(
    '/users/reset-ft-password',
    open,
    ({ body }) => {
      const person = found(known(body.username), 'User');
      person.password = body.new_password;
      // Without a status, the account is an ordinary one again, and sign-in just compares the new
      // password.
      delete person.password_status;
      return null;
    },
  );

  api.get('/version', open, () => world.release);

  api.get('/voc-config/tenant-voc-status', () => ({ is_active: world.feedbackAsked }));
  api.post('/voc', () => null);

  for (const path of ['/users/device-token', '/users/device-token/update']) {
    api.post<{ Body: Pick<Person, 'device_token' | 'device_info'> }>(path, (request) => {
      const { device_token, device_info } = request.body;
      // Both fields are replaced together: one that wasn't sent becomes undefined.
      Object.assign(sessionOf(request).person, { device_token, device_info });
      return null;
    });
  }
};
