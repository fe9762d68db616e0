import { Injectable, inject } from '@angular/core';
import { ApiHttpService } from '../api/api-http.service';
import { deviceFacts } from '../device/device-facts';
import { AuthService } from '../session/auth.service';

const KEY = 'previousToken';

/** Whether the tenant's users are asked for feedback, and what they say. */
@Injectable({ providedIn: 'root' })
export class VocService {
  private readonly api = inject(ApiHttpService);
  private readonly auth = inject(AuthService);
  /** The sign-in after which nobody is asked any more, also on a phone that is too full to keep it. */
  private closedFor = localStorage.getItem(KEY);

  async isDue(): Promise<boolean> {
    const { is_active } = await this.api.get<{ is_active: boolean }>('/voc-config/tenant-voc-status');
    return is_active && this.closedFor !== (await this.signInMark());
  }

  async submitRating(rating: number, comment: string): Promise<void> {
    const { uniqueId, operatingSystem } = await deviceFacts();
    const authorized = { device_id: uniqueId, platform: 'Mobile', os: operatingSystem };
    await this.api.post({ rating, comment, authorized }, '/voc');
  }

  /** Not again until the next sign-in. */
  async close(): Promise<void> {
    this.closedFor = await this.signInMark();
    try {
      localStorage.setItem(KEY, this.closedFor);
    } catch {
      return;
    }
  }

  /** Tells one sign-in from another without keeping its token. */
  private async signInMark(): Promise<string> {
    const token = new TextEncoder().encode((await this.auth.getCurrentUser())?.jwt_token);
    const digest = await crypto.subtle.digest('SHA-256', token);
    return btoa(String.fromCharCode(...new Uint8Array(digest)));
  }
}
