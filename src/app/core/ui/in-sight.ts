import { ElementRef, Injector, afterNextRender, inject } from '@angular/core';

/**
 * What a tap has opened in this component, by its selector, comes into sight once it is there; a field has the focus then,
 * too. With `nearest`, the screen scrolls no further than that needs.
 */
export function inSight() {
  const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
  const injector = inject(Injector);
  return (selector: string, block: ScrollLogicalPosition = 'nearest'): void => {
    const show = () => {
      const opened = nativeElement.querySelector<HTMLElement>(selector);
      opened?.focus({ preventScroll: true });
      opened?.scrollIntoView({ behavior: 'smooth', block });
    };
    afterNextRender(show, { injector });
  };
}
