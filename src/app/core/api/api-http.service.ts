import { Injectable, inject } from '@angular/core';
import { localPhotosIn } from '../local-photos';
import { AuthService } from '../session/auth.service';
import { SETTINGS } from '../settings';
import { Failure, UserError } from './failure';
import { type RequestOptions, request } from './request';

export interface CallOptions extends Pick<RequestOptions, 'headers' | 'timeLimit' | 'signal'> {
  /** The endpoint is a whole address. */
  overrideBaseUrl?: boolean;
  /** Concerns no user: it goes on when he signs out. */
  outlivesSession?: boolean;
}

/**
 * Calls to the permit server in the name of the signed-in user. Each gives its data or throws a `Failure`: a
 * `SessionEnded` if the user has signed out before the response came. None sends the address of a photo that is only on
 * this phone.
 */
@Injectable({ providedIn: 'root' })
export class ApiHttpService {
  private readonly auth = inject(AuthService);
  private readonly settings = inject(SETTINGS);
  readonly baseUrl = this.settings.zuvoBaseApiUrl;
  /** Texts that no request has had in it yet. */
  private readonly withheld = new Set<string>();

  /** From now on it is known whether this text was in a request, answered or not. */
  watch(text: string): void {
    this.withheld.add(text);
  }

  /** As far as anybody knows: it may also be older than this run. */
  mayHaveSent(text: string): boolean {
    return !this.withheld.has(text);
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

  /** The order-number search of builds that aren't delivered; only it carries the test token. */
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
    const answer = this.ask<T>(method, endpoint, body, options);
    return outlivesSession ? answer : this.auth.duringSession(answer);
  }

  private async ask<T>(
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
    for (const text of this.withheld) if (content.includes(text)) this.withheld.delete(text);
    try {
      return await request<T>(overrideBaseUrl ? endpoint : `${this.baseUrl}/${endpoint}`, {
        method,
        headers: { ...headers, ...bearer(token) },
        body,
        ...options,
      });
    } catch (failure) {
      // A late refusal of an earlier session doesn't end this one.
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

/** A query string whose values are encoded; members without a value are left out. */
export function query(members: Record<string, string | number | undefined>): string {
  const parts = Object.entries(members).filter(([, value]) => value !== undefined);
  return parts.map(([name, value]) => `${name}=${encodeURIComponent(value!)}`).join('&');
}
