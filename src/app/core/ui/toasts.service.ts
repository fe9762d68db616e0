import { Injectable, Injector, afterEveryRender, effect, inject, untracked } from '@angular/core';
import { ToastController } from '@ionic/angular/toast-controller';
import type { ToastOptions } from '@ionic/angular';
import { failureText, isAbandoned } from '../api/failure';

/** How long a message is shown at least, in milliseconds for each of its characters. */
const READING_TIME = 60;

/** What must stay readable at the top of a screen: its record, how old its data is, what is dangerous, and who is inside. */
const TOP_LINES = '.bar, app-updated, app-warnings[role="alert"]:not(:empty), .content > app-inside';
/** Controls at the bottom of a screen that must not be covered. */
const BOTTOM_CONTROLS = '.footer, .tabs, .staying';

/** Shows short messages. Each kind has its colour, position and duration. A tap closes them. */
@Injectable({ providedIn: 'root' })
export class ToastsService {
  private readonly injector = inject(Injector);
  private readonly toasts = inject(ToastController);
  private lastTapped?: Element;
  private lastError?: HTMLIonToastElement;
  private hasWarned = false;
  /** Resolves once the last message in turn is open. */
  private turn = Promise.resolve();

  constructor() {
    const remember = ({ target }: Event) => (this.lastTapped = target as Element);
    // Unit tests run without a page.
    globalThis.addEventListener?.('click', remember, { capture: true });
  }

  /** Shows why something has failed, in the server's words if there are any. */
  async failure(thrown: unknown): Promise<void> {
    if (!isAbandoned(thrown)) await this.error(failureText(thrown));
  }

  async error(message: string): Promise<void> {
    this.lastError = await this.create({ message, color: 'danger', duration: 2000 });
    await this.lastError.present();
  }

  /** Also closes the latest error, such as "Nothing was sent", because it is no longer true. */
  success(message = 'Success'): Promise<void> {
    void this.lastError?.dismiss();
    return this.show({ message, color: 'success', duration: 2000 });
  }

  /** Something in a form is missing. The message may cover it, so it closes when the user taps anything else. */
  async warning(message: string, duration = 2000): Promise<void> {
    const toast = await this.create({ message, color: 'warning', duration });
    await toast.present();
    const close = ({ target }: Event) => {
      if (target !== toast) void toast.dismiss();
    };
    addEventListener('pointerdown', close, { capture: true });
    await toast.onDidDismiss();
    removeEventListener('pointerdown', close, { capture: true });
  }

  information(header: string): Promise<void> {
    return this.show({ header, color: 'warning', position: 'top', duration: 5000, translucent: true });
  }

  /** Tells the user that drafts can't be stored: once a minute, because every keystroke would show it again. */
  async notStored(): Promise<void> {
    if (this.hasWarned) return;
    this.hasWarned = true;
    setTimeout(() => (this.hasWarned = false), 60_000);
    await this.information(
      "Your entries aren't saved on this phone yet. Keep Zuvo open, and free up storage if it's full.",
    );
  }

  /** Shows a message that can wait, once no other one is open that closes by itself: it might cover that. */
  showInTurn(options: ToastOptions): void {
    const showNext = async () => {
      const findOpen = () =>
        Array.from(document.querySelectorAll('ion-toast')).find(({ duration }) => duration);
      for (let open = findOpen(); open; open = findOpen()) await open.onDidDismiss();
      await this.show(options);
    };
    this.turn = this.turn.then(showNext).catch(() => undefined);
  }

  async show(options: ToastOptions): Promise<void> {
    await (await this.create(options)).present();
  }

  /**
   * Shows a message until `work` has ended or failed. `message` may read signals, to show the progress. It is at the top,
   * because it may stay for minutes and would cover the controls that end work.
   */
  async during(options: ToastOptions, message: () => string, work: () => Promise<void>): Promise<void> {
    const toast = await this.create({ ...options, position: 'top', message: untracked(message) });
    const messageEffect = effect(() => void (toast.message = message()), { injector: this.injector });
    void toast.present();
    try {
      await work();
    } finally {
      messageEffect.destroy();
      await toast.dismiss();
    }
  }

  private async create(options: ToastOptions): Promise<HTMLIonToastElement> {
    const { header = '', message = '', duration, position = this.freeEnd() } = options;
    const toast = await this.toasts.create({
      ...options,
      position,
      duration: duration && Math.max(duration, READING_TIME * `${header}${message}`.length),
    });
    toast.addEventListener('click', () => void toast.dismiss());
    keepClear(toast);
    // Another screen may open below it, or a danger appear.
    const following = afterEveryRender(() => keepClear(toast), { injector: this.injector });
    void toast.onDidDismiss().then(() => following.destroy());
    return toast;
  }

  /** At the bottom, unless the button that was tapped last is there: the user may need it again. */
  private freeEnd(): 'top' | 'bottom' {
    const isInTheWay =
      !this.lastTapped?.closest(BOTTOM_CONTROLS) &&
      (this.lastTapped?.getBoundingClientRect().bottom ?? 0) > innerHeight / 2;
    return isInTheWay ? 'top' : 'bottom';
  }
}

/** Moves a toast away from the lines at the top and the controls at the bottom. */
function keepClear(toast: HTMLElement): void {
  const { top, bottom } = barHeights();
  toast.style.setProperty('--ion-safe-area-top', top ? `${top}px` : null);
  toast.style.setProperty('--ion-safe-area-bottom', bottom ? `${bottom}px` : null);
}

/** The heights of the lines at the top and of the controls at the bottom. */
function barHeights() {
  const boxesOf = (bars: string) =>
    Array.from(document.querySelectorAll(bars), (bar) => bar.getBoundingClientRect());
  // Sticky controls may be further up at the moment, and tabs may be beside the screen: neither counts.
  const bottomBoxes = boxesOf(BOTTOM_CONTROLS).filter(
    ({ top, bottom }) => top && bottom > innerHeight * 0.75,
  );
  // With many warnings, the toast covers the last ones: it must stay on the screen.
  const half = innerHeight / 2;
  const topBoxes = boxesOf(TOP_LINES).filter(({ top }) => top < half);
  return {
    top: Math.min(half, Math.max(0, ...topBoxes.map(({ bottom }) => bottom))),
    bottom: innerHeight - Math.min(innerHeight, ...bottomBoxes.map(({ top }) => top)),
  };
}
