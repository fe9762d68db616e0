/** What a finger can hit. A tap on the backdrop closes a dialog. */
export const CONTROLS = 'button, a, label, ion-backdrop';
/** What hides the controls below it. */
const PANELS = 'ion-toast, .alert-wrapper, ion-modal > .ion-page';
/** In pixels: a control that has moved by less is still under the finger. */
const STILL = 30;

/** Where a control is on the screen, and where the content begins with which it scrolls. */
interface Place {
  box: DOMRect;
  contentY: number;
}

export type Places = Map<Element, Place>;

/** Where all controls are that can be tapped now, or after scrolling. */
export function readPlaces(): Places {
  const panels = Array.from(document.querySelectorAll(PANELS), (panel) => ({
    panel,
    box: (panel.shadowRoot?.querySelector('.toast-wrapper') ?? panel).getBoundingClientRect(),
  }));
  const isCovered = (control: Element, { x, y, width, height }: DOMRect) =>
    panels.some(
      ({ panel, box }) =>
        control.compareDocumentPosition(panel) & Node.DOCUMENT_POSITION_FOLLOWING &&
        isInside(box, x + width / 2, y + height / 2),
    );
  const places: Places = new Map();
  for (const control of controls()) {
    const place = placeOf(control);
    if (place.box.width && !isCovered(control, place.box)) places.set(control, place);
  }
  return places;
}

/** The backdrop of a dialog and the panel of a toast are in their shadow trees. */
function controls(): Element[] {
  const hosts = Array.from(document.querySelectorAll('ion-modal, ion-toast'));
  const parts = hosts.flatMap(({ shadowRoot }) =>
    Array.from(shadowRoot?.querySelectorAll('ion-backdrop, .toast-wrapper') ?? []),
  );
  return [...document.querySelectorAll(CONTROLS), ...parts];
}

export function placeOf(control: Element): Place {
  const contentY = control.closest('.content')?.getBoundingClientRect().y ?? 0;
  return { box: control.getBoundingClientRect(), contentY };
}

/** The controls on the screen that have appeared or moved. */
export function changedControls(before: Places, now: Places): Element[] {
  const wasThere = (control: Element, place: Place) => {
    const known = before.get(control);
    if (known) return isStill(known, place);
    return Array.from(before).some(([old, known]) => isStill(known, place) && isRenderedAgain(old, control));
  };
  return Array.from(now)
    .filter(([, { box }]) => box.bottom > 0 && box.top < innerHeight)
    .filter(([control, place]) => !wasThere(control, place))
    .map(([control]) => control);
}

/** What the user has scrolled hasn't moved, nor has what stays in its place while he scrolls. */
function isStill(before: Place, { box, contentY }: Place): boolean {
  const y = box.y - before.box.y;
  const inContent = y - (contentY - before.contentY);
  return Math.hypot(box.x - before.box.x, Math.min(Math.abs(y), Math.abs(inContent))) < STILL;
}

export function isRenderedAgain(before: Element, control: Element, text = textOf(before)): boolean {
  return !before.isConnected && text === textOf(control);
}

/** The text of a control and of its card: by that it is recognised after it was rendered again. */
export function textOf(control: Element): string {
  return [control.ariaLabel, control.textContent, control.closest('.card')?.textContent].join('\n');
}

function isInside({ left, right, top, bottom }: DOMRect, x: number, y: number): boolean {
  return left <= x && x <= right && top <= y && y <= bottom;
}
