import { Injectable, inject } from '@angular/core';
import { LoadingController } from '@ionic/angular/loading-controller';
import { BackService } from './back.service';

/** The overlay that stands while the server works. */
@Injectable({ providedIn: 'root' })
export class OverlayService {
  private readonly back = inject(BackService);
  private readonly overlays = inject(LoadingController);

  /** Shows the overlay until the work has ended, however it ends. */
  during<T>(work: () => Promise<T>, text = 'Please wait...'): Promise<T> {
    return this.back.heldDuring(async () => {
      // Animated, it would keep the quickest answer waiting for half a second.
      const overlay = await this.overlays.create({ message: text, animated: false });
      void overlay.present();
      try {
        return await work();
      } finally {
        await overlay.dismiss();
      }
    });
  }
}
