import { Capacitor } from '@capacitor/core';

/*
 * Example: the user taps "Cancel Permit" twice. The first tap opens a question, whose "Confirm" may appear under the finger. The
 * second tap must not confirm what the user hasn't read, so "Confirm" ignores taps until the user has stopped tapping there. "No",
 * beside it, only ignores them for `REACTION_TIME`.
 */

/** Everything that can be tapped. A tap on the backdrop closes a dialog. */
const CONTROLS = 'button, a, label, [type=checkbox]:not(label *), ion-backdrop';
/** Buttons that stop work react at once: a confirmation follows anyway. */
const STOPS_WORK = 'button.stops-work, section.stops-work button';
/** This confirmation reacts at once, too, but not where the user has just tapped. */
const CONFIRMS_STOP = '.confirms-stop';
const DIALOGS = 'ion-alert, ion-modal';
/** How long, in milliseconds, a control that has appeared or moved can't be tapped: the user can't have meant it yet. */
const REACTION_TIME = 500;
/** How long after a tap another one on the same spot is still meant for the same control. */
export const DOUBLE_TAP_TIME = 1200;
/** In pixels: taps that are closer than this are on the same spot, and a control that has moved by less hasn't moved. */
const SPOT = 25;
/** Changes in the document that can show, hide or move a control. */
const CHANGES = { childList: true, subtree: true, attributeFilter: ['class', 'hidden', 'open', 'style'] };

/** The last time that a finger was put down, and the control that it hit. */
interface Touch {
  x: number;
  y: number;
  at: number;
  pointerId?: number;
  control?: Element;
}

/** A tap, with further ones on the same spot that hit no control. */
interface Tap {
  endsAt: number;
  control?: Element;
  /** The control's text, until the finger is lifted: it identifies the control if it is rendered again. */
  text?: string;
  /** The dialog that was tapped, until it closes. */
  dialog?: HTMLElement | null;
  /** The controls that have appeared or moved since the first tap. */
  changed: WeakSet<Element>;
}

/** Where a control is on the screen, and in the content with which it scrolls or slides in. */
interface Place {
  box: DOMRect;
  x: number;
  y: number;
}

/**
 * Ignores taps that were meant for what was there before: a dialog or the next screen has opened, or a list was reloaded.
 * A control that has just appeared or moved can't be tapped yet. Where the user has just tapped, that takes longer: until the
 * user stops tapping there. The keyboard and screen readers aren't affected.
 */
export function holdTaps(): void {
  let touch: Touch = { x: 0, y: 0, at: -Infinity };
  let tap: Tap = { endsAt: 0, changed: new WeakSet() };
  let places = readPlaces();
  let frame = 0;
  let nextReading = 0;

  const holdChanged = () => {
    cancelAnimationFrame(nextReading);
    nextReading = 0;
    const before = places;
    places = readPlaces();
    const hasClosed = isClosed(tap.dialog);
    if (hasClosed) tap.dialog = undefined;
    for (const [control, place] of places) {
      const isTapped = () => isNear(areaOf(control), touch);
      // What a dialog has covered around the finger appears as it closes.
      const isNew = !isStill(before.get(control), place) || (hasClosed && isTapped());
      if (!isNew || !isInView(place)) continue;
      if (tap.control?.isConnected === false && control.textContent === tap.text) tap.control = control;
      if (control === tap.control) continue;
      tap.changed.add(control);
      const reactionTime = control.matches(CONFIRMS_STOP) ? 0 : REACTION_TIME;
      hold(control, Math.max(reactionTime, isTapped() ? tap.endsAt - performance.now() : 0));
    }
  };
  /** Holds all other controls where the user has just tapped: the tapped one covered them, or the screen scrolls them there. */
  const holdOthers = () => {
    const rest = tap.endsAt - performance.now();
    if (!tap.control || rest <= 0) return;
    const found = document.elementsFromPoint(touch.x, touch.y).map((element) => element.closest(CONTROLS));
    const isThere = found.includes(tap.control);
    for (const control of found) {
      // While the tapped control is there, the card or field around it stays usable.
      const own = isThere ? control?.parentElement : control;
      if (control && !own?.contains(tap.control)) hold(control, rest);
    }
    frame = requestAnimationFrame(holdOthers);
  };
  /** Icons load one after the other: one reading is enough for all of a frame. */
  const holdSoon = () => (nextReading ||= requestAnimationFrame(holdChanged));
  const press = (event: PointerEvent) => {
    if (nextReading) holdChanged();
    const { pointerId, clientX: x, clientY: y, timeStamp: at } = event;
    // A dialog's backdrop is in its shadow root, so `target` doesn't lead to it.
    const path = event.composedPath().filter((target) => target instanceof Element);
    const control = path.find((element) => element.matches(CONTROLS));
    const dialog = (event.target as Element).closest<HTMLElement>(DIALOGS);
    const isSoon = at - touch.at < DOUBLE_TAP_TIME;
    const isRepeated = !control && isSoon && Math.hypot(x - touch.x, y - touch.y) < SPOT;
    touch = { x, y, at, pointerId, control };
    if (!isRepeated) tap = { endsAt: 0, control, text: control?.textContent, changed: new WeakSet() };
    tap.endsAt = performance.now() + DOUBLE_TAP_TIME;
    tap.dialog = dialog ?? tap.dialog;
    // The user may have scrolled since the last change.
    places = readPlaces();
    for (const other of places.keys()) {
      if (tap.changed.has(other) && isNear(areaOf(other), touch)) hold(other, DOUBLE_TAP_TIME);
    }
    cancelAnimationFrame(frame);
    holdOthers();
  };
  const release = (event: MouseEvent) => {
    if ((event as PointerEvent).pointerId !== touch.pointerId) return;
    // An iPhone also sends a click to a button if the finger was just beside it.
    const isMeant = touch.control || Capacitor.getPlatform() === 'ios';
    if (isMeant || !(event.target as Element).closest(CONTROLS)) return;
    // The finger was on something else, such as a message that has closed since.
    event.preventDefault();
    event.stopImmediatePropagation();
  };

  new MutationObserver(holdChanged).observe(document.body, CHANGES);
  // An image has loaded, or the keyboard has opened: this moves controls without a change in the document.
  document.addEventListener('load', holdSoon, { capture: true });
  addEventListener('resize', holdChanged);
  addEventListener('pointerdown', press, { capture: true });
  // The tap may have disabled the button. Then there is no click.
  addEventListener('pointerup', () => (tap.text = undefined), { capture: true });
  // The user is scrolling, and sees which controls move under the finger.
  addEventListener('pointercancel', () => (tap.endsAt = 0), { capture: true });
  addEventListener('click', release, { capture: true });
}

function hold(control: Element, duration: number): void {
  if (!control.matches(STOPS_WORK)) control.animate({ pointerEvents: ['none', 'none'] }, duration);
}

/** Ionic lets taps through to the screen as soon as a dialog begins to close. */
function isClosed(dialog?: HTMLElement | null): boolean {
  return !!dialog && (!dialog.isConnected || dialog.style.pointerEvents === 'none');
}

function readPlaces(): Map<Element, Place> {
  const places = new Map<Element, Place>();
  const origins = new Map<Element, DOMRect>();
  const backdrops = Array.from(document.querySelectorAll('ion-modal')).flatMap(({ shadowRoot }) =>
    Array.from(shadowRoot?.querySelectorAll('ion-backdrop') ?? []),
  );
  for (const control of [...document.querySelectorAll(CONTROLS), ...backdrops]) {
    const box = control.getBoundingClientRect();
    if (!box.width) continue;
    const content = control.closest('.content, .ion-page') ?? document.body;
    const origin = origins.get(content) ?? content.getBoundingClientRect();
    origins.set(content, origin);
    places.set(control, { box, x: box.x - origin.x, y: box.y - origin.y });
  }
  return places;
}

function isInView({ box }: Place): boolean {
  return box.bottom > 0 && box.top < innerHeight;
}

function isStill(before: Place | undefined, { box, x, y }: Place): boolean {
  if (!before) return false;
  const onScreen = Math.hypot(box.x - before.box.x, box.y - before.box.y);
  return Math.min(onScreen, Math.hypot(x - before.x, y - before.y)) < SPOT;
}

/** Where a tap presses the control: a list card's main button covers the whole card. */
function areaOf(control: Element): DOMRect {
  const card = control.matches('app-list-card .next') && control.closest('.card');
  return (card || control).getBoundingClientRect();
}

function isNear(box: DOMRect, { x, y }: Touch): boolean {
  return box.left - SPOT < x && x < box.right + SPOT && box.top - SPOT < y && y < box.bottom + SPOT;
}
