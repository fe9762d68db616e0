/*
 * Tests how `OpenRecord` finds conflicts and lost results, against a server that is just the
 * variable `stored`. Tests play the colleague by assigning to `stored`, and play a broken
 * connection by clearing `isReachable`, which makes reloads fail. `submit` reloads through `read`,
 * compares, and then calls the test's own `send`, which may write to `stored`. The tests then
 * check how often something was sent, which error the user sees, and what the form holds. Both
 * variables are shared, so they are set anew before each test.
 */
import { EnvironmentInjector, Injectable, createEnvironmentInjector, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute } from '@angular/router';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { startClient } from '../../testing/calls';
import { Failure, SessionEnded } from '../core/api/failure';
import { formDraft } from '../core/ui/form-draft';
import { type Submission, OpenRecord } from './open-record';
import type { Section } from './section';

interface Note {
  digging?: boolean;
  tools?: string;
  decision?: string;
}

/** The record on the server, and whether the server can be reached. */
let stored: Note;
let isReachable: boolean;

@Injectable()
class OpenNote extends OpenRecord<Note> {
  constructor() {
    super(signal('note'));
  }

  /**
   * Returns a copy, because a test may change `stored` in place. Otherwise the loaded record would
   * change with it, without a reload.
   */
  protected override async read(): Promise<Note> {
    if (!isReachable) throw new Error('No response');
    return { ...stored };
  }

  /**
   * Each field is labelled with its own key, so conflict messages name the keys, such as "tools,
   * decision".
   */
  protected override describe(note: Note): Section[] {
    return [
      { heading: '', details: Object.entries(note).map(([label, value]) => ({ label, value: `${value}` })) },
    ];
  }
}

let open: OpenNote;
beforeEach(async () => {
  await startClient();
  // The base class injects the route, but uses it only in `openStep`, which isn't called here.
  const route = { provide: ActivatedRoute, useValue: {} };
  open = createEnvironmentInjector([OpenNote, route], TestBed.inject(EnvironmentInjector)).get(OpenNote);
  [stored, isReachable] = [{ tools: 'old' }, true];
  // The first load has to finish here, because `noteForm` and the tests read `open.current` at
  // once.
  await open.refresh();
});

/** Submits a request that the server applies, but whose response is lost. */
async function loseResponse(submission: Submission<Note>): Promise<void> {
  // The order matters: the change is applied first, and then the connection breaks, so that the
  // reload after the failure can't find the result either.
  const send = async () => {
    await submission.send();
    isReachable = false;
    throw new Error('No response');
  };
  await expect(open.submit({ ...submission, send })).rejects.toThrow('No response');
  // The next `submit` can reload the record again, and finds there what the lost request has done.
  isReachable = true;
}

test("recognises the user's decision after a lost response, and never takes a colleague's for it", async () => {
  const send = vi.fn(async () => void (stored.decision = 'approved'));
  const approve = { send, isDone: ({ decision }: Note) => decision === 'approved' };
  await loseResponse(approve);
  // The record loaded last has no decision, but the reloaded one is approved. Going from absent to
  // visible counts as done, so `send` isn't called again.
  await open.submit(approve);
  expect(send).toHaveBeenCalledOnce();

  stored = { tools: 'new', decision: 'rejected' };
  await expect(open.submit(approve)).rejects.toThrow('This has changed: tools, decision.');
  expect(send).toHaveBeenCalledOnce();
  // The failed attempt has loaded the colleague's version, so the user has now seen it. Nothing
  // differs any more, and the approval is sent.
  await open.submit(approve);
  expect(stored.decision).toBe('approved');
});

test('reports what has changed while a question covered the screen', async () => {
  const tools = (note?: Note) => note?.tools;
  const send = vi.fn(async () => undefined);
  // Keeps the record from before the refresh. Without `shown`, `submit` would compare with the
  // latest record, "broken", and find no conflict.
  const shown = open.current;
  stored = { tools: 'broken' };
  await open.refresh();
  await expect(open.submit({ send, dependsOn: tools, shown })).rejects.toThrow(
    'This has changed: tools. Nothing was sent',
  );
  await open.submit({ send, dependsOn: tools, shown: open.current });
  expect(send).toHaveBeenCalledOnce();
});

/** A form about the record, and how it is saved. */
function noteForm() {
  const fromRecord = () => ({ digging: open.current.digging, tools: open.current.tools });
  const form = TestBed.runInInjectionContext(() =>
    formDraft<Note>({ form: 'note', recordId: 'note', fromRecord }),
  );
  // Writes the form's values at the time of sending over the stored ones, in a new object.
  const save = { draft: form, send: async () => void (stored = { ...stored, ...form() }) };
  return { form, save };
}

// The result is visible before the reload as well as after it, so it can't come from this request.
test('sends a first attempt even if the record already shows the result', async () => {
  const { save } = noteForm();
  const send = vi.fn(save.send);
  await open.submit({ ...save, send, isDone: () => true });
  expect(send).toHaveBeenCalledOnce();
});

test('reports a conflict if a saved change was reverted before the record was reloaded', async () => {
  const { form, save } = noteForm();
  form.patch({ digging: true });
  await open.submit(save);
  // A successful save doesn't reload the record, so the one loaded last still equals this reverted
  // one. Only the draft, which knows what was saved, can reveal the conflict.
  stored = { tools: 'old' };
  form.patch({ tools: 'mine' });
  await expect(open.submit(save)).rejects.toThrow('This has changed');
  expect(form()).toEqual({ digging: undefined, tools: 'mine' });
});

test.each([
  ['the earlier value', 'old'],
  ["a colleague's value", 'sharp'],
])('sends %s after an attempt that has failed, without a conflict', async (_, tools) => {
  const { form, save } = noteForm();
  form.patch({ tools: 'mine' });
  // Nothing is applied and the reload works, but a plain `Error` is no refusal. The request might
  // still arrive, so the draft stays unconfirmed.
  const failing = { ...save, send: () => Promise.reject(new Error('No response')) };
  await expect(open.submit(failing)).rejects.toThrow('No response');
  stored = { tools };
  form.patch({ tools });
  await open.submit(save);

  // The value of the failed attempt is entered once more, and has to reach the server this time.
  form.patch({ tools: 'mine' });
  await open.submit(save);
  expect(stored.tools).toBe('mine');
});

test("keeps a refused save unconfirmed if the record can't be reloaded: the server may have applied it", async () => {
  const { form, save } = noteForm();
  form.patch({ tools: 'mine' });
  // A refusal settles the matter only if the reload after it succeeds. Here it fails, so "mine" in
  // the record must later be recognised as the user's own.
  const send = async () => {
    await save.send();
    isReachable = false;
    throw new Failure(400, '', { status: false, error: 'Not now' });
  };
  await expect(open.submit({ ...save, send })).rejects.toThrow('Not now');
  isReachable = true;
  form.patch({ tools: 'sharper' });
  await open.submit(save);
  expect(stored.tools).toBe('sharper');
});

test("finds no conflict with the user's own save whose response was lost", async () => {
  const { form, save } = noteForm();
  form.patch({ tools: 'photo 1' });
  await loseResponse(save);
  form.patch({ tools: 'photo 2' });
  await open.submit(save);
  expect(stored.tools).toBe('photo 2');
});

test('keeps a save unconfirmed if the session ends before the response', async () => {
  const { form, save } = noteForm();
  form.patch({ tools: 'mine' });
  // The end of the session is thrown on without a reload, so the mark set before sending remains.
  const send = async () => {
    await save.send();
    throw new SessionEnded();
  };
  await expect(open.submit({ ...save, send })).rejects.toThrow(SessionEnded);
  expect(form.isUnconfirmed()).toBe(true);
  // Without a reload first, the end of the session is reported as a missing response, because the
  // outcome is unknown.
  await expect(open.submitUnchecked({ ...save, send })).rejects.toThrow(
    'No response from the server. Check your connection, then try again.',
  );
});

// The result was visible before the first attempt, so that attempt isn't marked as unconfirmed.
// With the mark, the second `submit` would take the old result for its own and send nothing.
test('sends a repeated decision again if the session ended during the request', async () => {
  const { save } = noteForm();
  const send = vi.fn(save.send).mockRejectedValueOnce(new SessionEnded());
  const decision = { ...save, send, isDone: () => true };
  await expect(open.submit(decision)).rejects.toThrow(SessionEnded);
  await open.submit(decision);
  expect(send).toHaveBeenCalledTimes(2);
});

test('never says "Nothing was sent" after a lost response', async () => {
  const { form, save } = noteForm();
  form.patch({ tools: 'mine' });
  await loseResponse(save);
  // The colleague's change comes on top of the user's own lost save, so there is a conflict
  // although the first attempt was applied.
  stored = { ...stored, digging: true };
  await expect(open.submit(save)).rejects.toThrow(/Your last attempt may have gone through/);
});

test("doesn't save a colleague's change that the colleague has reverted", async () => {
  const { form, save } = noteForm();
  stored = { tools: 'old', digging: true };
  await open.refresh();
  // The user enters only `tools`. The `digging` that is saved with it came from the record, so it
  // has to follow the record when it is reverted.
  form.patch({ tools: 'mine' });
  await open.submit(save);
  stored = { tools: 'mine' };
  await open.refresh();
  expect(form()).toEqual({ digging: undefined, tools: 'mine' });
  // The same when the page is opened again.
  expect(noteForm().form()).toEqual({ digging: undefined, tools: 'mine' });
});

test('reports a conflict if a colleague has changed the saved record and then restored it', async () => {
  const { form, save } = noteForm();
  form.patch({ tools: 'mine' });
  await loseResponse(save);
  stored = { tools: 'mine', digging: true };
  await open.refresh();
  expect(form().digging).toBe(true);

  form.patch({ tools: 'sharper' });
  // The record is back to what the user's lost save wrote, but the form has shown `digging` as
  // true since then. Comparing with that save alone would miss this.
  stored = { tools: 'mine' };
  await expect(open.submit(save)).rejects.toThrow('This has changed');
  expect(form()).toEqual({ digging: undefined, tools: 'sharper' });
});

test("sends a request if it can't check for an earlier result, and never assumes success", async () => {
  const send = vi.fn();
  // A check that fails gives "unknown", which is neither absent before nor visible after, so the
  // request is sent.
  const isDone = vi.fn().mockRejectedValue(new Failure(500, ''));
  await open.submit({ send, isDone });
  expect(send).toHaveBeenCalledTimes(1);

  // Only the second check works. The result that it finds may be older than this request.
  isDone.mockRejectedValueOnce(new Failure(500, '')).mockResolvedValue(true);
  await open.submit({ send, isDone });
  expect(send).toHaveBeenCalledTimes(2);
});

test.each([
  ['', ({ decision }: Note) => decision === 'stopped'],
  [', even if the check after it hangs, too', () => new Promise<boolean>(() => undefined)],
])('times out a hanging request to stop work%s', async (_, isDone) => {
  vi.useFakeTimers();
  // Restores the real clock even if the test fails, so that later tests don't hang.
  onTestFinished(() => void vi.useRealTimers());
  const stopping = open.submitUnchecked({ send: () => new Promise(() => undefined), isDone });
  // The expectation is attached before the clock moves. Otherwise the promise would be rejected
  // while nothing handles it.
  const refused = expect(stopping).rejects.toThrow(
    'No response from the server. Check your connection, then try again.',
  );
  // Has to cover the limit for the request and the 2000 ms that are added for the reload.
  await vi.advanceTimersByTimeAsync(10_000);
  await refused;
});
