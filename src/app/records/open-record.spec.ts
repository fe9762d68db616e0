import { EnvironmentInjector, Injectable, createEnvironmentInjector, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute } from '@angular/router';
import { expect, test, vi } from 'vitest';
import { startClient } from '../../testing/calls';
import { UnansweredService } from '../core/api/unanswered.service';
import { OpenRecord } from './open-record';

/** What the server holds. */
let held: string;

@Injectable()
class OpenNote extends OpenRecord<string> {
  constructor() {
    super(signal('note'), async () => held);
  }

  protected override contentOf(note: string): string {
    return note;
  }
}

/** The server does it; its answer is lost, and so is the network for a while. */
async function decideInTheDark(change: () => void): Promise<void> {
  let isDark = true;
  const isDone = async () => !isDark && held.includes('decided');
  const send = async () => {
    change();
    throw new Error('No answer');
  };
  await TestBed.inject(UnansweredService)
    .send('note', send, isDone)
    .catch(() => (isDark = false));
  throw new Error('No answer');
}

test('whoever decided without an answer learns so at the next tap, and nobody else decides by that', async () => {
  await startClient();
  const route = { provide: ActivatedRoute, useValue: {} };
  const open = createEnvironmentInjector([OpenNote, route], TestBed.inject(EnvironmentInjector)).get(
    OpenNote,
  );
  held = 'seen';
  await open.readAgain();
  const decide = () => decideInTheDark(() => (held = 'decided'));
  vi.spyOn(open, 'readAgain').mockRejectedValueOnce(new Error('No network')); // as he taps
  await expect(open.act(decide)).rejects.toThrow('No answer');

  const again = vi.fn(async () => undefined);
  await open.asSeen(again);
  expect(again).toHaveBeenCalledOnce();

  held = 'decided, then changed by others';
  await expect(open.asSeen(again)).rejects.toThrow('This was changed meanwhile');
  expect(again).toHaveBeenCalledOnce();
});
