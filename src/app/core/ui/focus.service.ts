import { EnvironmentInjector, Injectable, afterNextRender, inject } from '@angular/core';

/** Where whoever works by keyboard or by ear goes on when what lay above the screen has gone. */
@Injectable({ providedIn: 'root' })
export class FocusService {
  private readonly injector = inject(EnvironmentInjector);

  /**
   * To be called before something covers the screen. What it returns is called afterwards: it leads back to what was
   * used, or to the heading of the screen that has come meanwhile.
   */
  remember(): () => void {
    const used = document.activeElement as HTMLElement | null;
    const screen = heading();
    const giveBack = () => {
      const now = heading();
      if (isCovered(now)) return;
      if (now !== screen) now?.focus({ preventScroll: true });
      else if (document.activeElement === document.body) used?.focus({ preventScroll: true });
    };
    // Only then is the button that was pressed alive again.
    return () => void afterNextRender(giveBack, { injector: this.injector });
  }
}

/** Whether something lies above the screen: it has the focus, and gives it back. */
export function isCovered(element: Element | null): boolean {
  return !!element?.closest('[aria-hidden="true"]');
}

/** The screen's: dialogs and the side menu stand after it. */
function heading(): HTMLElement | null {
  return document.querySelector('h1');
}
