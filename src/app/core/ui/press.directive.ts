import { Directive, output } from '@angular/core';

/** So long a finger has to rest until it is no tap. */
const PRESS = 500;

/** Tells when a finger rests on an element, and when it leaves: `(pressed)="show()" (released)="hide()"`. */
@Directive({
  selector: '[pressed]',
  host: {
    '(pointerdown)': 'begin()',
    '(pointerup)': 'end()',
    '(pointerleave)': 'end()',
    '(pointercancel)': 'end()',
    // A phone would offer its own menu.
    '(contextmenu)': '$event.preventDefault()',
  },
})
export class PressDirective {
  readonly pressed = output();
  readonly released = output();
  private timer?: ReturnType<typeof setTimeout>;
  private isPressed = false;

  protected begin(): void {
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
