import { Injectable, signal } from '@angular/core';
import { App } from '@capacitor/app';
import { Capacitor, SystemBarType, SystemBars, SystemBarsStyle } from '@capacitor/core';
import { Keyboard } from '@capacitor/keyboard';
import { SplashScreen } from '@capacitor/splash-screen';

/** Controls the phone's back button, status bar, splash screen and keyboard. */
@Injectable({ providedIn: 'root' })
export class PhoneService {
  private readonly keyboard = signal(false);
  readonly keyboardVisible = this.keyboard.asReadonly();

  /** Called once the first screen is ready. */
  async start(): Promise<void> {
    if (!Capacitor.isNativePlatform()) return;
    await SplashScreen.hide();
    // The header is dark and lies under the status bar.
    await SystemBars.setStyle({ style: SystemBarsStyle.Dark, bar: SystemBarType.StatusBar });
    // The back button does nothing: steps replace one another, and an accidental press must not discard a half-filled form.
    await App.addListener('backButton', () => undefined);
    // An iPhone's number pad has no key that closes it: this shows "Done" in a bar above.
    if (Capacitor.getPlatform() === 'ios') {
      await Keyboard.setAccessoryBarVisible({ isVisible: true });
      // The keyboard plugin disables the web view's own scrolling to the focused field.
      addEventListener('resize', () => this.showFocused('center'));
      addEventListener('focusin', () => this.showFocused('nearest'));
    }
    await Keyboard.addListener('keyboardWillShow', () => this.keyboard.set(true));
    await Keyboard.addListener('keyboardWillHide', () => this.keyboard.set(false));
  }

  /** Scrolls to the focused field, with its label, while the keyboard is open. */
  private showFocused(block: ScrollLogicalPosition): void {
    if (!this.keyboard()) return;
    const field = document.activeElement;
    (field?.closest('label') ?? field)?.scrollIntoView({ block });
    // A label may be higher than the room above the keyboard.
    field?.scrollIntoView({ block: 'nearest' });
  }
}
