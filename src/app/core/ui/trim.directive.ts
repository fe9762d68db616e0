import { Directive, ElementRef, inject } from '@angular/core';

/** Removes the blanks around a text when its field loses focus. */
@Directive({ selector: 'input[trim], textarea[trim]', host: { '(focusout)': 'trim()' } })
export class InputTrimDirective {
  private readonly field =
    inject<ElementRef<HTMLInputElement | HTMLTextAreaElement>>(ElementRef).nativeElement;

  protected trim(): void {
    const text = this.field.value.trim();
    if (text === this.field.value) return;
    this.field.value = text;
    this.field.dispatchEvent(new Event('input', { bubbles: true }));
  }
}
