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
    // At the bottom it stands above the main action, which stays within reach.
    const positionAnchor = options.position ? undefined : lowestFooter();
    await (await this.toasts.create({ positionAnchor, ...options })).present();
  }
}

function lowestFooter(): HTMLElement | undefined {
  return [...document.querySelectorAll<HTMLElement>('.footer')].at(-1);
}
