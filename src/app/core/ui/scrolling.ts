import { ElementRef, EnvironmentInjector, afterNextRender, inject } from '@angular/core';
import type { FormIssue } from './form-issue';

/**
 * Returns a function that scrolls to an element of this component once it is rendered, and focuses it. The element may be
 * given by its selector. `block` is its position on the screen; by default, the screen scrolls as little as possible.
 */
export function elementScroller() {
  const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
  // With the component's own injector, calls would run in the order of the components, not in that of the calls: the last one counts.
  const injector = inject(EnvironmentInjector);
  return (opened: string | HTMLElement, block: ScrollLogicalPosition = 'nearest'): void => {
    const show = () => {
      const element = typeof opened === 'string' ? nativeElement.querySelector<HTMLElement>(opened) : opened;
      element?.focus({ preventScroll: true });
      element?.scrollIntoView({ behavior: 'smooth', block });
    };
    afterNextRender(show, { injector });
  };
}

const CONTROL = 'input, select, textarea, button';
/** Elements with several controls: a question, a collapsible part, a row with an id. */
const GROUP = 'fieldset, details, [id]';

/**
 * Returns a function that leads the user to the target of an issue: it opens what hides the target, and focuses it. If the
 * target has several controls, that is the first invalid field or photo.
 */
export function issueNavigator() {
  const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
  const show = elementScroller();
  return ({ target }: FormIssue): void => {
    if (!target) return;
    const parts = nativeElement.closest('app-screen')!.querySelectorAll<HTMLElement>(`${CONTROL}, ${GROUP}`);
    const part = Array.from(parts).find((part) => isTarget(part, target));
    if (!part) return;
    const control = part.matches(CONTROL)
      ? part
      : (part.querySelector<HTMLElement>(':is(input, select, textarea):invalid, .camera') ??
        part.querySelector<HTMLElement>(CONTROL)!);
    expandAround(control);
    // On an iPhone, the field keeps the focus at this tap: leaving it corrects what was typed.
    if (control === document.activeElement) control.blur();
    // After a tap, browsers only show the focus on text fields.
    control.classList.add('missing');
    show(control, 'center');
  };
}

function isTarget(part: HTMLElement, target: string): boolean {
  if (part.id === target) return true;
  if (part.ariaLabel) return part.ariaLabel === target;
  // A label's text also contains the options of its field.
  const words = part.matches(CONTROL)
    ? ((part as HTMLInputElement).labels?.[0] ?? part)
    : part.querySelector(':scope > :is(legend, summary)');
  return !!words?.textContent.trim().startsWith(target);
}

const CLOSED = '[hidden], details:not([open])';
const OPENS = '[aria-expanded="false"], ion-segment-button:not(.segment-button-checked)';

function expandAround(control: HTMLElement): void {
  for (let part = control.closest(CLOSED); part; part = part.parentElement!.closest(CLOSED)) {
    part.parentElement!.querySelector<HTMLElement>(OPENS)?.click();
  }
}
