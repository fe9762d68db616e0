import { Injectable, effect, inject, untracked } from '@angular/core';
import { counted } from '../core/counted';
import { NetworkService } from '../core/device/network.service';
import { AuthService } from '../core/session/auth.service';
import { ToastsService } from '../core/ui/toasts.service';
import { OfflinePermitService } from './offline-permit.service';
import { PermitUploadService } from './permit-upload.service';
import { UploadNewsService } from './upload-news.service';

/** Brings offline work to the server, and fresh reference lists to the phone, whenever there is a connection. */
@Injectable({ providedIn: 'root' })
export class PendingUploadsService {
  private readonly network = inject(NetworkService);
  private readonly news = inject(UploadNewsService);
  private readonly offline = inject(OfflinePermitService);
  private readonly toasts = inject(ToastsService);
  private readonly uploads = inject(PermitUploadService);
  /** One after the other: what an attempt leaves behind waits for the next. A line that comes and goes adds no third. */
  private attempts = Promise.resolve();
  private isNextWaiting = false;

  constructor() {
    const { listenUser } = inject(AuthService);
    // At start, after every change of the connection, and once somebody signs in: the server takes permits from nobody else.
    effect(() => {
      this.network.changed();
      listenUser();
      if (this.isNextWaiting) return;
      this.isNextWaiting = true;
      // One that fails before it begins, as when the phone can't tell its connection, ends no later one.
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
    void this.news.tell();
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
    const left = [counted(permits, 'permit'), counted(photos, 'photo')];
    return `Your offline permits are being uploaded... ${left.join(' and ')} to go`;
  }
}
