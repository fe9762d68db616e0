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

/** What the server holds, and whether it can be reached. */
let held: Note;
let isReached: boolean;

@Injectable()
class OpenNote extends OpenRecord<Note> {
  constructor() {
    super(signal('note'));
  }

  protected override async read(): Promise<Note> {
    if (!isReached) throw new Error('No answer');
    return { ...held };
  }

  protected override describe(note: Note): Section[] {
    return [
      { heading: '', details: Object.entries(note).map(([label, value]) => ({ label, value: `${value}` })) },
    ];
  }
}

let open: OpenNote;
beforeEach(async () => {
  await startClient();
  const route = { provide: ActivatedRoute, useValue: {} };
  open = createEnvironmentInjector([OpenNote, route], TestBed.inject(EnvironmentInjector)).get(OpenNote);
  [held, isReached] = [{ tools: 'old' }, true];
  await open.refresh();
});

/** Somebody taps, the server does it, and the network is gone. */
async function loseAnswer(act: Submission<Note>): Promise<void> {
  const send = async () => {
    await act.send();
    isReached = false;
    throw new Error('No answer');
  };
  await expect(open.submit({ ...act, send })).rejects.toThrow('No answer');
  isReached = true;
}

test('whoever decided without an answer learns so at the next tap, and nobody else decides by that', async () => {
  const send = vi.fn(async () => void (held.decision = 'approved'));
  const approve = { send, isDone: ({ decision }: Note) => decision === 'approved' };
  await loseAnswer(approve);
  await open.submit(approve);
  expect(send).toHaveBeenCalledOnce();

  held = { tools: 'new', decision: 'rejected' };
  await expect(open.submit(approve)).rejects.toThrow('This has changed: tools, decision.');
  expect(send).toHaveBeenCalledOnce();
  await open.submit(approve);
  expect(held.decision).toBe('approved');
});

test('what came while a question covered his screen is news to him', async () => {
  const about = (note?: Note) => note?.tools;
  const send = vi.fn(async () => undefined);
  const seen = open.current;
  held = { tools: 'broken' };
  await open.refresh();
  await expect(open.submit({ send, dependsOn: about, shown: seen })).rejects.toThrow(
    'This has changed: tools. Nothing was sent',
  );
  await open.submit({ send, dependsOn: about, shown: open.current });
  expect(send).toHaveBeenCalledOnce();
});

/** The form on this record, and how it is saved. */
function noteForm() {
  const begin = () => ({ digging: open.current.digging, tools: open.current.tools });
  const form = TestBed.runInInjectionContext(() =>
    formDraft<Note>({ form: 'note', recordId: 'note', fromRecord: begin }),
  );
  const save = { draft: form, send: async () => void (held = { ...held, ...form() }) };
  return { form, save };
}

test('what the record shows already was never sent by him: a first try goes out', async () => {
  const { save } = noteForm();
  const send = vi.fn(save.send);
  await open.submit({ ...save, send, isDone: () => true });
  expect(send).toHaveBeenCalledOnce();
});

test('what was taken back after his save is news to him, also where nobody could read it since', async () => {
  const { form, save } = noteForm();
  form.patch({ digging: true });
  await open.submit(save);
  held = { tools: 'old' };
  form.patch({ tools: 'mine' });
  await expect(open.submit(save)).rejects.toThrow('This has changed');
  expect(form()).toEqual({ digging: undefined, tools: 'mine' });
});

test.each([
  ['has taken back', 'old'],
  ['wants as a colleague has left it', 'sharp'],
])('what he once tried in vain says nothing against what he %s', async (_since, tools) => {
  const { form, save } = noteForm();
  form.patch({ tools: 'mine' });
  const lost = { ...save, send: () => Promise.reject(new Error('No answer')) };
  await expect(open.submit(lost)).rejects.toThrow('No answer');
  held = { tools };
  form.patch({ tools });
  await open.submit(save);

  form.patch({ tools: 'mine' });
  await open.submit(save);
  expect(held.tools).toBe('mine');
});

test('a refusal tells nothing where nobody can look after it: the first of two saves may be in', async () => {
  const { form, save } = noteForm();
  form.patch({ tools: 'mine' });
  const send = async () => {
    await save.send();
    isReached = false;
    throw new Failure(400, '', { status: false, error: 'Not now' });
  };
  await expect(open.submit({ ...save, send })).rejects.toThrow('Not now');
  isReached = true;
  form.patch({ tools: 'sharper' });
  await open.submit(save);
  expect(held.tools).toBe('sharper');
});

test('his own save is no news, whatever he has changed since', async () => {
  const { form, save } = noteForm();
  form.patch({ tools: 'photo 1' });
  await loseAnswer(save);
  form.patch({ tools: 'photo 2' });
  await open.submit(save);
  expect(held.tools).toBe('photo 2');
});

test('keeps a save unconfirmed whose response the end of the session has cut off', async () => {
  const { form, save } = noteForm();
  form.patch({ tools: 'mine' });
  const send = async () => {
    await save.send();
    throw new SessionEnded();
  };
  await expect(open.submit({ ...save, send })).rejects.toThrow(SessionEnded);
  expect(form.isUnconfirmed()).toBe(true);
  await expect(open.submitUnchecked({ ...save, send })).rejects.toThrow(
    'No response from the server. Check your connection, then try again.',
  );
});

test('whoever has sent it without an answer is never told that nothing was sent', async () => {
  const { form, save } = noteForm();
  form.patch({ tools: 'mine' });
  await loseAnswer(save);
  held = { ...held, digging: true };
  await expect(open.submit(save)).rejects.toThrow(/Your last attempt may have gone through/);
});

test('what a colleague ticked by mistake and took back is not stored after all', async () => {
  const { form, save } = noteForm();
  held = { tools: 'old', digging: true };
  await open.refresh();
  form.patch({ tools: 'mine' });
  await open.submit(save);
  held = { tools: 'mine' };
  await open.refresh();
  expect(form()).toEqual({ digging: undefined, tools: 'mine' });
  // Nor on a page that is opened anew.
  expect(noteForm().form()).toEqual({ digging: undefined, tools: 'mine' });
});

test('what he once sent is news again after a colleague has changed it, and then put it back', async () => {
  const { form, save } = noteForm();
  form.patch({ tools: 'mine' });
  await loseAnswer(save);
  held = { tools: 'mine', digging: true };
  await open.refresh();
  expect(form().digging).toBe(true);

  form.patch({ tools: 'sharper' });
  held = { tools: 'mine' };
  await expect(open.submit(save)).rejects.toThrow('This has changed');
  expect(form()).toEqual({ digging: undefined, tools: 'sharper' });
});

test('where nobody can learn whether it was done before, it is sent, and nothing is taken for done', async () => {
  const send = vi.fn();
  const isDone = vi.fn().mockRejectedValue(new Failure(500, ''));
  await open.submit({ send, isDone });
  expect(send).toHaveBeenCalledTimes(1);

  // It was, as somebody learns who can ask again.
  isDone.mockRejectedValueOnce(new Failure(500, '')).mockResolvedValue(true);
  await open.submit({ send, isDone });
  expect(send).toHaveBeenCalledTimes(2);
});

test.each([
  ['', ({ decision }: Note) => decision === 'stopped'],
  [', as does the look after it,', () => new Promise<boolean>(() => undefined)],
])('an order to stop work that hangs%s can soon be given again', async (_, isDone) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const order = open.submitUnchecked({ send: () => new Promise(() => undefined), isDone });
  const told = expect(order).rejects.toThrow(
    'No response from the server. Check your connection, then try again.',
  );
  await vi.advanceTimersByTimeAsync(10_000);
  await told;
});
