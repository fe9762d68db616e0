import { Capacitor } from '@capacitor/core';

/** What a finger can hit. A tap on the backdrop closes a dialog. */
const CONTROLS = 'button, a, label, ion-backdrop';
/** What hides the controls below it. */
const PANELS = 'ion-toast, .alert-wrapper, ion-modal > .ion-page';
/** What can show, hide or move a control. */
const CHANGES = { childList: true, subtree: true, attributeFilter: ['class', 'hidden', 'open', 'style'] };

/** A control that has appeared ignores the finger this long, in milliseconds: nobody can have decided to tap it. */
const REACTION_TIME = 500;
/** The same on a spot that was just tapped, since that tap: a second one is meant for what the first one hit. */
const DOUBLE_TAP_TIME = 1200;
/** In pixels: how far apart the two may be, and by how much a control can move and still be under the finger. */
const SPOT = 20;
const STILL = 30;

interface Tap {
  x: number;
  y: number;
  time: number;
  control?: Element;
  /** By this a control is recognised after it was rendered again. */
  text?: string;
}

/** Where a control is on the screen, and where the content begins with which it scrolls. */
interface Place {
  box: DOMRect;
  contentY: number;
}

/** Those too far off the screen to be rendered have no place. */
type Places = Map<Element, Place | undefined>;

/**
 * Ignores taps that were meant for what was there before: a dialog or the next screen has opened, a list was reloaded. A
 * control that has just appeared or moved can't be tapped yet, and a tap counts only for the control on which the finger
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
    const rest = last ? last.time + DOUBLE_TAP_TIME - performance.now() : 0;
    // Whatever has come to lie on the spot, also because the control that was tapped has left.
    for (const hit of rest > 0 ? document.elementsFromPoint(last!.x, last!.y) : []) {
      const control = hit.closest(CONTROLS);
      if (control && isHitBy(last!, control)) break;
      if (control) hold(control, rest);
    }
    for (const [control, place] of places) {
      if (!place || control === last?.control || wasThere(control, place, before)) continue;
      hold(control, rest > 0 && isNear(place.box, last!) ? Math.max(rest, REACTION_TIME) : REACTION_TIME);
    }
  };
  const press = ({ pointerId, clientX: x, clientY: y, timeStamp: time, target }: PointerEvent) => {
    const control = (target as Element).closest(CONTROLS) ?? undefined;
    taps.set(pointerId, { x, y, time, control, text: control && textOf(control) });
  };
  const count = (event: MouseEvent) => {
    const { pointerId, target } = event as PointerEvent;
    const tap = taps.get(pointerId);
    const control = (target as Element).closest(CONTROLS);
    // The keyboard, screen readers and the client itself press without a finger.
    if (!taps.delete(pointerId) || !tap || !control) return;
    if (isHitBy(tap, control)) {
      last = tap;
      return;
    }
    event.preventDefault();
    event.stopImmediatePropagation();
  };

  new MutationObserver(look).observe(document.body, CHANGES);
  // An image takes its room only now.
  document.addEventListener('load', look, { capture: true });
  addEventListener('pointerdown', press, { capture: true });
  addEventListener('pointercancel', ({ pointerId }) => taps.delete(pointerId), { capture: true });
  addEventListener('click', count, { capture: true });
}

/** Whether the finger went down on this control. */
function isHitBy({ control: before, text }: Tap, control: Element): boolean {
  // An iPhone takes a finger beside a button for one on it.
  if (!before) return Capacitor.getPlatform() === 'ios';
  return before === control || isRenderedAgain(before, control, text);
}

function isRenderedAgain(before: Element, control: Element, text = textOf(before)): boolean {
  return !before.isConnected && text === textOf(control);
}

/** The control's own text and that of its card. */
function textOf(control: Element): string {
  return [control.ariaLabel, control.textContent, control.closest('.card')?.textContent].join('\n');
}

function readPlaces(): Places {
  const panels = Array.from(document.querySelectorAll(PANELS), (panel) => ({ panel, box: boxOf(panel) }));
  const isCovered = (control: Element, { x, y, width, height }: DOMRect) =>
    panels.some(
      ({ panel, box }) =>
        control.compareDocumentPosition(panel) & Node.DOCUMENT_POSITION_FOLLOWING &&
        isNear(box, { x: x + width / 2, y: y + height / 2 }),
    );
  const places: Places = new Map();
  for (const control of controls()) {
    const { top, bottom } = (control.closest('.card') ?? control).getBoundingClientRect();
    const place = bottom < 0 || top > innerHeight ? undefined : placeOf(control);
    if (!place || (place.box.width && !isCovered(control, place.box))) places.set(control, place);
  }
  return places;
}

/** The backdrop of a dialog and the text of a toast are in their shadow trees. */
function controls(): Element[] {
  const hosts = Array.from(document.querySelectorAll('ion-modal, ion-toast'));
  const parts = hosts.flatMap(({ shadowRoot }) =>
    Array.from(shadowRoot?.querySelectorAll('ion-backdrop, .toast-wrapper') ?? []),
  );
  return [...document.querySelectorAll(CONTROLS), ...parts];
}

function placeOf(control: Element): Place {
  const contentY = control.closest('.content')?.getBoundingClientRect().y ?? 0;
  return { box: control.getBoundingClientRect(), contentY };
}

function boxOf(panel: Element): DOMRect {
  return (panel.shadowRoot?.querySelector('.toast-wrapper') ?? panel).getBoundingClientRect();
}

function wasThere(control: Element, place: Place, before: Places): boolean {
  if (before.has(control)) return isStill(before.get(control), place);
  return Array.from(before).some(
    ([old, oldPlace]) => isStill(oldPlace, place) && isRenderedAgain(old, control),
  );
}

/** What the user has scrolled hasn't moved, nor what stays in its place while he scrolls. */
function isStill(before: Place | undefined, { box, contentY }: Place): boolean {
  if (!before) return true;
  const y = box.y - before.box.y;
  const inContent = y - (contentY - before.contentY);
  return Math.hypot(box.x - before.box.x, Math.min(Math.abs(y), Math.abs(inContent))) < STILL;
}

function isNear({ left, right, top, bottom }: DOMRect, { x, y }: { x: number; y: number }): boolean {
  return left - SPOT < x && x < right + SPOT && top - SPOT < y && y < bottom + SPOT;
}
