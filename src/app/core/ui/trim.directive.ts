import { Directive, ElementRef, inject } from '@angular/core';
import { shortNumber } from '../phone-number';

/**
 * Removes the spaces around a text when its field loses the focus, and before Enter submits its form. Also shortens phone numbers
 * that are too long.
 */
@Directive({
  selector: 'input[trim], textarea[trim]',
  host: { '(focusout)': 'trim()', '(change)': 'trim()' },
})
export class InputTrimDirective {
  private readonly field =
    inject<ElementRef<HTMLInputElement | HTMLTextAreaElement>>(ElementRef).nativeElement;

  protected trim(): void {
    const trimmed = this.field.value.trim();
    const text = this.field.type === 'tel' ? shortNumber(trimmed) : trimmed;
    if (text === this.field.value) return;
    this.field.value = text;
    this.field.dispatchEvent(new Event('input', { bubbles: true }));
  }
}
