/*
 * Checks how permits captured offline get from a simulated phone to a permit server whose state
 * the tests can inspect. `startPhone` puts permits into a store and opens a page with its own
 * services. A further page on the same store stands for a restart or a second window. Tests
 * disturb requests through `server.rehearsal` or by wrapping `fetch`, then compare what arrived
 * with what the phone still holds and which notices it showed. The wrappers have to be set after
 * `startPhone`, and refusals, losses and holds before the request that they concern.
 */
import { EnvironmentInjector, createEnvironmentInjector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, test, vi } from 'vitest';
import type { PermitServer } from '../../../permit-server/server.ts';
import { startClient } from '../../testing/calls';
import { capturedConfinedSpace, capturedHighRisk } from '../../testing/offline-permits';
import { CameraClosed } from '../core/device/camera.service';
import { DataFolderService } from '../core/device/data-folder.service';
import { FilesService } from '../core/device/files.service';
import { NetworkService } from '../core/device/network.service';
import { DurableStoreService } from '../core/device/durable-store.service';
import { MutexService } from '../core/device/mutex.service';
import { QuestionsService } from '../core/ui/questions.service';
import type { OfflinePermitRecord, UploadState } from './offline-permit';
import { PermitUploadService } from './permit-upload.service';
import { photosOf } from './photo-groups';
import { StoredPermitsService } from './stored-permits.service';
import { UploadNoticesService } from './upload-notices.service.ts';

// Gives back the real `Date`, `fetch` and `navigator`. Otherwise a wrapped `fetch` or a stopped
// clock would carry over into the next test.
afterEach(() => void vi.useRealTimers().unstubAllGlobals());

/** The phone's storage. It outlives the app. */
class PhoneStore {
  private readonly kept = new Map<string, string>();
  /** There is room for small changes, but not for another permit. */
  isFull = false;

  async get(key: string): Promise<unknown> {
    // Parses the text anew with each call, so changing a returned permit doesn't change the store.
    // An unknown key gives undefined, not null.
    return JSON.parse(this.kept.get(key) ?? 'null') ?? undefined;
  }

  async set(key: string, value: unknown): Promise<void> {
    // Turning the value into text drops properties that are undefined. So an update such as
    // `permit_id: undefined` really removes the field from the stored permit.
    const text = JSON.stringify(value);
    // The limit applies to growth, not to size: a value may become up to 200 characters longer
    // than the one it replaces. Progress in `upload` still fits, but a further permit doesn't.
    if (this.isFull && text.length > (this.kept.get(key) ?? '').length + 200)
      throw new Error('Quota exceeded');
    this.kept.set(key, text);
  }

  async remove(key: string): Promise<void> {
    this.kept.delete(key);
  }
}

/** Starts the client on a phone with these permits. The content of each photo is its path. */
async function startPhone(...permits: OfflinePermitRecord[]) {
  // A browser releases the locks of a closed page. Here, no page is really closed.
  vi.stubGlobal('navigator', {});
  const { server } = await startClient();
  const store = new PhoneStore();
  await store.set('offline-permits', permits);
  // Paths that can't be read for the moment. Tests clear the set to make them readable again,
  // unlike paths with "gone", which stay lost.
  const unread = new Set<string>();
  const files = {
    read: async (path: string) => {
      // Both kinds of photo fail in the same way here. The upload service tries twice, and then
      // asks `isLost` whether to report the photo as missing or to keep it for a later run.
      if (path.includes('gone') || unread.has(path)) throw new Error('The file could not be read');
      return new Blob([path]);
    },
  };
  const folder = { open: async () => undefined, isLost: async (path: string) => path.includes('gone') };
  /** The notices that the user has read. */
  const notices: string[] = [];
  // Keeps the header and the last sentence of the message, which is the part that names the
  // permit, and confirms at once as if the user had tapped OK.
  const tell = async ({ header, message }: { header: string; message: string }) => {
    notices.push(`${header}: ${message.split('. ').at(-1)}`);
    return 'OK';
  };
  /** Windows that are open at the same time share a mutex. */
  const openPage = (mutex = new MutexService()) => {
    // `PermitUploadService` is provided in root, so without its entry here all pages would share
    // one instance with its queue and signals. Listed here, each page starts with empty memory,
    // while the store, the files and the notices stay the same for all pages.
    const page = createEnvironmentInjector(
      [
        PermitUploadService,
        StoredPermitsService,
        { provide: MutexService, useValue: mutex },
        UploadNoticesService,
        { provide: DataFolderService, useValue: folder },
        { provide: FilesService, useValue: files },
        { provide: QuestionsService, useValue: { tell } },
        { provide: NetworkService, useValue: { isOff: async () => false } },
        { provide: DurableStoreService, useValue: store },
      ],
      TestBed.inject(EnvironmentInjector),
    );
    return {
      upload: page.get(PermitUploadService),
      stored: page.get(StoredPermitsService),
      news: page.get(UploadNoticesService),
    };
  };
  const page = openPage();
  /** Reads all notices that there are by now. */
  const read = async () => {
    // The upload service starts showing notices without waiting for them. Waiting for a call of
    // its own lets the tests compare a settled list. The returned array is the live one, so it
    // grows with later notices.
    await page.news.show();
    return notices;
  };
  return { server, store, unread, notices, read, openPage, ...page };
}

/**
 * It has 21 photos, which go out as 10, 10 and 1. Each path names the permit and the group, so a
 * photo that arrives in the wrong place shows up in a comparison.
 */
const full = capturedConfinedSpace(1_766_500_000_000, (group) => `first ${group}`);
/** Its photos fill two requests exactly, so an empty third one follows. */
const twenty = capturedHighRisk(1_766_500_000_001, (group) => {
  // A group for which the callback returns null gets no photo.
  return /others|additional|letter|site|climber|_add$|^subsegment/.test(group) ? null : `second ${group}`;
});

/** The permits on the server, with their photos. */
function arrived(server: PermitServer) {
  // The content of a photo is its path, so the bytes that arrived can be compared with the
  // captured permit directly. The server gives out its own ids, so `created_at` identifies the
  // permit.
  return server.world.offlinePermits.map(({ record, photos }) => ({
    created_at: record['created_at'],
    photos: photos.map(({ group, bytes }) => ({ group, path: bytes.toString() })),
  }));
}
/**
 * The shape that `arrived` returns for a permit with all its photos. The order of the photos
 * counts too.
 */
const complete = (permit: OfflinePermitRecord) => ({
  created_at: permit.created_at,
  photos: photosOf(permit),
});

/**
 * Each function runs just before its request goes out. The first two prepare the server's answer,
 * the third returns a promise that never settles, which the test hands to the client in place of
 * the response.
 */
const BREAKS = {
  refused: (server: PermitServer, call: string) => server.rehearsal.refuse(call, 'Not now'),
  'applied, but its response lost': (server: PermitServer, call: string) => server.rehearsal.lose(call),
  /** The server applies it, and the app is closed before the response. */
  'applied, but the app closed': () => new Promise<never>(() => undefined),
};

/** Each permit takes four requests: its record, two full ones with photos, and a last one. */
const requests = [...Array(8).keys()];
/**
 * Three kinds of failure at eight places make 24 cases. Places 0 and 4 are the records of the two
 * permits, the others are requests with photos.
 */
const cases = Object.entries(BREAKS).flatMap(([how, act]) => requests.map((place) => ({ how, act, place })));

test.each(cases)(
  'sends what is missing in the next run if request $place is $how',
  async ({ how, act, place }) => {
    const { server, store, openPage, upload } = await startPhone(full, twenty);
    // Has to be read before the stub is set, or the wrapper would call itself.
    const send = fetch;
    let sent = 0;
    const ended = Promise.withResolvers<void>();
    vi.stubGlobal('fetch', async (address: string, options: RequestInit) => {
      // Counts the requests of both pages, so exactly one is disturbed and everything after it
      // gets through.
      if (sent++ !== place) return send(address, options);
      // The rehearsal knows a call by its method and the path after "/api/", for example "POST
      // offline-zuvo/permit".
      const noResponse = act(server, `POST ${address.split('/api/')[1]}`);
      const answer = await send(address, options);
      if (!noResponse) return answer;
      // Reports the closed app after the server has answered, so the request has been applied by
      // the time the next page starts.
      ended.resolve();
      return noResponse;
    });

    // With a closed app, the run never ends, so `ended` has to end the wait. A refusal makes the
    // run throw, which is expected here.
    await Promise.race([upload.uploadPendingPermits().catch(() => undefined), ended.promise]);
    // Without an argument, `openPage` creates a new mutex. This matters for the closed app: its
    // hanging run still holds the old one, and a run that shared it would wait forever.
    await openPage().upload.uploadPendingPermits();

    expect(await store.get('offline-permits')).toEqual([]);
    // The remainder is 0 for places 0 and 4, the records. If the server stored a record but the
    // phone never learned its id, the phone has to send it again. A refused record leaves nothing
    // behind.
    const isDouble = place % 4 === 0 && how !== 'refused';
    // A surplus copy has no photos, because the phone didn't know the id to send them to. This
    // tells it apart from the two complete permits.
    const [doubles, permits] = [true, false].map((isEmpty) =>
      arrived(server).filter(({ photos }) => !photos.length === isEmpty),
    );
    // The order is left open, because an interrupted permit may arrive after the other one. The
    // exact photo lists also show that photos sent again after a lost response aren't stored
    // twice: they keep their file names.
    expect(permits).toEqual(expect.arrayContaining([full, twenty].map(complete)));
    expect(permits).toHaveLength(2);
    // If the response to the record is lost, a copy stays on the server: the client can't know about it.
    expect(doubles).toHaveLength(isDouble ? 1 : 0);
  },
);

/** A permit with one photo. */
const other = capturedHighRisk(1_766_500_000_002, (group) => (group === 'pi_face' ? 'other face' : null));
const PERMIT = 'POST offline-zuvo/permit';
const PHOTOS = 'POST offline-zuvo/attachment';

test('sends a permit as it was captured, without the upload state', async () => {
  // The failure from an earlier attempt belongs to the phone's own bookkeeping and must not reach
  // the server.
  const { server, upload } = await startPhone({ ...other, upload: { failure: 'Not now' } });
  await upload.uploadPendingPermits();
  const [permit, photos] = server.rehearsal.requests;
  // `toEqual` treats an undefined property like an absent one, so this expects a body without
  // `_id` and `upload`. The status is in capitals on the server and in small letters on the phone.
  expect(permit.body).toEqual({ ...other, _id: undefined, permit_status: 'APPROVED' });
  expect(permit.headers['authorization-zuvo']).toMatch(/^Bearer ./);
  // Photos go out through the plain `request` function, without the session's token that
  // `api.post` adds to the record.
  expect(photos.headers).not.toHaveProperty('authorization-zuvo');
  // The file name is a remainder of a division by 10000, so it has at most four digits. The size
  // is the length of "other face", 10 bytes.
  expect(photos.parts).toEqual([
    { part: 'pi_face', fileName: expect.stringMatching(/^\d{1,4}\.png$/), type: 'image/jpeg', size: 10 },
    { part: 'permit_id', text: server.world.offlinePermits[0]._id },
    { part: 'type', text: 'offline_permit' },
  ]);
});

test('keeps a refused permit with the reason, and sends the others', async () => {
  const { server, stored, upload } = await startPhone(full, other);
  server.rehearsal.refuse(PERMIT, 'Unknown contractor');
  // The error is thrown after all permits have had their turn, so the refusal of the first doesn't
  // stop the second.
  await expect(upload.uploadPendingPermits()).rejects.toThrow('Unknown contractor');
  expect(arrived(server)).toEqual([complete(other)]);
  // Also shows that `openThere` is gone. It is set to "perhaps" before sending, and a clear
  // refusal takes that back, since the server can't have the permit.
  expect(stored.permits()).toEqual([{ ...full, upload: { failure: 'Unknown contractor' } }]);
  expect(upload.progress()).toEqual({ permits: 1, photos: 21, current: undefined });
});

test('keeps the permit if the response has no id', async () => {
  const { server, stored, upload } = await startPhone(other);
  // A successful answer without an id is no confirmation: the photos couldn't be added to the
  // permit, so it has to stay on the phone.
  server.rehearsal.answer(PERMIT, {});
  await expect(upload.uploadPendingPermits()).rejects.toThrow("hasn't confirmed");
  expect(stored.permits()).toHaveLength(1);
});

const OPEN = 'Still open on the server: LOR-2026-7001: Terminated.';
/**
 * Expected where the phone can't tell whether the server has the open permit, as after a lost
 * response. `OPEN` is expected where the server has confirmed it.
 */
const PERHAPS = `Perhaps ${OPEN.replace('Still', 'still')}`;

test('reports a photo that is no longer on the phone, and sends the others', async () => {
  // The path "gone" makes both reads fail and `isLost` answer true, so the photo is given up
  // instead of being tried again.
  const damaged = capturedConfinedSpace(1, (group) => (group === 'es_face' ? 'gone' : group));
  const { server, store, read, upload } = await startPhone(damaged);
  await upload.uploadPendingPermits();
  const photos = photosOf(damaged);
  expect(arrived(server)[0].photos).toEqual(photos.filter(({ group }) => group !== 'es_face'));
  expect(await read()).toEqual(['Photos are missing: LOR-2026-7001: Entry Supervisor.']);
  // A lost photo doesn't hold the permit back: once the rest has arrived, it leaves the phone.
  expect(await store.get('offline-permits')).toEqual([]);
});

test('keeps only the photo that the server refuses, and names it', async () => {
  const { server, store, stored, upload, openPage } = await startPhone(full, other);
  const send = fetch;
  let accepts = false;
  vi.stubGlobal('fetch', async (address: string, options: RequestInit) => {
    // Recognizes the photo in any request, so first the full request with ten photos is refused,
    // and then this photo alone. The other nine get through one by one, and the remaining eleven
    // as 10 and 1.
    const isRefused = !accepts && options.body instanceof FormData && options.body.has('es_face');
    if (isRefused) server.rehearsal.refuse(PHOTOS, 'This is no picture');
    return send(address, options);
  });
  const reason = 'Photo not sent: Entry Supervisor. This is no picture';
  await expect(upload.uploadPendingPermits()).rejects.toThrow(reason);
  const photos = photosOf(full);
  expect(arrived(server)[0].photos).toEqual(photos.filter(({ group }) => group !== 'es_face'));
  expect(arrived(server)[1]).toEqual(complete(other));
  // `left` holds positions in `photosOf(permit)`, not paths: 1 is the photo for `es_face`.
  expect(stored.permits()).toMatchObject([{ _id: full._id, upload: { left: [1], failure: reason } }]);
  expect(upload.progress()).toMatchObject({ permits: 1, photos: 1 });

  accepts = true;
  // The new page knows about the single open photo from the store alone. It arrives last, so the
  // next check compares the number of photos and not their order.
  await openPage().upload.uploadPendingPermits();
  expect(server.world.offlinePermits[0].photos).toHaveLength(photos.length);
  expect(await store.get('offline-permits')).toEqual([]);
});

test.each(['', 'null', 'OK'])('counts photos as sent if the response is %j', async (body) => {
  const { server, store, upload } = await startPhone(full);
  const send = fetch;
  vi.stubGlobal('fetch', async (address: string, options: RequestInit) => {
    const answer = await send(address, options);
    // Replaces the answers to photos after the server has stored them. The answer to the record
    // stays as it is, because its id is needed.
    return options.body instanceof FormData ? new Response(body) : answer;
  });
  await upload.uploadPendingPermits();
  expect(arrived(server)).toEqual([complete(full)]);
  expect(await store.get('offline-permits')).toEqual([]);
});

test('keeps the photos if a guest network responds instead of the server', async () => {
  const { server, stored, upload } = await startPhone(full);
  // More interceptions than the run may use up. It tries 10, 5, 3, 2 and then 1 photo, and gives
  // up when even a single one gets no response, instead of going through all 21.
  for (let times = 0; times < 9; times++) server.rehearsal.intercept(PHOTOS);
  await expect(upload.uploadPendingPermits()).rejects.toThrow("Couldn't reach the permit server");
  expect(server.rehearsal.requests.length).toBeLessThan(9);
  // The stored text differs from the thrown one: for a missing response, `sendAll` stores the
  // general text for a failed connection.
  expect(stored.permits()).toMatchObject([
    { upload: { failure: 'No response from the server. Check your connection, then try again.' } },
  ]);
});

test('sends a photo that can’t be read now in a later run, and the others at once', async () => {
  const { server, unread, read, stored, upload } = await startPhone(full);
  // Reading fails before anything is sent, so the whole group of ten is held up at first. The
  // service then goes through these photos one by one, and just this one stays behind.
  unread.add('first es_face');
  const reason =
    "Photo not sent: Entry Supervisor. This phone can't read its saved entries. Please try again.";
  await expect(upload.uploadPendingPermits()).rejects.toThrow(reason);
  expect(stored.permits()).toMatchObject([{ upload: { left: [1], failure: reason } }]);
  unread.clear();
  await upload.uploadPendingPermits();
  expect(server.world.offlinePermits[0].photos).toHaveLength(21);
  // The photo was unreadable for a while but not lost, so no notice about missing photos may
  // appear.
  expect(await read()).toEqual([]);
});

test('sends fewer photos at once if ten don’t get through', async () => {
  const { server, store, upload } = await startPhone(full, twenty);
  const send = fetch;
  vi.stubGlobal('fetch', async (address: string, options: RequestInit) => {
    // Each form also has the fields `permit_id` and `type`, which aren't photos.
    const photos = options.body instanceof FormData ? [...options.body.keys()].length - 2 : 0;
    // Rejects as `fetch` does without a connection. Ten photos fail, then five, and three get
    // through. The second permit starts with three at once, because the number is reset with each
    // run and not with each permit.
    return photos > 3 ? Promise.reject(new TypeError('Failed to fetch')) : send(address, options);
  });
  await upload.uploadPendingPermits();
  expect(arrived(server)).toEqual([full, twenty].map(complete));
  expect(await store.get('offline-permits')).toEqual([]);
});

test('sends smaller requests if the server refuses their size', async () => {
  const { server, upload } = await startPhone(full);
  // Status 413 leads to halving, not to the search for one bad photo: after the refused ten, the
  // photos go out as 5, 5, 5, 5 and 1.
  server.rehearsal.refuse(PHOTOS, '', { httpStatus: 413 });
  await upload.uploadPendingPermits();
  expect(arrived(server)).toEqual([complete(full)]);
});

/** Ends a permit with a photo of the site. */
const end = (stored: StoredPermitsService, { _id }: OfflinePermitRecord, photo = Promise.resolve('site')) =>
  stored.end(_id, 'terminated', () => photo);
const statuses = (server: PermitServer) =>
  server.world.offlinePermits.map(({ record }) => [record['created_at'], record['permit_status']]);

test.each(['refuse', 'lose', 'let through'] as const)(
  'reports work that ended during the upload if the server may have it as open: %s',
  async (outcome) => {
    const { server, store, stored, read, upload } = await startPhone(other);
    const send = fetch;
    const answer = Promise.withResolvers<void>();
    // Holds the requests back before they reach the server, so the work can end while the record
    // is on its way with the old status.
    vi.stubGlobal('fetch', async (...request: Parameters<typeof fetch>) => {
      await answer.promise;
      return send(...request);
    });
    if (outcome !== 'let through') server.rehearsal[outcome](PERMIT, 'Not now');
    const run = upload.uploadPendingPermits().catch(() => undefined);
    await vi.waitFor(() => expect(upload.progress().current).toBeDefined());
    // Ending the work doesn't wait for the upload.
    await end(stored, other);
    expect(await store.get('offline-permits')).toMatchObject([{ permit_status: 'terminated' }]);
    answer.resolve();
    await run;
    await upload.uploadPendingPermits();

    const isThere = [other.created_at, 'TERMINATED'];
    const wasOpen = [other.created_at, 'APPROVED'];
    // After a refusal, the next run sends the new status. After a lost response, the server has
    // the open record and a second, ended one. If the record got through, it stays open there,
    // because a permit isn't changed after it was accepted.
    const expected = { refuse: [isThere], lose: [wasOpen, isThere], 'let through': [wasOpen] };
    expect(statuses(server)).toEqual(expected[outcome]);
    expect(await read()).toEqual({ refuse: [], lose: [PERHAPS], 'let through': [OPEN] }[outcome]);
    expect(await store.get('offline-permits')).toEqual([]);
  },
);

test('stores new permits during an upload, but doesn’t end one that the server has', async () => {
  const { server, store, stored, upload } = await startPhone(full);
  const respond = [server.rehearsal.hold(PERMIT), server.rehearsal.hold(PHOTOS)];
  const runs = [upload.uploadPendingPermits(), upload.uploadPendingPermits()];
  await vi.waitFor(() => expect(server.rehearsal.requests).toHaveLength(1));
  // The run took its list of ids when it began, so this permit counts in `progress` but isn't sent
  // by it.
  await stored.add(other);
  respond[0]();
  await vi.waitFor(() => expect(server.rehearsal.requests).toHaveLength(2));
  expect(upload.progress()).toEqual({
    permits: 2,
    photos: 22,
    current: { _id: full._id, sent: 0, photos: 21 },
  });
  // The server has confirmed the permit by now, so ending it on the phone would no longer reach
  // the server.
  expect(await end(stored, full)).toBe(false);
  respond[1]();
  await Promise.all(runs);
  expect(arrived(server)).toEqual([complete(full)]);
  expect(await store.get('offline-permits')).toEqual([other]);
  expect(await end(stored, full)).toBe(false);
});

test('sends the whole permit again if it was deleted on the server during the upload', async () => {
  const { server, store, stored, read, upload } = await startPhone(full, other);
  const { offlinePermits } = server.world;
  const send = fetch;
  let forms = 0;
  vi.stubGlobal('fetch', async (address: string, options: RequestInit) => {
    // The first ten photos have arrived when the permit disappears, so the second form gets
    // "Permit not found".
    if (options.body instanceof FormData && ++forms === 2) offlinePermits.length = 0;
    return send(address, options);
  });
  await expect(upload.uploadPendingPermits()).rejects.toThrow('Permit not found');
  // The id was given up when the server no longer found the permit, so the user can end it on the
  // phone again.
  expect(await end(stored, full)).toBe(true);
  // The server may still find it.
  await expect(upload.uploadPendingPermits()).rejects.toThrow('Permit not found');
  // 11 minutes are more than the 10 that the service grants the server for finding a permit. Just
  // `Date` is faked, because the waiting in these tests needs real timers.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 11 * 60_000 });
  await upload.uploadPendingPermits();
  // `other` was sent in the first run, after the list had been emptied, so it comes before the
  // second copy of `full`.
  expect(arrived(server)).toEqual([other, full].map(complete));
  expect(statuses(server)).toContainEqual([full.created_at, 'TERMINATED']);
  expect(await read()).toEqual([PERHAPS]);
  expect(await store.get('offline-permits')).toEqual([]);
});

test('doesn’t send a permit again if the server finds it late', async () => {
  const { server, store, stored, read, upload, openPage } = await startPhone(other);
  for (let tries = 0; tries < 4; tries++) {
    server.rehearsal.refuse(PHOTOS, 'Permit not found', { httpStatus: 404 });
    // The first run sends the record, the next three merely ask for it with an empty form. Each
    // uses a new page, so what they know about the permit has to come from the store.
    await expect(openPage().upload.uploadPendingPermits()).rejects.toThrow('Permit not found');
  }
  expect(await stored.read()).toMatchObject([{ upload: { failure: 'Permit not found' } }]);
  await end(stored, other);
  // Now the server finds the permit. The phone takes up the old id again and sends the photo,
  // without a second record.
  await upload.uploadPendingPermits();
  expect(statuses(server)).toEqual([[other.created_at, 'APPROVED']]);
  expect(await read()).toEqual([OPEN]);
  expect(await store.get('offline-permits')).toEqual([]);
});

test('doesn’t send a copy with every connection if the server always finds permits late', async () => {
  const { server, store, upload } = await startPhone(other);
  vi.useFakeTimers({ toFake: ['Date'], now: 0 });
  const send = fetch;
  const acceptedAt: Record<string, number> = {};
  vi.stubGlobal('fetch', async (address: string, options: RequestInit) => {
    const id = options.body instanceof FormData && String(options.body.get('permit_id'));
    // The time counts from the first form with this id. Until 30 minutes have passed, the server
    // claims not to know the permit.
    if (id && Date.now() - (acceptedAt[id] ??= Date.now()) < 30 * 60_000)
      server.rehearsal.refuse(PHOTOS, 'Permit not found', { httpStatus: 404 });
    return send(address, options);
  });
  for (let times = 0; times < 9; times++) {
    await upload.uploadPendingPermits().catch(() => undefined);
    vi.setSystemTime(Date.now() + 11 * 60_000);
  }
  // The runs are 11 minutes apart. Copies go out at 0, 11 and 33 minutes, because the time granted
  // doubles from 10 to 20 to 40. At 66 minutes the third copy is 33 minutes old and is found. With
  // a fixed limit of 10 minutes, each run would send another copy.
  expect(server.world.offlinePermits.length).toBeLessThan(4);
  expect(await store.get('offline-permits')).toEqual([]);
});

test('repeats the notice if work ends while the server can’t find its permit', async () => {
  const { server, stored, news, read, upload } = await startPhone(other);
  server.rehearsal.refuse(PHOTOS, 'Not now');
  await expect(upload.uploadPendingPermits()).rejects.toThrow('Not now');
  expect(await end(stored, other)).toBe(false);
  // `end` has refused, so the test itself reports that the work has ended.
  await news.endedLate({ ...other, permit_status: 'terminated' });
  expect(await read()).toEqual([OPEN]);
  server.rehearsal.refuse(PHOTOS, 'Permit not found', { httpStatus: 404 });
  await expect(upload.uploadPendingPermits()).rejects.toThrow('Permit not found');
  expect(await end(stored, other)).toBe(true);
  await upload.uploadPendingPermits();
  expect(statuses(server)).toEqual([[other.created_at, 'APPROVED']]);
  // The second notice belongs to the second ending: the phone accepted it, but the server then
  // found its open record again.
  expect(await read()).toEqual([OPEN, OPEN]);
});

test('sends a permit that was stored during a run in the next one, once', async () => {
  const { server, store, stored, upload } = await startPhone(full);
  const respond = server.rehearsal.hold(PERMIT);
  const run = upload.uploadPendingPermits();
  await vi.waitFor(() => expect(server.rehearsal.requests).toHaveLength(1));
  await stored.add(other);
  const requested = [upload.uploadPendingPermits(), upload.uploadPendingPermits()];
  // Gives both calls time to read the stored permits before `twenty` is added, so their shared run
  // doesn't include it.
  await stored.read();
  await stored.add(twenty);
  respond();
  await Promise.all([run, ...requested]);
  expect(arrived(server)).toEqual([full, other].map(complete));
  expect(await store.get('offline-permits')).toEqual([twenty]);
});

test('shows a notice if a permit is ended while another window sends it, and doesn’t store it again', async () => {
  const { server, store, notices, openPage } = await startPhone(full);
  const mutex = new MutexService();
  // Here `other` is a window and hides the permit of that name. The shared mutex makes the two
  // behave like windows of one browser.
  const [one, other] = [openPage(mutex), openPage(mutex)];
  const respond = server.rehearsal.hold(PERMIT);
  const run = one.upload.uploadPendingPermits();
  await vi.waitFor(() => expect(server.rehearsal.requests).toHaveLength(1));
  await end(other.stored, full);
  respond();
  await run;
  await one.news.show();
  expect(notices).toEqual([OPEN]);
  // The phone remembers which permits it has sent, so a window that still holds one can't bring it
  // back.
  await other.stored.add(full);
  expect(await store.get('offline-permits')).toEqual([]);
});

test('sends a permit that is being ended after the others, with its new status', async () => {
  const { server, stored, upload } = await startPhone(full, other);
  const photo = Promise.withResolvers<string>();
  const ending = end(stored, full, photo.promise);
  // Although `full` comes first in the list, the first record to go out is that of `other`: a
  // permit that is being ended is moved to the end of the run.
  const respond = server.rehearsal.hold(PERMIT);
  const run = upload.uploadPendingPermits();
  await vi.waitFor(() => expect(server.rehearsal.requests).toHaveLength(1));
  photo.resolve('site');
  await ending;
  // Asks for one more run. By then the current one has sent the permit, so this run finds nothing
  // to do and no second copy arises.
  const again = upload.uploadEndedPermit(full._id);
  respond();
  await Promise.all([run, again]);
  expect(statuses(server)).toEqual([
    [other.created_at, 'APPROVED'],
    [full.created_at, 'TERMINATED'],
  ]);
});

test('sends a permit once it is ended, but not those that are still open', async () => {
  const { server, stored, upload } = await startPhone(full, other);
  // One refusal for each of the two permits, so both are still on the phone after the run.
  server.rehearsal.refuse(PERMIT, 'Not now');
  server.rehearsal.refuse(PERMIT, 'Not now');
  await expect(upload.uploadPendingPermits()).rejects.toThrow('Not now');
  await end(stored, other);
  await upload.uploadEndedPermit(other._id);
  expect(statuses(server)).toEqual([[other.created_at, 'TERMINATED']]);
  expect(stored.permits()).toMatchObject([{ _id: full._id }]);
});

// The offsets are one minute ago, 61 minutes ago and one day ahead. A start in the future can't be
// right, so it must not hold the permit back for a day.
test.each<[waits: string, since: number, isSent: boolean]>([
  ['waits for the photo of the site', -60_000, false],
  ['is sent after an hour without the photo', -3_660_000, true],
  ['is sent if the phone’s clock was a day fast and is corrected', 86_400_000, true],
])('a permit that is being ended %s', async (_, since, isSent) => {
  const ending = { status: 'terminated', since: Date.now() + since } as const;
  const { server, read, upload } = await startPhone({ ...other, upload: { ending } });
  await upload.uploadPendingPermits();
  // Without the photo the work hasn't ended on the phone, so the permit goes out as open, and the
  // notice says so.
  expect(statuses(server)).toEqual(isSent ? [[other.created_at, 'APPROVED']] : []);
  expect(await read()).toEqual(isSent ? [OPEN] : []);
});

test.each<[when: string, before: UploadState]>([
  ['while the permit is being sent', {}],
  ['after an earlier attempt to end it', { ending: { status: 'terminated', since: Date.now() } }],
])('doesn’t end work or show a notice if the camera is closed %s', async (_, before) => {
  const { server, stored, notices, news, upload } = await startPhone({ ...other, upload: before });
  const camera = Promise.withResolvers<string>();
  const respond = server.rehearsal.hold(PERMIT);
  const run = upload.uploadPendingPermits();
  // A permit that is already being ended is skipped, so in the second case no request is expected
  // yet.
  await vi.waitFor(() => expect(server.rehearsal.requests).toHaveLength(before.ending ? 0 : 1));
  const ending = end(stored, other, camera.promise);
  await vi.waitFor(() => expect(stored.permits()).toMatchObject([{ upload: { ending: {} } }]));
  respond();
  await run;
  // Starts showing notices while the camera is still open, but waits for the result after it has
  // closed. The undecided ending must not produce a notice.
  const read = news.show();
  camera.reject(new CameraClosed());
  await expect(ending).rejects.toThrow(CameraClosed);
  await upload.uploadPendingPermits();
  await read;
  expect(statuses(server)).toEqual([[other.created_at, 'APPROVED']]);
  expect(notices).toEqual([]);
});

test('shows the notice about open work once, however often its photos fail', async () => {
  const { server, stored, read, upload } = await startPhone(other);
  const photo = Promise.withResolvers<string>();
  const respond = server.rehearsal.hold(PERMIT);
  const run = upload.uploadPendingPermits();
  await vi.waitFor(() => expect(server.rehearsal.requests).toHaveLength(1));
  const ending = end(stored, other, photo.promise);
  await vi.waitFor(() => expect(stored.permits()).toMatchObject([{ upload: { ending: {} } }]));
  // One refusal for each run: with a single photo, there is no second attempt within a run.
  for (let times = 0; times < 2; times++) server.rehearsal.refuse(PHOTOS, 'Not now');
  respond();
  await expect(run).rejects.toThrow('Not now');
  await expect(upload.uploadPendingPermits()).rejects.toThrow('Not now');
  photo.resolve('site');
  await ending;
  expect(await read()).toEqual([OPEN]);
});

test('doesn’t send a permit if the phone can’t store that it was sent', async () => {
  const { server, store, upload } = await startPhone(other);
  // Makes every write fail, even a small one. The service has to note that it sends a permit
  // before doing so, or it would send a copy after each restart.
  store.set = () => Promise.reject(new Error('Quota exceeded'));
  await expect(upload.uploadPendingPermits()).rejects.toThrow("This phone's storage is full");
  expect(server.rehearsal.requests).toEqual([]);
});

test('sends stored permits once, and accepts no new ones, while the phone is full', async () => {
  const { server, store, stored, upload } = await startPhone(full);
  store.isFull = true;
  await expect(stored.add(other)).rejects.toThrow("This phone's storage is full");
  // The server refuses a request, and then its first photo alone.
  for (let times = 0; times < 2; times++) server.rehearsal.refuse(PHOTOS, 'Not now');
  await expect(upload.uploadPendingPermits()).rejects.toThrow('Not now');
  await upload.uploadPendingPermits();
  await upload.uploadPendingPermits();
  const [refused, ...others] = photosOf(full);
  // The first photo was refused twice, in the group and alone, so it was put off to the second run
  // and arrives last. The third run adds nothing.
  expect(arrived(server)).toEqual([{ created_at: full.created_at, photos: [...others, refused] }]);
  expect(await store.get('offline-permits')).toEqual([]);
  store.isFull = false;
  await stored.add(other);
  expect(await store.get('offline-permits')).toEqual([other]);
});
