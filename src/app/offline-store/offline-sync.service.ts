import { Injectable, effect, inject, untracked } from '@angular/core';
import { pluralize } from '../core/pluralize';
import { NetworkService } from '../core/device/network.service';
import { AuthService } from '../core/session/auth.service';
import { ToastsService } from '../core/ui/toasts.service';
import { OfflinePermitService } from './offline-permit.service';
import { PermitUploadService } from './permit-upload.service';
import { UploadNoticesService } from './upload-notices.service';

/** Starts the upload of offline permits, and refreshes the reference lists, whenever there is a connection. */
@Injectable({ providedIn: 'root' })
export class OfflineSyncService {
  private readonly network = inject(NetworkService);
  private readonly notices = inject(UploadNoticesService);
  private readonly offline = inject(OfflinePermitService);
  private readonly toasts = inject(ToastsService);
  private readonly uploads = inject(PermitUploadService);
  /** Attempts run one after the other. However often the connection changes, at most one more is waiting. */
  private attempts = Promise.resolve();
  private isNextWaiting = false;

  constructor() {
    const { listenUser } = inject(AuthService);
    // Runs at start, after every change of the connection, and after a sign-in: the server needs a signed-in user.
    effect(() => {
      this.network.changed();
      listenUser();
      if (this.isNextWaiting) return;
      this.isNextWaiting = true;
      // An attempt may fail early, for example if the connection can't be checked. The next one still has to run.
      this.attempts = this.attempts.then(() => this.uploadPermits()).catch(() => undefined);
    });
    effect(() => {
      this.network.changed();
      void untracked(() => this.offline.loadSettings());
    });
  }

  private async uploadPermits(): Promise<void> {
    this.isNextWaiting = false;
    if (!(await this.offline.ready)) return;
    void this.notices.show();
    if (!(await this.network.isConnected())) return;
    const upload = () => this.uploads.uploadPendingPermits();
    const keyboardClose = false;
    try {
      if ((await this.offline.getPermitsFromLocalStorage()).length) {
        const header = 'Uploading Permits';
        await this.toasts.during({ header, keyboardClose }, () => this.message(), upload);
      } else {
        await upload();
      }
    } catch {
      const header = 'Unable to Uploading Permits';
      const message = 'Unable to upload your offline permits!';
      await this.toasts.show({ header, message, color: 'danger', duration: 3000, keyboardClose });
    }
  }

  private message(): string {
    const { permits, photos } = this.uploads.progress();
    const left = [pluralize(permits, 'permit'), pluralize(photos, 'photo')];
    return `Your offline permits are being uploaded... ${left.join(' and ')} to go`;
  }
}
