import { Injectable, signal } from '@angular/core';
import { App } from '@capacitor/app';
import { Capacitor, SystemBarType, SystemBars, SystemBarsStyle } from '@capacitor/core';
import { Keyboard } from '@capacitor/keyboard';
import { SplashScreen } from '@capacitor/splash-screen';

/** What surrounds the client on a phone: back button, status bar, splash screen, keyboard. */
@Injectable({ providedIn: 'root' })
export class PhoneService {
  private readonly keyboard = signal(false);
  readonly keyboardVisible = this.keyboard.asReadonly();

  /** Takes the phone over once the client stands. */
  async start(): Promise<void> {
    if (!Capacitor.isNativePlatform()) return;
    await SplashScreen.hide();
    // The header is dark and lies under the status bar.
    await SystemBars.setStyle({ style: SystemBarsStyle.Dark, bar: SystemBarType.StatusBar });
    // Steps replace one another and half-filled forms must survive a stray press: back leads nowhere.
    await App.addListener('backButton', () => undefined);
    // An iPhone's number pad has no key that closes it; "Done" stands in the bar above.
    if (Capacitor.getPlatform() === 'ios') await Keyboard.setAccessoryBarVisible({ isVisible: true });
    await Keyboard.addListener('keyboardWillShow', () => this.keyboard.set(true));
    await Keyboard.addListener('keyboardWillHide', () => this.keyboard.set(false));
  }
}
