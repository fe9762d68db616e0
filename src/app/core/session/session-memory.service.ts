import { Injectable, inject, untracked } from '@angular/core';
import { AuthService } from './auth.service';

/**
 * What was loaded last, by name, since the app was started, or since the last sign-in if that is later. It is never stored on the
 * phone.
 */
@Injectable({ providedIn: 'root' })
export class SessionMemoryService {
  private readonly auth = inject(AuthService);
  private readonly values = new Map<string, unknown>();
  private session?: string;

  get<T>(name: string): T | undefined {
    return this.current().get(name) as T | undefined;
  }

  set(name: string, value: unknown): void {
    this.current().set(name, value);
  }

  delete(name: string): void {
    this.current().delete(name);
  }

  /** Changes rows in all lists that are remembered: the phone has learned more about them since. */
  updateRows<Row>(update: (row: Row) => Row): void {
    for (const [name, loaded] of this.current() as Map<string, { value?: unknown }>) {
      if (Array.isArray(loaded.value)) this.set(name, { ...loaded, value: loaded.value.map(update) });
    }
  }

  private current(): Map<string, unknown> {
    const session = untracked(this.auth.currentUserHR)?.jwt_token;
    if (session !== this.session) this.values.clear();
    this.session = session;
    return this.values;
  }
}
