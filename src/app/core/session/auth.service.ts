import { Injectable, computed, inject, signal } from '@angular/core';
import { Failure, NotRecognised, SessionEnded, errorFirst } from '../api/failure';
import { request } from '../api/request';
import { SecureStoreService } from '../device/store.service';
import { SETTINGS } from '../settings';
import type { LoginData, SignInRecord } from './sign-in-record';

const KEY = 'hruser';

/** Signs users in and out, and stores their session. It is kept after a restart, and in part after signing out. */
@Injectable({ providedIn: 'root' })
export class AuthService {
  private readonly settings = inject(SETTINGS);
  private readonly store = inject(SecureStoreService);
  private readonly signedIn = signal<SignInRecord | undefined>(undefined);
  private readonly current = signal<SignInRecord | undefined>(undefined);

  /** The session of this run's latest sign-in, once that is accepted. */
  readonly listenUser = this.signedIn.asReadonly();
  /** The current session, also after a restart, once `getCurrentUser` has loaded it. */
  readonly currentUserHR = this.current.asReadonly();

  /** The server's message after it has ended the session; undefined once the user has been asked to sign in again. */
  readonly sessionEnded = signal<string | undefined>(undefined);
  private readonly endedToken = signal<string | undefined>(undefined);
  /** The server has ended the session of the user on screen: no request succeeds before the next sign-in. */
  readonly needsSignIn = computed(
    () => !!this.endedToken() && this.endedToken() === this.current()?.jwt_token,
  );

  /** Aborted when the session ends: rejects what is pending in `duringSession`. */
  private session = new AbortController();

  /** The code of the signed-in user's role, or an empty text. */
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

  endSession(message: string): void {
    this.endedToken.set(this.current()?.jwt_token);
    this.sessionEnded.set(message);
  }

  /** Accepts the sign-in, after the face check if the module has one. */
  async enter(): Promise<void> {
    await this.amend({ has_entered: true });
    this.signedIn.set(this.current());
  }

  /** Signs the user out. The rest of the session's record stays until the next sign-in replaces it. */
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

  /** Rejects everything that is pending in `duringSession`. The server may still receive what was sent. */
  endPending(): void {
    this.session.abort();
    this.session = new AbortController();
  }

  /** Changes what the client itself adds to the session's record. */
  async amend(changed: Partial<SignInRecord>): Promise<void> {
    await this.getCurrentUser();
    // Read only now, because another change may have been made meanwhile.
    const record = this.current();
    if (record) await this.setHRCurrentUser({ ...record, ...changed });
  }

  /** If the phone is full, the session is only in memory, and the stored one is deleted: it may be another user's. */
  private async setHRCurrentUser(record: SignInRecord): Promise<void> {
    this.current.set(record);
    await this.store.set(KEY, record).catch(() => this.store.remove(KEY).catch(() => undefined));
  }

  /** Loads the session from the store if it isn't in memory yet. Nothing else writes it there. */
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
      // Without a response, it is unknown whether the password is right.
      if (!(failure instanceof Failure && failure.response)) throw failure;
      if (failure.serverMessage || failure.response.data?.errorcode) errorFirst(failure);
    }
    throw new NotRecognised('Authentication Failed. Please try again...');
  }
}
