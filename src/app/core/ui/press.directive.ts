import { Directive, output } from '@angular/core';

/** How long, in milliseconds, a finger has to stay on an element. Anything shorter is a tap. */
const LONG_PRESS = 500;

/** Emits when a long press, by finger or Enter key, begins and ends: `(pressed)="show()" (released)="hide()"`. */
@Directive({
  selector: '[pressed]',
  host: {
    '(pointerdown)': 'begin()',
    '(pointerup)': 'end()',
    '(pointerleave)': 'end()',
    '(pointercancel)': 'end()',
    '(keydown.enter)': 'begin($event)',
    '(keyup.enter)': 'end()',
    // Phones would open their own menu.
    '(contextmenu)': '$event.preventDefault()',
  },
})
export class PressDirective {
  readonly pressed = output();
  readonly released = output();
  private timer?: ReturnType<typeof setTimeout>;
  private isPressed = false;

  protected begin(event?: Event): void {
    // A key that is held down repeats its event.
    if ((event as KeyboardEvent | undefined)?.repeat) return;
    this.end();
    this.timer = setTimeout(() => {
      this.isPressed = true;
      this.pressed.emit();
    }, LONG_PRESS);
  }

  protected end(): void {
    clearTimeout(this.timer);
    if (this.isPressed) this.released.emit();
    this.isPressed = false;
  }
}
