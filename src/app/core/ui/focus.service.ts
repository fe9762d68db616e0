import { EnvironmentInjector, Injectable, afterEveryRender, afterNextRender, inject } from '@angular/core';

/** The screen, and any dialog above it. */
const LAYERS = 'ion-app, ion-modal';
/** These cover all layers until they close. */
const COVERS = 'ion-alert, ion-loading';
const DIALOG_OPENINGS = ['ionAlertWillPresent', 'ionModalWillPresent'];
const DISMISSALS = ['ionAlertDidDismiss', 'ionLoadingDidDismiss', 'ionModalDidDismiss'];
const CONTROLS = 'a, summary, :is(button, input, select, textarea):enabled';
/** With the focus in one of these, a phone opens its keyboard. */
const TYPED = 'input:not([type="checkbox"], [type="radio"]), textarea';

/** The element that had the focus, and where it was. */
interface Place {
  element: HTMLElement;
  /** Its ancestors, from the inside out, each with those of its children that precede the element, the nearest first. */
  around: { parent: Element; before: Element[] }[];
}

/**
 * Keeps the focus in place for users of a keyboard or a screen reader: if the focused element disappears or is disabled, the
 * focus moves to the element that takes its place.
 */
@Injectable({ providedIn: 'root' })
export class FocusService {
  private readonly injector = inject(EnvironmentInjector);
  private readonly places = new WeakMap<Element, Place>();
  /** By screen, how many actions and dialogs will still restore the focus. Some never end if the user leaves the screen. */
  private readonly pending = new WeakMap<Element, number>();
  /** An action has ended while something covered the screen: the focus moves once that has closed. */
  private mustRestore = false;

  constructor() {
    for (const event of DIALOG_OPENINGS) addEventListener(event, ({ target }) => hideOtherDialogs(target));
    for (const event of DISMISSALS) addEventListener(event, ({ target }) => revealTopmost(target));
    addEventListener('focusin', () => this.track());
    afterEveryRender(() => this.track());
  }

  /**
   * Call this before an action starts, or before something covers the screen. The returned function restores the focus
   * afterwards: to the element that had it, or to the one that has taken its place.
   */
  remember(): () => void {
    const layer = topmost();
    if (!layer) return () => undefined;
    const screen = screenIn(layer);
    const count = (change: number) => this.pending.set(screen, (this.pending.get(screen) ?? 0) + change);
    this.track();
    count(1);
    const restore = () => {
      count(-1);
      this.track(true);
    };
    // The tapped button is only enabled again by the next render.
    return () => void afterNextRender(restore, { injector: this.injector });
  }

  /** The same before a dialog opens. Takes the focus off the screen, because Ionic would return it later, and scroll. */
  release(): () => void {
    const restore = this.remember();
    if (topmost() && document.activeElement instanceof HTMLElement) document.activeElement.blur();
    return restore;
  }

  private track(isRestoring = false): void {
    this.mustRestore ||= isRestoring;
    const layer = topmost();
    const active = document.activeElement;
    if (!layer || !active) return;
    const { mustRestore } = this;
    this.mustRestore = false;
    if (layer.contains(active) && isUsable(active)) {
      this.places.set(layer, placeOf(active as HTMLElement));
      return;
    }
    const place = this.places.get(layer);
    const isLost = active === document.body || layer.contains(active);
    if (!place || !isLost || this.pending.get(screenIn(layer))) return;
    if (!isUsable(place.element)) focus(successorOf(place) ?? layer.querySelector('h1'));
    else if (mustRestore) focus(place.element);
    // The user has removed the focus, to close the phone's keyboard.
    else this.places.delete(layer);
  }
}

/** Whether a dialog covers the element. The dialog has the focus, and restores it when it closes. */
export function isCovered(element: Element | null): boolean {
  return !!element?.closest('[aria-hidden="true"]');
}

function topmost(): Element | undefined {
  return document.querySelector(COVERS) ? undefined : [...document.querySelectorAll(LAYERS)].at(-1);
}

function screenIn(layer: Element): Element {
  return layer.querySelector('app-screen') ?? layer;
}

function isUsable(element: Element): boolean {
  return element.isConnected && !element.matches(':disabled') && isVisible(element);
}

/** iPhones have `checkVisibility` only since iOS 17.4. On older ones, every element counts as visible. */
function isVisible(element: Partial<Element>): boolean {
  return element.checkVisibility?.() ?? true;
}

function placeOf(element: HTMLElement): Place {
  const around: Place['around'] = [];
  for (let part: Element = element; !part.matches('.content, app-screen');) {
    const parent = part.parentElement;
    if (!parent || parent.matches(LAYERS)) break;
    const siblings = [...parent.children];
    around.push({ parent, before: siblings.slice(0, siblings.indexOf(part)).reverse() });
    part = parent;
  }
  return { element, around };
}

/** The element that has taken the place of one that is gone, or the one around an element that is disabled or hidden. */
function successorOf({ element, around }: Place): Element | undefined {
  const place = around.find(({ parent }) => parent.isConnected && isVisible(parent));
  if (!place) return undefined;
  const { parent, before } = place;
  if (element.isConnected && !parent.matches('.content')) return parent.querySelector('summary') ?? parent;
  const [last] = [element, ...before].filter((sibling) => sibling.parentElement === parent);
  const successor = last?.nextElementSibling ?? before.find((sibling) => sibling.parentElement === parent);
  const part = successor ?? parent.firstElementChild ?? parent;
  const control = part.matches(CONTROLS) ? part : part.querySelector(CONTROLS);
  return control && !control.matches(TYPED) ? control : part;
}

function focus(element: Element | null): void {
  if (!(element instanceof HTMLElement)) return;
  if (!element.matches(`${CONTROLS}, [tabindex]`)) element.tabIndex = -1;
  element.focus({ preventScroll: true });
}

/** Hides the dialogs below a new one from screen readers. Ionic only hides the screen. */
function hideOtherDialogs(topmost: EventTarget | null): void {
  for (const dialog of document.querySelectorAll('ion-modal, ion-alert')) {
    if (dialog !== topmost) dialog.setAttribute('aria-hidden', 'true');
  }
}

/**
 * Shows screen readers what is topmost once an overlay has closed. If two overlays close at the same time, Ionic would leave the
 * whole screen hidden from them.
 */
function revealTopmost(dismissed: EventTarget | null): void {
  const overlays = [...document.querySelectorAll(`ion-modal, ${COVERS}`)];
  const topmost = overlays.filter((overlay) => overlay !== dismissed).at(-1);
  const isMenuOpen = !!document.querySelector('ion-menu.show-menu');
  if (topmost) topmost.removeAttribute('aria-hidden');
  else if (!isMenuOpen) document.querySelector('#ion-view-container-root')?.removeAttribute('aria-hidden');
}
