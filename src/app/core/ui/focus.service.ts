import { EnvironmentInjector, Injectable, afterEveryRender, afterNextRender, inject } from '@angular/core';

/** Where the user works: the screen, and any dialog above it. */
const LAYERS = 'ion-app, ion-modal';
/** These cover all layers until they close. */
const COVERS = 'ion-alert, ion-loading';
const CONTROLS = 'a, summary, :is(button, input, select, textarea):enabled';
/** With the focus in one of these, a phone opens its keyboard. */
const TYPED = 'input:not([type="checkbox"], [type="radio"]), textarea';

/** What had the focus, and what stood around it. */
interface Place {
  element: HTMLElement;
  /** From the inside out: each element around it, with the siblings before the one that led there, the nearest first. */
  around: { parent: Element; before: Element[] }[];
}

/**
 * Keeps the focus where the user works, for users of a keyboard or a screen reader: if the element that has it disappears or
 * is disabled, the focus moves to what stands in its place.
 */
@Injectable({ providedIn: 'root' })
export class FocusService {
  private readonly injector = inject(EnvironmentInjector);
  private readonly places = new WeakMap<Element, Place>();
  /** By screen, how many actions and dialogs will still give the focus back. Those of a screen that was left may never end. */
  private readonly pending = new WeakMap<Element, number>();
  /** The focus was given back while the screen was covered: it moves once the screen is free. */
  private isOwed = false;

  constructor() {
    addEventListener('focusin', () => this.follow());
    afterEveryRender(() => this.follow());
  }

  /**
   * To be called before an action starts, or something covers the screen. What it returns is called afterwards: it gives the
   * focus back to the element that had it, or to what has taken its place.
   */
  remember(): () => void {
    const layer = uppermost();
    if (!layer) return () => undefined;
    const screen = screenIn(layer);
    const count = (change: number) => this.pending.set(screen, (this.pending.get(screen) ?? 0) + change);
    this.follow();
    count(1);
    const giveBack = () => {
      count(-1);
      this.follow(true);
    };
    // Only then is the button that was pressed enabled again.
    return () => void afterNextRender(giveBack, { injector: this.injector });
  }

  private follow(isGivenBack = false): void {
    this.isOwed ||= isGivenBack;
    const layer = uppermost();
    const active = document.activeElement;
    if (!layer || !active) return;
    const isBack = this.isOwed;
    this.isOwed = false;
    if (layer.contains(active) && isUsable(active)) {
      this.places.set(layer, placeOf(active as HTMLElement));
      return;
    }
    const place = this.places.get(layer);
    const isLost = active === document.body || layer.contains(active);
    if (!place || !isLost || this.pending.get(screenIn(layer))) return;
    if (!isUsable(place.element)) focus(successorOf(place) ?? layer.querySelector('h1'));
    else if (isBack) focus(place.element);
    // The user has left it, to close a phone's keyboard.
    else this.places.delete(layer);
  }
}

/** Whether something lies above the screen: it has the focus, and gives it back. */
export function isCovered(element: Element | null): boolean {
  return !!element?.closest('[aria-hidden="true"]');
}

function uppermost(): Element | undefined {
  return document.querySelector(COVERS) ? undefined : [...document.querySelectorAll(LAYERS)].at(-1);
}

function screenIn(layer: Element): Element {
  return layer.querySelector('app-screen') ?? layer;
}

function isUsable(element: Element): boolean {
  return element.isConnected && !element.matches(':disabled') && element.checkVisibility();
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

/** What stands in the place of an element that has gone, or around one that can't be used any more. */
function successorOf({ element, around }: Place): Element | undefined {
  const place = around.find(({ parent }) => parent.isConnected && parent.checkVisibility());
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
