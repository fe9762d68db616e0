import { Injectable, inject } from '@angular/core';
import { LoadingController } from '@ionic/angular/loading-controller';
import { BackService } from './back.service';
import { ToastsService } from './toasts.service';

/**
 * If the screen has controls that stop work, they stay usable during every action, with their dialogs and the browser's
 * camera.
 */
const STOPS_WORK = '.stops-work';
const USABLE = `${STOPS_WORK}, ion-alert, ion-modal, ion-toast, pwa-camera-modal-instance`;

/** Keeps the user from tapping anything else during an action. */
@Injectable({ providedIn: 'root' })
export class OverlayService {
  private readonly back = inject(BackService);
  private readonly overlays = inject(LoadingController);
  private readonly toasts = inject(ToastsService);

  /** Shows an overlay until `work` has ended or failed, or only a message if the screen has controls that stop work. */
  during<T>(work: () => Promise<T>, text = 'Please wait...'): Promise<T> {
    const show = document.querySelector(STOPS_WORK) ? this.blockOtherTaps : this.coverScreen;
    const hide = show(text);
    return this.back.blockDuring(async () => {
      try {
        return await work();
      } finally {
        await hide();
      }
    });
  }

  private readonly coverScreen = (message: string) => {
    // An animation would delay the fastest response by half a second.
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

  /** Shows a message and blocks taps on all controls that don't stop work, until the user opens another screen. */
  private readonly blockOtherTaps = (message: string) => {
    const control = document.querySelector(STOPS_WORK)!;
    const block = (event: Event) => {
      if (!control.isConnected) return void hide();
      if ((event.target as Element).closest(USABLE)) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    };
    addEventListener('click', block, { capture: true });
    let end!: () => void;
    const ended = new Promise<void>((resolve) => (end = resolve));
    const hidden = this.toasts.during(
      { animated: false },
      () => message,
      () => ended,
    );
    const hide = () => {
      removeEventListener('click', block, { capture: true });
      end();
      return hidden;
    };
    return hide;
  };
}

/** Disables what an overlay covers for the keyboard and screen readers, too. Returns a function that enables it again. */
function disableBelow(overlay: HTMLElement): () => void {
  const others = Array.from(overlay.parentElement!.children) as HTMLElement[];
  const covered = others.filter((other) => other !== overlay && !other.inert && !other.matches('ion-toast'));
  for (const element of covered) element.inert = true;
  return () => {
    for (const element of covered) element.inert = false;
  };
}
