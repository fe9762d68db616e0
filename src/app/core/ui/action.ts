import { ElementRef, type Signal, type WritableSignal, inject, signal } from '@angular/core';
import { isAbandoned } from '../api/failure';
import { FocusService } from './focus.service';
import { OverlayService } from './overlay.service';
import { ToastsService } from './toasts.service';

interface ActionOptions {
  /** The overlay's text; false for work that needs none. */
  overlay?: string | false;
  /** It waits for nothing else that is under way. */
  stopsWork?: boolean;
  /** Runs after a failure was shown. */
  failed?: (thrown: unknown) => unknown;
}

/** Resolves to whether the work was done. */
interface Action<Arguments extends unknown[]> {
  (...given: Arguments): Promise<boolean>;
  /** An action of this screen is under way: its buttons are dead. */
  readonly busy: Signal<boolean>;
  readonly stopsWork?: boolean;
}

const screens = new WeakMap<object, WritableSignal<boolean>>();

/**
 * What a button does. While it runs, the overlay stands and no other action of the same component starts;
 * a failure is shown and leaves everything as it was, and a closed camera is no failure.
 *
 *     protected readonly submit = action(async () => { ... });
 *     <button [disabled]="submit.busy()" (click)="submit()">
 */
export function action<Arguments extends unknown[]>(
  work: (...given: Arguments) => Promise<unknown>,
  { overlay, stopsWork, failed }: ActionOptions = {},
): Action<Arguments> {
  const focus = inject(FocusService);
  const overlays = inject(OverlayService);
  const toasts = inject(ToastsService);
  const screen = (!stopsWork && inject(ElementRef, { optional: true })?.nativeElement) || {};
  const busy = screens.get(screen) ?? signal(false);
  screens.set(screen, busy);

  const run = async (...given: Arguments) => {
    if (busy()) return false;
    const giveFocusBack = focus.remember();
    busy.set(true);
    try {
      await (overlay === false ? work(...given) : overlays.during(() => work(...given), overlay));
      return true;
    } catch (thrown) {
      if (isAbandoned(thrown)) return false;
      void toasts.failure(thrown);
      failed?.(thrown);
      return false;
    } finally {
      busy.set(false);
      giveFocusBack();
    }
  };
  return Object.assign(run, { busy: busy.asReadonly(), stopsWork });
}
