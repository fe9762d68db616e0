import { Injectable, inject } from '@angular/core';
import { ToastController, type ToastOptions } from '@ionic/angular';
import { type FailureWords, failureText } from '../api/failure';

/** Short messages. Each kind has its colour, place and time. */
@Injectable({ providedIn: 'root' })
export class ToastsService {
  private readonly toasts = inject(ToastController);

  /** What went wrong, in the server's words where it gave any. */
  failure(thrown: unknown, words?: FailureWords): Promise<void> {
    return this.error(failureText(thrown, words));
  }

  error(message: string): Promise<void> {
    return this.show({ message, color: 'danger', duration: 2000 });
  }

  success(message = 'Success'): Promise<void> {
    return this.show({ message, color: 'success', duration: 2000 });
  }

  /** Something in a form is missing. */
  warning(message: string, duration = 2000): Promise<void> {
    return this.show({ message, color: 'warning', position: 'middle', duration });
  }

  information(header: string): Promise<void> {
    return this.show({ header, color: 'warning', position: 'top', duration: 5000, translucent: true });
  }

  async show(options: ToastOptions): Promise<void> {
    const positionAnchor = options.position ? undefined : highestBar();
    await (await this.toasts.create({ positionAnchor, ...options })).present();
  }
}

/** At the bottom a toast stands above the main action and the tabs: they stay within reach. */
function highestBar(): HTMLElement | undefined {
  const bars = [...document.querySelectorAll<HTMLElement>('.footer, app-tab-shell > nav')];
  return bars.sort((a, b) => a.getBoundingClientRect().top - b.getBoundingClientRect().top)[0];
}
