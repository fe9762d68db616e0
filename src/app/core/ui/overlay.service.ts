import { Injectable, inject } from '@angular/core';
import { LoadingController } from '@ionic/angular/loading-controller';

/** The overlay that stands while the server works. */
@Injectable({ providedIn: 'root' })
export class OverlayService {
  private readonly overlays = inject(LoadingController);

  /** Shows the overlay until the work has ended, however it ends. */
  async during<T>(work: () => Promise<T>, text = 'Please wait...'): Promise<T> {
    // Animated, it would keep the quickest answer waiting for half a second.
    const overlay = await this.overlays.create({ message: text, animated: false });
    void overlay.present();
    try {
      return await work();
    } finally {
      await overlay.dismiss();
    }
  }
}
