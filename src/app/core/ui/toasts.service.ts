import { Injectable, inject } from '@angular/core';
import { ToastController } from '@ionic/angular/toast-controller';
import type { ToastOptions } from '@ionic/angular';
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
    await (await this.create(options)).present();
  }

  /** Stands until the work has ended, however it ends. */
  async during(options: ToastOptions, work: () => Promise<void>): Promise<void> {
    const toast = await this.create(options);
    void toast.present();
    try {
      await work();
    } finally {
      await toast.dismiss();
    }
  }

  private create(options: ToastOptions): Promise<HTMLIonToastElement> {
    return this.toasts.create({ positionAnchor: neighbour(options.position), ...options });
  }
}

/** Toasts stand below the header, or above the main action and the tabs: all of them stay within reach. */
function neighbour(position: ToastOptions['position'] = 'bottom'): HTMLElement | undefined {
  const bars = [
    ...document.querySelectorAll<HTMLElement>(
      { top: '.bar', middle: 'none', bottom: '.footer, .tabs' }[position],
    ),
  ];
  return bars.sort((a, b) => a.getBoundingClientRect().top - b.getBoundingClientRect().top)[0];
}
