import { Injectable, inject } from '@angular/core';
import { ApiHttpService } from '../api/api-http.service';
import { deviceFacts } from '../device/device-facts';
import { AuthService } from '../session/auth.service';

const KEY = 'previousToken';

/** Tells whether to ask the user for feedback, and sends it. */
@Injectable({ providedIn: 'root' })
export class VocService {
  private readonly api = inject(ApiHttpService);
  private readonly auth = inject(AuthService);
  /** The sign-in for which the question was closed. It is also in memory, because a full phone can't store it. */
  private closedFor = localStorage.getItem(KEY);

  async isDue(): Promise<boolean> {
    const { is_active } = await this.api.get<{ is_active: boolean }>('/voc-config/tenant-voc-status');
    return is_active && this.closedFor !== (await this.signInHash());
  }

  async submitRating(rating: number, comment: string): Promise<void> {
    const { uniqueId, operatingSystem } = await deviceFacts();
    const authorized = { device_id: uniqueId, platform: 'Mobile', os: operatingSystem };
    await this.api.post({ rating, comment, authorized }, '/voc', { acceptsText: true });
  }

  /** Doesn't ask again until the next sign-in. */
  async close(): Promise<void> {
    this.closedFor = await this.signInHash();
    try {
      localStorage.setItem(KEY, this.closedFor);
    } catch {
      return;
    }
  }

  /** Returns a hash that identifies the sign-in, because its token must not be stored. */
  private async signInHash(): Promise<string> {
    const token = new TextEncoder().encode((await this.auth.getCurrentUser())?.jwt_token);
    const digest = await crypto.subtle.digest('SHA-256', token);
    return btoa(String.fromCharCode(...new Uint8Array(digest)));
  }
}
