import { Injectable, inject, signal } from '@angular/core';
import { ApiHttpService } from '../api/api-http.service';

interface VersionInfo {
  version: string;
  url?: string;
}

/** Which version of the client the server wants, and where to get it. */
@Injectable({ providedIn: 'root' })
export class VersionService {
  private readonly api = inject(ApiHttpService);
  private readonly downloadlink = signal('');
  readonly url = this.downloadlink.asReadonly();

  async getVersion(): Promise<string> {
    const { version, url } = await this.api.get<VersionInfo>('version', { outlivesSession: true });
    this.downloadlink.set(url ?? '');
    return version;
  }
}

/** Whether the server's version is newer. Compares the numbers one by one, as many as the server's version has. */
export function isNewerVersion(installed: string, server: string): boolean {
  const installedParts = installed.split('.').map(wholeNumber);
  for (const [position, part] of server.split('.').map(wholeNumber).entries()) {
    const difference = part - (installedParts[position] ?? 0);
    if (difference) return difference > 0;
  }
  return false;
}

/** A part that isn't a number as a whole, such as "0-beta", counts as 0. */
function wholeNumber(part: string): number {
  return Number(part) | 0;
}
