import { Injectable, inject } from '@angular/core';
import { localPhotosIn } from '../local-photos';
import { AuthService } from '../session/auth.service';
import { SETTINGS } from '../settings';
import { Failure, UserError } from './failure';
import { type RequestOptions, request } from './request';

export interface CallOptions extends Pick<
  RequestOptions,
  'headers' | 'timeLimit' | 'signal' | 'acceptsText'
> {
  /** `endpoint` is a complete URL. */
  overrideBaseUrl?: boolean;
  /** The request isn't about the signed-in user: it continues after signing out. */
  outlivesSession?: boolean;
}

/**
 * Calls the permit server as the signed-in user. Each call returns the response's data or throws a `Failure`: a `SessionEnded`
 * if the user has signed out before the response came. Requests that contain a photo's local address are rejected.
 */
@Injectable({ providedIn: 'root' })
export class ApiHttpService {
  private readonly auth = inject(AuthService);
  private readonly settings = inject(SETTINGS);
  readonly baseUrl = this.settings.zuvoBaseApiUrl;
  /** Tracked texts that no request has contained yet. */
  private readonly notSentYet = new Set<string>();

  /** From now on, `mayHaveSent` can tell whether a request has contained this text. */
  trackSent(text: string): void {
    this.notSentYet.add(text);
  }

  /** Whether the server may have received this text. True for other texts: an earlier run may have sent them. */
  mayHaveSent(text: string): boolean {
    return !this.notSentYet.has(text);
  }

  get<T>(endpoint: string, options?: CallOptions): Promise<T> {
    return this.send<T>('GET', endpoint, undefined, options);
  }

  delete<T>(endpoint: string, body?: object): Promise<T> {
    return this.send<T>('DELETE', endpoint, body);
  }

  post<T>(body: object, endpoint: string, options?: CallOptions): Promise<T> {
    return this.send<T>('POST', endpoint, body, options);
  }

  put<T>(body: object, endpoint: string): Promise<T> {
    return this.send<T>('PUT', endpoint, body);
  }

  /** The order-number search of test builds. No other request carries the test token. */
  getTestDalvo<T>(endpoint: string): Promise<T> {
    const { dalvoTestUrl, dalvoTestToken } = this.settings;
    return request<T>(`${dalvoTestUrl}/${endpoint}`, { headers: bearer(dalvoTestToken) });
  }

  private send<T>(
    method: RequestOptions['method'],
    endpoint: string,
    body?: object,
    { outlivesSession, ...options }: CallOptions = {},
  ): Promise<T> {
    const response = this.sendWithToken<T>(method, endpoint, body, options);
    return outlivesSession ? response : this.auth.duringSession(response);
  }

  private async sendWithToken<T>(
    method: RequestOptions['method'],
    endpoint: string,
    body: object | undefined,
    { overrideBaseUrl, headers, ...options }: CallOptions,
  ): Promise<T> {
    const token = (await this.auth.getCurrentUser())?.jwt_token;
    if (localPhotosIn(body).length) {
      throw new UserError('Nothing was sent: a photo is not uploaded yet. Please try again.');
    }
    const content = JSON.stringify(body) ?? '';
    for (const text of this.notSentYet) if (content.includes(text)) this.notSentYet.delete(text);
    try {
      return await request<T>(overrideBaseUrl ? endpoint : `${this.baseUrl}/${endpoint}`, {
        method,
        headers: { ...headers, ...bearer(token) },
        body,
        ...options,
      });
    } catch (failure) {
      // A late response to a request of an earlier session must not end this one.
      const isCurrent = token && token === this.auth.currentUserHR()?.jwt_token;
      if (isCurrent && failure instanceof Failure && failure.httpStatus === 401) {
        this.auth.endSession(failure.message);
      }
      throw failure;
    }
  }
}

function bearer(token = '') {
  return { 'Authorization-zuvo': `Bearer ${token}` };
}

/** Returns a query string with encoded values. Members without a value are left out. */
export function query(members: Record<string, string | number | undefined>): string {
  const parts = Object.entries(members).filter(([, value]) => value !== undefined);
  return parts.map(([name, value]) => `${name}=${encodeURIComponent(value!)}`).join('&');
}
