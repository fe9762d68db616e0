import { Directive, output } from '@angular/core';

/** So long a finger has to rest until it is no tap. */
const PRESS = 500;

/** Tells when a finger rests on an element, or on its key, and when it leaves: `(pressed)="show()" (released)="hide()"`. */
@Directive({
  selector: '[pressed]',
  host: {
    '(pointerdown)': 'begin()',
    '(pointerup)': 'end()',
    '(pointerleave)': 'end()',
    '(pointercancel)': 'end()',
    '(keydown.enter)': 'begin($event)',
    '(keyup.enter)': 'end()',
    // A phone would offer its own menu.
    '(contextmenu)': '$event.preventDefault()',
  },
})
export class PressDirective {
  readonly pressed = output();
  readonly released = output();
  private timer?: ReturnType<typeof setTimeout>;
  private isPressed = false;

  protected begin(event?: Event): void {
    // A key that is held down is told again and again.
    if ((event as KeyboardEvent | undefined)?.repeat) return;
    this.end();
    this.timer = setTimeout(() => {
      this.isPressed = true;
      this.pressed.emit();
    }, PRESS);
  }

  protected end(): void {
    clearTimeout(this.timer);
    if (this.isPressed) this.released.emit();
    this.isPressed = false;
  }
}
