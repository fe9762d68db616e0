import { Injectable, computed, inject, signal } from '@angular/core';
import { Failure, NotRecognised, SessionEnded, errorFirst } from '../api/failure';
import { request } from '../api/request';
import { SecureStoreService } from '../device/store.service';
import { SETTINGS } from '../settings';
import type { LoginData, SignInRecord } from './sign-in-record';

const KEY = 'hruser';

/** Signs people in and keeps the record of who is signed in. It outlives the run and the sign-out. */
@Injectable({ providedIn: 'root' })
export class AuthService {
  private readonly settings = inject(SETTINGS);
  private readonly store = inject(SecureStoreService);
  private readonly signedIn = signal<SignInRecord | undefined>(undefined);
  private readonly current = signal<SignInRecord | undefined>(undefined);

  /** The record of this run's latest sign-in: set only once that sign-in is accepted. */
  readonly listenUser = this.signedIn.asReadonly();
  /** Who is signed in, also after a restart once `getCurrentUser` has read it. */
  readonly currentUserHR = this.current.asReadonly();

  /** The server has ended the session, in these words; nothing once the user was asked to sign in again. */
  readonly sessionEnded = signal<string | undefined>(undefined);
  private readonly endedToken = signal<string | undefined>(undefined);
  /** The server has ended the session of the user on screen: no request succeeds before the next sign-in. */
  readonly needsSignIn = computed(
    () => !!this.endedToken() && this.endedToken() === this.current()?.jwt_token,
  );

  /** Ends what waits in `duringSession`. */
  private session = new AbortController();

  /** The role of who is signed in, as its code; empty without one. */
  readonly loginRole = computed(() => this.current()?.login_role ?? '');

  /** Checks the password. The user's screens open after `enter`. */
  async login(data: LoginData): Promise<SignInRecord> {
    const { login_role, permit_type } = data;
    const record = { ...(await this.authenticate(data)), login_role, permit_type };
    this.endPending();
    await this.setHRCurrentUser(record);
    this.sessionEnded.set(undefined);
    return record;
  }

  endSession(words: string): void {
    this.endedToken.set(this.current()?.jwt_token);
    this.sessionEnded.set(words);
  }

  /** Accepts the sign-in, after the face check if the module has one. */
  async enter(): Promise<void> {
    await this.amend({ has_entered: true });
    this.signedIn.set(this.current());
  }

  /** Signs the user out. His record stays until the next sign-in replaces it. */
  async leave(): Promise<void> {
    this.endPending();
    await this.amend({ face_image_url: undefined, has_entered: false });
  }

  /**
   * Settles like `work`, or rejects with `SessionEnded` if the session ends first: an action must not continue with the next
   * user's token.
   */
  duringSession<T>(work: Promise<T>): Promise<T> {
    const { signal } = this.session;
    return new Promise((resolve, reject) => {
      const end = () => reject(new SessionEnded());
      signal.addEventListener('abort', end);
      work.then(resolve, reject).finally(() => signal.removeEventListener('abort', end));
    });
  }

  /** Ends everything that waits in `duringSession`. The server may still receive what was sent. */
  endPending(): void {
    this.session.abort();
    this.session = new AbortController();
  }

  /** Changes what the client itself adds to the session's record. */
  async amend(changed: Partial<SignInRecord>): Promise<void> {
    await this.getCurrentUser();
    // Another change may have been made meanwhile.
    const record = this.current();
    if (record) await this.setHRCurrentUser({ ...record, ...changed });
  }

  /** If the phone is full, the record is only in memory. The stored one of the user before is deleted. */
  private async setHRCurrentUser(record: SignInRecord): Promise<void> {
    this.current.set(record);
    await this.store.set(KEY, record).catch(() => this.store.remove(KEY).catch(() => undefined));
  }

  /** Nobody else writes the record, so the store is read only once a run. */
  async getCurrentUser(): Promise<SignInRecord | undefined> {
    if (!this.current()) {
      // If the session can't be read, the user counts as signed out: the offline modules need no session.
      const stored = await this.store.get<SignInRecord>(KEY).catch(() => undefined);
      this.current.update((signedInMeanwhile) => signedInMeanwhile ?? stored);
    }
    return this.current();
  }

  private async authenticate(data: LoginData): Promise<SignInRecord> {
    try {
      const address = `${this.settings.zuvoBaseApiUrl}/authenticate`;
      const record = await request<SignInRecord | undefined>(address, { method: 'POST', body: data });
      if (record?.jwt_token) return record;
    } catch (failure) {
      // Without the server's answer nothing is known about the password.
      if (!(failure instanceof Failure && failure.answer)) throw failure;
      if (failure.serversWords || failure.answer.data?.errorcode) errorFirst(failure);
    }
    throw new NotRecognised('Authentication Failed. Please try again...');
  }
}
