import { EnvironmentInjector, RendererFactory2, type StaticProvider, type Type, signal } from '@angular/core';
import { TestBed, TestComponentRenderer } from '@angular/core/testing';
import { BrowserTestingModule, platformBrowserTesting } from '@angular/platform-browser/testing';
import { Router } from '@angular/router';
import { expect, onTestFinished, test } from 'vitest';
import { DEMO_PASSWORD } from '../../permit-server/people.ts';
import { type PermitServer, startPermitServer } from '../../permit-server/server.ts';
import { Failure } from '../app/core/api/failure';
import { NetworkService } from '../app/core/device/network.service';
import { DurableStoreService } from '../app/core/device/durable-store.service';
import { SecureStoreService, type StoreService } from '../app/core/device/store.service';
import { AuthService } from '../app/core/session/auth.service';
import type { PermitType } from '../app/core/session/sign-in-record';
import { SETTINGS } from '../app/core/settings';
import { environment } from '../environments/environment';
import type { Settings } from '../environments/settings';
import type { Submission } from '../app/records/open-record';

TestBed.initTestEnvironment(BrowserTestingModule, platformBrowserTesting());

/**
 * Starts the client's services in Node, with a permit server of their own. By default, an Entry Supervisor is signed in. Face
 * recognition is off.
 */
export async function startClient(settings?: Partial<Settings>, who = ['aminah', '1:ES']) {
  const server = await startPermitServer();
  onTestFinished(() => server.stop());
  await openPhone(server, who, { settings });
  const { requests } = server.rehearsal;
  requests.length = 0;
  return {
    server,
    /** The requests since the sign-in: the method and address of each, followed by its body, if any. */
    received: () =>
      requests.flatMap(({ call, url, body }) => {
        const line = `${call.split(' ')[0]} ${url.replace('/api/v1/', '')}`;
        return body ? [line, body] : [line];
      }),
  };
}

interface PhoneOptions {
  settings?: Partial<Settings>;
  /** The phone's storage. Pass it again to restart the app on the same phone. */
  stored?: Map<string, unknown>;
  /** Replacements for services that need a page or a device. */
  providers?: StaticProvider[];
}

/** Starts the client's services on another phone, and signs in unless the phone has a session. */
export async function openPhone(
  server: PermitServer,
  [username, role]: string[],
  { settings, stored = new Map(), providers = [] }: PhoneOptions = {},
): Promise<EnvironmentInjector> {
  const store: StoreService = {
    keys: async () => [...stored.keys()],
    get: async <T>(key: string) => structuredClone(stored.get(key)) as T | undefined,
    set: async (key, value) => void stored.set(key, structuredClone(value)),
    remove: async (key) => void stored.delete(key),
  };
  TestBed.resetTestingModule().configureTestingModule({
    providers: [
      TestComponentRenderer, // does nothing: there is no page
      { provide: RendererFactory2, useValue: {} },
      { provide: Router, useValue: { url: '' } },
      {
        provide: SETTINGS,
        useValue: {
          ...environment,
          zuvoBaseApiUrl: `${server.address}/api/v1`,
          teskApiUrl: `${server.address}/api/gateway`,
          dalvoTestUrl: `${server.address}/api/test-orders/permit`,
          dalvoTestToken: 'test-token',
          enableFaceRecognition: false,
          imagePlaceHolder: '/face.svg',
          ...settings,
        },
      },
      { provide: NetworkService, useValue: { changed: signal(0), refreshDue: signal(0) } },
      { provide: SecureStoreService, useValue: store },
      { provide: DurableStoreService, useValue: store },
      ...providers,
    ],
    teardown: { destroyAfterEach: false },
  });
  const auth = TestBed.inject(AuthService);
  if (!(await auth.getCurrentUser())) {
    const [permit_type, login_role] = role.split(':');
    await auth.login({
      username,
      password: DEMO_PASSWORD,
      login_role,
      permit_type: Number(permit_type) as PermitType,
      mobile_brand: '',
      os_version: '',
      meta: '',
    });
    await auth.enter();
  }
  return TestBed.inject(EnvironmentInjector);
}

/**
 * Tests which requests a service sends: each case is a call, followed by all that the server has to receive, as `received` lists
 * it. Addresses start after the server's own, so "POST /permit" stands for "//permit". The responses don't matter here, nor what
 * the client sends after an error.
 */
export function testCalls<T>(
  service: Type<T>,
  calls: [call: (service: T) => Promise<unknown> | Submission, ...received: unknown[]][],
): void {
  for (const [call, ...expected] of calls) {
    test(`sends ${String(expected[0])}`, async () => {
      const { received } = await startClient();
      const made = call(TestBed.inject(service));
      const sent = 'send' in made ? made.send() : made;
      await sent.catch((thrown) => expect(thrown).toBeInstanceOf(Failure));
      expect(received().slice(0, expected.length)).toEqual(expected);
    });
  }
}
