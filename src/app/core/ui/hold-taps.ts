import { Capacitor } from '@capacitor/core';
import { CONTROLS, changedControls, isRenderedAgain, placeOf, readPlaces, textOf } from './control-places';

/** How long, in milliseconds, a control that has appeared can't be tapped: nobody can have meant it yet. */
const REACTION_TIME = 500;
/** How long after a tap another one on the same spot is still meant for what the first one hit. */
const DOUBLE_TAP_TIME = 1200;
/** How far apart, in pixels, the two may be. */
const SPOT = 20;
/** What can show, hide or move a control. */
const CHANGES = { childList: true, subtree: true, attributeFilter: ['class', 'hidden', 'open', 'style'] };

interface Tap {
  x: number;
  y: number;
  time: number;
  control?: Element;
  text?: string;
}

/**
 * Ignores taps that were meant for what was there before: a dialog or the next screen has opened, or a list was reloaded.
 * A control that has just appeared or moved can't be tapped yet. And a tap counts only for the control on which the finger
 * went down: Android gives it to whatever lies there once the finger leaves.
 */
export function holdTaps(): void {
  /** By pointer id: a busy phone reports the next finger before the click of this one. */
  const taps = new Map<number, Tap>();
  let last: Tap | undefined;
  let places = readPlaces();

  const hold = (control: Element, duration: number) => {
    // Stopping work waits for nothing, and asks first.
    if (control.matches('button.stops-work')) return;
    const holding = control.animate({ pointerEvents: ['none', 'none'] }, duration);
    // A dialog has moved to its place meanwhile.
    holding.onfinish = () => places.has(control) && places.set(control, placeOf(control));
  };
  const look = () => {
    const before = places;
    places = readPlaces();
    const changed = changedControls(before, places).filter((control) => control !== last?.control);
    const rest = last ? last.time + DOUBLE_TAP_TIME - performance.now() : 0;
    if (rest > 0) {
      const near = changed.filter((control) => isNear(control.getBoundingClientRect(), last!));
      for (const control of [...controlsAbove(last!), ...near]) hold(control, rest);
    }
    for (const control of changed) hold(control, REACTION_TIME);
  };
  const press = ({ pointerId, clientX: x, clientY: y, timeStamp: time, target }: PointerEvent) => {
    const control = (target as Element).closest(CONTROLS) ?? undefined;
    taps.set(pointerId, { x, y, time, control, text: control && textOf(control) });
  };
  const cancel = ({ pointerId }: PointerEvent) => {
    taps.delete(pointerId);
    // The user scrolls: he sees what comes to lie there.
    last = undefined;
  };
  const count = (event: MouseEvent) => {
    const { pointerId, target } = event as PointerEvent;
    const tap = taps.get(pointerId);
    const control = (target as Element).closest(CONTROLS);
    // The keyboard, screen readers and the client itself press without a finger.
    if (!taps.delete(pointerId) || !tap || !control) return;
    if (isFor(tap, control)) {
      last = tap;
      return;
    }
    event.preventDefault();
    event.stopImmediatePropagation();
  };

  new MutationObserver(look).observe(document.body, CHANGES);
  // An image takes up its room only now.
  document.addEventListener('load', look, { capture: true });
  addEventListener('pointerdown', press, { capture: true });
  addEventListener('pointercancel', cancel, { capture: true });
  addEventListener('click', count, { capture: true });
}

/** Whether the finger went down on this control. */
function isFor({ control: before, text }: Tap, control: Element): boolean {
  // An iPhone takes a finger beside a button for one on it.
  if (!before) return Capacitor.getPlatform() === 'ios';
  return before === control || isRenderedAgain(before, control, text);
}

/** What has come to lie above the control that was tapped, or in its place. */
function controlsAbove(tap: Tap): Element[] {
  const found = document.elementsFromPoint(tap.x, tap.y).flatMap((hit) => hit.closest(CONTROLS) ?? []);
  const tapped = found.findIndex((control) => isFor(tap, control));
  return tapped < 0 ? found : found.slice(0, tapped);
}

function isNear({ left, right, top, bottom }: DOMRect, { x, y }: Tap): boolean {
  return left - SPOT < x && x < right + SPOT && top - SPOT < y && y < bottom + SPOT;
}
