import { ElementRef, type Signal, type WritableSignal, inject, signal } from '@angular/core';
import { isAbandoned } from '../api/failure';
import { FocusService } from './focus.service';
import { OverlayService } from './overlay.service';
import { ToastsService } from './toasts.service';

interface ActionOptions {
  /** The overlay's text; false for no overlay. */
  overlay?: string | false;
  /** It stops work on site: it can start while another action of the same component is running. */
  stopsWork?: boolean;
  /** Runs after a failure was shown. */
  failed?: (thrown: unknown) => unknown;
}

/** Resolves to whether the work was done. */
interface Action<Arguments extends unknown[]> {
  (...args: Arguments): Promise<boolean>;
  /** An action of the same component is running: its buttons are disabled. */
  readonly busy: Signal<boolean>;
  readonly stopsWork?: boolean;
}

const busySignals = new WeakMap<object, WritableSignal<boolean>>();

/**
 * Wraps what a button does. While it runs, an overlay covers the screen, and no other action of the same component starts. A
 * failure is shown, but not if the user has closed the camera, or the session has ended.
 *
 *     protected readonly submit = action(async () => { ... });
 *     <button [disabled]="submit.busy()" (click)="submit()">
 */
export function action<Arguments extends unknown[]>(
  work: (...args: Arguments) => Promise<unknown>,
  { overlay, stopsWork, failed }: ActionOptions = {},
): Action<Arguments> {
  const focus = inject(FocusService);
  const overlays = inject(OverlayService);
  const toasts = inject(ToastsService);
  const host = (!stopsWork && inject(ElementRef, { optional: true })?.nativeElement) || {};
  const busy = busySignals.get(host) ?? signal(false);
  busySignals.set(host, busy);

  const run = async (...args: Arguments) => {
    if (busy()) return false;
    const restoreFocus = focus.remember();
    busy.set(true);
    try {
      await (overlay === false ? work(...args) : overlays.during(() => work(...args), overlay));
      return true;
    } catch (thrown) {
      if (isAbandoned(thrown)) return false;
      void toasts.failure(thrown);
      failed?.(thrown);
      return false;
    } finally {
      busy.set(false);
      restoreFocus();
    }
  };
  return Object.assign(run, { busy: busy.asReadonly(), stopsWork });
}
