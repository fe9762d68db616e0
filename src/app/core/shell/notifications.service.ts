import { Injectable, inject } from '@angular/core';
import { ApiHttpService } from '../api/api-http.service';
import { deviceFacts } from '../device/device-facts';
import { PushService } from '../device/push.service';
import { StoreService } from '../device/store.service';
import { AuthService } from '../session/auth.service';

const KEY = 'FCM_TOKEN';
/** The phone to which the token belongs: a new phone may have been set up with the data of the old one. */
const PHONE = 'FCM_TOKEN_PHONE';

interface DeviceTokenRegistration {
  user_id: string;
  device_token: string;
  device_info: { manufacturer: string; model: string };
  unique_device_id: string;
}

/** Tells the server which phone belongs to the signed-in user. */
@Injectable({ providedIn: 'root' })
export class NotificationsService {
  private readonly api = inject(ApiHttpService);
  private readonly auth = inject(AuthService);
  private readonly push = inject(PushService);
  private readonly store = inject(StoreService);
  private isNewInstallation?: Promise<boolean>;

  /** Whether the phone wasn't registered yet when the client started. */
  cehckIfNewInstallation(): Promise<boolean> {
    return (this.isNewInstallation ??= this.isUnregistered());
  }

  private async isUnregistered(): Promise<boolean> {
    const [token, phone, { uniqueId }] = await Promise.all([
      this.store.get(KEY),
      this.store.get(PHONE),
      deviceFacts(),
    ]);
    return !token || phone !== uniqueId;
  }

  /** Registers the phone after a sign-in, if this is a new installation. */
  async handleNewInstallation(): Promise<void> {
    if (await this.cehckIfNewInstallation()) await this.registerNotificationToken({ isUpdate: true });
  }

  async registerNotificationToken({ isUpdate = false } = {}): Promise<DeviceTokenRegistration> {
    const [device_token, facts, record] = await this.auth.duringSession(
      Promise.all([this.push.token(), deviceFacts(), this.auth.getCurrentUser()]),
    );
    if (!record) throw new Error('No user is signed in');
    const registration = {
      user_id: record.user._id,
      device_token,
      device_info: { manufacturer: facts.manufacturer, model: facts.model },
      unique_device_id: facts.uniqueId,
    };
    const call = isUpdate ? 'users/device-token/update' : 'users/device-token';
    await this.api.post(registration, call, { acceptsText: true });
    // A full phone can't store this, and registers again after the next start.
    await this.store.set(PHONE, facts.uniqueId).catch(() => undefined);
    await this.store.set(KEY, device_token).catch(() => undefined);
    return registration;
  }
}
