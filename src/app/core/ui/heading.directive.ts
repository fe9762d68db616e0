import { Directive, ElementRef, afterNextRender, inject } from '@angular/core';
import { isCovered } from './focus.service';

/**
 * What a screen is called: the page is named after it, and whoever works by keyboard or by ear begins there. A dialog's
 * heading only names the dialog.
 */
@Directive({ selector: 'h1[appHeading]', host: { tabindex: '-1' } })
export class HeadingDirective {
  constructor() {
    const heading = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterNextRender(() => {
      if (heading.closest('ion-modal')) return;
      document.title = heading.textContent.trim();
      if (!isCovered(heading)) heading.focus({ preventScroll: true });
    });
  }
}
