import { Directive, ElementRef, afterNextRender, inject } from '@angular/core';
import { isCovered } from './focus.service';

/**
 * A screen's heading. It is also the page's title, and gets the focus when the screen opens: users of a keyboard or a screen
 * reader start there. In a dialog, it is only the dialog's name.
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
