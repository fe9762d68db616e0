import { Injectable, effect, inject, untracked } from '@angular/core';
import { ToastController } from '@ionic/angular';
import { NetworkService } from '../core/device/network.service';
import { ToastsService } from '../core/ui/toasts.service';
import { OfflinePermitService } from './offline-permit.service';

/** Brings offline work to the server, and fresh reference lists to the phone, whenever there is a connection. */
@Injectable({ providedIn: 'root' })
export class PendingUploadsService {
  private readonly network = inject(NetworkService);
  private readonly offline = inject(OfflinePermitService);
  private readonly toasts = inject(ToastsService);
  private readonly toastController = inject(ToastController);

  constructor() {
    // Runs at start and after every change of the connection.
    effect(() => {
      this.network.changed();
      untracked(() => {
        void this.uploadPermits();
        this.offline.loadSettings().catch(() => undefined); // the lists loaded before still serve
      });
    });
  }

  private async uploadPermits(): Promise<void> {
    if (!(await this.network.isConnected())) return;
    let progress: HTMLIonToastElement | undefined;
    try {
      if ((await this.offline.getPermitsFromLocalStorage()).length) {
        progress = await this.toastController.create({
          header: 'Uploading Permits',
          message: 'Your offline permits are being uploaded...',
          keyboardClose: false,
        });
        void progress.present();
      }
      await this.offline.uploadPendingPermits();
    } catch {
      await this.toasts.show({
        header: 'Unable to Uploading Permits',
        message: 'Unable to upload your offline permits!',
        color: 'danger',
        duration: 3000,
        keyboardClose: false,
      });
    } finally {
      await progress?.dismiss();
    }
  }
}
