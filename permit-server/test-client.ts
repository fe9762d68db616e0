import { DEMO_PASSWORD } from './people.ts';
import type { PermitServer } from './server.ts';

/** Sends requests to the server in specs. `call` is a method and a path, such as "GET permit/cs00401". */
export type TestClient = <T>(
  call: string,
  body?: object,
) => Promise<{ status: boolean; data: T; error: string }>;

export function stranger(server: PermitServer, token = ''): TestClient {
  return async (call, body) => {
    const [method, path] = call.split(' ');
    const isForm = body instanceof FormData;
    const response = await fetch(`${server.address}/api/v1/${path}`, {
      method,
      headers: {
        'authorization-zuvo': `Bearer ${token}`,
        ...(!isForm && { 'content-type': 'application/json' }),
      },
      body: isForm ? body : JSON.stringify(body),
    });
    return response.json();
  };
}

/** A client that is signed in under a role such as "1:ES". */
export async function signedIn(server: PermitServer, username: string, role: string): Promise<TestClient> {
  const [permit_type, login_role] = role.split(':');
  const person = { username, password: DEMO_PASSWORD, login_role, permit_type: Number(permit_type) };
  const { data } = await stranger(server)<{ jwt_token: string }>('POST authenticate', person);
  return stranger(server, data.jwt_token);
}
