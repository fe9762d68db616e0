import { Directive, ElementRef, inject } from '@angular/core';

/** Removes the spaces around a text when its field loses the focus, and before Enter submits its form. */
@Directive({
  selector: 'input[trim], textarea[trim]',
  host: { '(focusout)': 'trim()', '(change)': 'trim()' },
})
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
