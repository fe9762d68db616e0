import { ElementRef, Injector, afterNextRender, inject } from '@angular/core';
import type { FormIssue } from './form-issue';

/**
 * What a tap has opened in this component, by its selector, comes into sight once it is there; a field has the focus then,
 * too. The screen scrolls no further than that needs, unless `block` says where it is to stand.
 */
export function inSight() {
  const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
  const injector = inject(Injector);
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
/** What several controls share: a question, what folds, a row with an id. */
const GROUP = 'fieldset, details, [id]';

/**
 * Leads to what is missing on the same screen: opens what hides its place, and puts the focus there. Of several
 * controls it takes the first empty field or photo.
 */
export function leading() {
  const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
  const show = inSight();
  return ({ target: place }: FormIssue): void => {
    if (!place) return;
    const parts = nativeElement.closest('app-screen')!.querySelectorAll<HTMLElement>(`${CONTROL}, ${GROUP}`);
    const part = Array.from(parts).find((part) => isCalled(part, place));
    if (!part) return;
    const control = part.matches(CONTROL)
      ? part
      : (part.querySelector<HTMLElement>(':is(input, select, textarea):invalid, .camera') ??
        part.querySelector<HTMLElement>(CONTROL)!);
    unfold(control);
    // After a tap, browsers show the focus in texts alone.
    control.classList.add('missing');
    show(control, 'center');
  };
}

function isCalled(part: HTMLElement, place: string): boolean {
  if (part.id === place) return true;
  if (part.ariaLabel) return part.ariaLabel === place;
  // A label goes on with its field's choices.
  const words = part.matches(CONTROL)
    ? ((part as HTMLInputElement).labels?.[0] ?? part)
    : part.querySelector(':scope > :is(legend, summary)');
  return !!words?.textContent.trim().startsWith(place);
}

const CLOSED = '[hidden], details:not([open])';
const OPENS = '[aria-expanded="false"], ion-segment-button:not(.segment-button-checked)';

function unfold(control: HTMLElement): void {
  for (let part = control.closest(CLOSED); part; part = part.parentElement!.closest(CLOSED)) {
    part.parentElement!.querySelector<HTMLElement>(OPENS)?.click();
  }
}
