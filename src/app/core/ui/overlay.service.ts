import { Injectable, inject } from '@angular/core';
import { LoadingController } from '@ionic/angular/loading-controller';
import { BackService } from './back.service';
import { ToastsService } from './toasts.service';

/** What stops work is never covered, whatever else is on its way; nor is what it asks, nor the browser's camera. */
const STOPS_WORK = '.stops-work';
const IN_REACH = `${STOPS_WORK}, ion-alert, ion-modal, ion-toast, pwa-camera-modal-instance`;

/** The overlay that stands while the server works. */
@Injectable({ providedIn: 'root' })
export class OverlayService {
  private readonly back = inject(BackService);
  private readonly overlays = inject(LoadingController);
  private readonly toasts = inject(ToastsService);

  /** Shows it until the work has ended, however it ends. That begins at the tap: what was on screen then counts. */
  during<T>(work: () => Promise<T>, text = 'Please wait...'): Promise<T> {
    const show = document.querySelector(STOPS_WORK) ? this.besideWhatStops : this.aboveAll;
    const hide = show(text);
    return this.back.heldDuring(async () => {
      try {
        return await work();
      } finally {
        await hide();
      }
    });
  }

  private readonly aboveAll = (message: string) => {
    // Animated, it would keep the quickest answer waiting for half a second.
    const overlay = this.overlays.create({ message, animated: false });
    const enable = overlay.then((overlay) => {
      void overlay.present();
      return disableBelow(overlay);
    });
    return async () => {
      (await enable)();
      await (await overlay).dismiss();
    };
  };

  /** All else that could be tapped is held back, until he has gone to running work: there, nothing waits for it. */
  private readonly besideWhatStops = (message: string) => {
    const way = document.querySelector(STOPS_WORK)!;
    const hold = (event: Event) => {
      if (!way.isConnected) return void hide();
      if ((event.target as Element).closest(IN_REACH)) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    };
    addEventListener('click', hold, { capture: true });
    let end!: () => void;
    const over = new Promise<void>((resolve) => (end = resolve));
    const hidden = this.toasts.during(
      { animated: false },
      () => message,
      () => over,
    );
    const hide = () => {
      removeEventListener('click', hold, { capture: true });
      end();
      return hidden;
    };
    return hide;
  };
}

/** Keeps the keyboard and screen readers, too, from what an overlay covers. Returns what undoes that. */
function disableBelow(overlay: HTMLElement): () => void {
  const others = Array.from(overlay.parentElement!.children) as HTMLElement[];
  const covered = others.filter((other) => other !== overlay && !other.inert && !other.matches('ion-toast'));
  for (const element of covered) element.inert = true;
  return () => {
    for (const element of covered) element.inert = false;
  };
}
