import { Capacitor } from '@capacitor/core';

interface Pressed {
  button: Element;
  /** Its own, and those of its card: by them it is known when it is drawn anew. */
  words: string;
}

function pressedBy({ target }: Event): Pressed | undefined {
  const button = (target as Element).closest('button, a, label');
  if (!button) return undefined;
  const card = button.closest('.card');
  return { button, words: [button.ariaLabel, button.textContent, card?.textContent].join('\n') };
}

function isMeant(before: Pressed | undefined, now: Pressed): boolean {
  // An iPhone takes a finger beside a button for one on it.
  if (!before) return Capacitor.getPlatform() === 'ios';
  return before.button === now.button || (!before.button.isConnected && before.words === now.words);
}

/**
 * A tap counts for the button on which the finger went down. Android gives it to whatever lies there once the finger
 * leaves: where a permit has left the list above, that is the next one's.
 */
export function holdTaps(): void {
  /** By its finger: a busy phone tells of the next one before it tells of this one's tap. */
  const pressed = new Map<number, Pressed | undefined>();
  const hold = (event: MouseEvent) => {
    const { pointerId } = event as PointerEvent;
    const [before, now] = [pressed.get(pointerId), pressedBy(event)];
    // Keys, screen readers and the client itself press without a finger.
    if (!pressed.delete(pointerId) || !now || isMeant(before, now)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  addEventListener('pointerdown', (event) => pressed.set(event.pointerId, pressedBy(event)), {
    capture: true,
  });
  addEventListener('pointercancel', ({ pointerId }) => pressed.delete(pointerId), { capture: true });
  addEventListener('click', hold, { capture: true });
}
