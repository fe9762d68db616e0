import { DEMO_PASSWORD } from './people.ts';
import type { PermitServer } from './server.ts';

/** Somebody's phone. `call` is a method and a path, such as "GET permit/cs00401". */
export type TestClient = <T>(
  call: string,
  body?: object,
) => Promise<{ status: boolean; data: T; error: string }>;

/** For specs of the server: a person who has signed in under a role such as "1:ES". */
export async function signedIn(server: PermitServer, username: string, role: string): Promise<TestClient> {
  let token = '';
  const client: TestClient = async (call, body) => {
    const [method, path] = call.split(' ');
    const response = await fetch(`${server.address}/api/v1/${path}`, {
      method,
      headers: {
        'authorization-zuvo': `Bearer ${token}`,
        ...(body && { 'content-type': 'application/json' }),
      },
      body: body && JSON.stringify(body),
    });
    return response.json();
  };
  const [permit_type, login_role] = role.split(':');
  const person = { username, password: DEMO_PASSWORD, login_role, permit_type: Number(permit_type) };
  token = (await client<{ jwt_token: string }>('POST authenticate', person)).data.jwt_token;
  return client;
}
