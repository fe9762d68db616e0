import { Injectable, Injector, effect, inject, untracked } from '@angular/core';
import { ToastController } from '@ionic/angular/toast-controller';
import type { ToastOptions } from '@ionic/angular';
import { failureText, isAbandoned } from '../api/failure';

/** A message stands at least this long for each of its characters. */
const READING = 60;

/** What is needed at the foot of a screen while something is said. */
const FOOT = '.footer, .tabs, .staying';

/** Short messages. Each kind has its colour, place and time; a tap removes them. */
@Injectable({ providedIn: 'root' })
export class ToastsService {
  private readonly injector = inject(Injector);
  private readonly toasts = inject(ToastController);
  private pressed?: Element;
  private wrong?: HTMLIonToastElement;
  private isFullSaid = false;

  constructor() {
    const remember = ({ target }: Event) => (this.pressed = target as Element);
    // Rules are tested without a page.
    globalThis.addEventListener?.('click', remember, { capture: true });
  }

  /** What went wrong, in the server's words where it gave any. */
  async failure(thrown: unknown): Promise<void> {
    if (!isAbandoned(thrown)) await this.error(failureText(thrown));
  }

  async error(message: string): Promise<void> {
    this.wrong = await this.create({ message, color: 'danger', duration: 2000 });
    await this.wrong.present();
  }

  /** What went wrong at the try before is no longer true: nobody reads "Nothing was sent" below this. */
  success(message = 'Success'): Promise<void> {
    void this.wrong?.dismiss();
    return this.show({ message, color: 'success', duration: 2000 });
  }

  /** Something in a form is missing. It may lie below this: whoever turns to the form has read enough. */
  async warning(message: string, duration = 2000): Promise<void> {
    const toast = await this.create({ message, color: 'warning', duration });
    await toast.present();
    const leave = ({ target }: Event) => {
      if (target !== toast) void toast.dismiss();
    };
    addEventListener('pointerdown', leave, { capture: true });
    await toast.onDidDismiss();
    removeEventListener('pointerdown', leave, { capture: true });
  }

  information(header: string): Promise<void> {
    return this.show({ header, color: 'warning', position: 'top', duration: 5000, translucent: true });
  }

  /** The phone can't keep what was entered. Each letter would say it again: it is said once a minute. */
  async notKept(): Promise<void> {
    if (this.isFullSaid) return;
    this.isFullSaid = true;
    setTimeout(() => (this.isFullSaid = false), 60_000);
    await this.information(
      "Your entries aren't saved on this phone yet. Keep Zuvo open, and free up storage if it's full.",
    );
  }

  async show(options: ToastOptions): Promise<void> {
    await (await this.create(options)).present();
  }

  /**
   * Stands until the work has ended, however it ends. The message may tell how far it is. That may take minutes: further
   * down it would hide what ends work.
   */
  async during(options: ToastOptions, message: () => string, work: () => Promise<void>): Promise<void> {
    const toast = await this.create({ ...options, position: 'top', message: untracked(message) });
    const news = effect(() => void (toast.message = message()), { injector: this.injector });
    void toast.present();
    try {
      await work();
    } finally {
      news.destroy();
      await toast.dismiss();
    }
  }

  private async create(options: ToastOptions): Promise<HTMLIonToastElement> {
    const { header = '', message = '', duration, position = this.freeEnd() } = options;
    const toast = await this.toasts.create({
      ...options,
      position,
      duration: duration && Math.max(duration, READING * `${header}${message}`.length),
    });
    toast.addEventListener('click', () => void toast.dismiss());
    const { top, bottom } = takenHeights();
    if (top) toast.style.setProperty('--ion-safe-area-top', `${top}px`);
    if (bottom) toast.style.setProperty('--ion-safe-area-bottom', `${bottom}px`);
    return toast;
  }

  /** At the bottom, unless the button lies there that was pressed: it is needed again. */
  private freeEnd(): 'top' | 'bottom' {
    const isInTheWay =
      !this.pressed?.closest(FOOT) && (this.pressed?.getBoundingClientRect().bottom ?? 0) > innerHeight / 2;
    return isInTheWay ? 'top' : 'bottom';
  }
}

/** What the header takes, and the main action and the tabs: toasts leave all of them within reach. */
function takenHeights() {
  const placesOf = (bars: string) =>
    Array.from(document.querySelectorAll(bars), (bar) => bar.getBoundingClientRect());
  // What stays in sight has a place of its own, which may lie higher; tabs may stand beside the screen.
  const foot = placesOf(FOOT).filter(({ top, bottom }) => top && bottom > innerHeight * 0.75);
  return {
    top: Math.max(0, ...placesOf('.bar').map(({ bottom }) => bottom)),
    bottom: innerHeight - Math.min(innerHeight, ...foot.map(({ top }) => top)),
  };
}
