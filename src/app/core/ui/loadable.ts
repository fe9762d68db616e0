import { type Signal, computed, effect, inject, linkedSignal, resource, untracked } from '@angular/core';
import { Failure, failureText } from '../api/failure';
import { NetworkService } from '../device/network.service';
import { AuthService } from '../session/auth.service';
import { SessionMemoryService } from '../session/session-memory.service';
import { ToastsService } from './toasts.service';
import { whenChanged } from './when-changed';

/** After this time without a response, the screen says that it isn't up to date. */
const LATE_AFTER = 5000;
/** A connection that has just returned may not carry a request yet. */
const RETRY_AFTER = 15_000;

interface LoadOptions {
  /** Other users change it: it is refreshed on every return to the app, and when the connection changes. */
  isLive?: boolean;
  /**
   * Names what is loaded: if the server is unavailable when a screen opens, it shows what this run has loaded last under this
   * name.
   */
  name?: () => string;
  /** Runs around each such refresh. */
  refreshing?: (refresh: () => Promise<void>) => Promise<void>;
}

export interface Loadable<T> {
  /** What was loaded last for the current parameters, also while it is loaded again. */
  readonly value: Signal<T | undefined>;
  /** It is being loaded for the first time, or by `reload()`. */
  readonly isLoading: Signal<boolean>;
  readonly hasFailed: Signal<boolean>;
  /** Why it failed. */
  readonly errorText: Signal<string>;
  /** When `value` was requested: the phone may have slept before the response. */
  readonly updatedAt: Signal<number | undefined>;
  /** The latest refresh has failed or takes long: `value` may be out of date. */
  readonly isStale: Signal<boolean>;
  /** The server has been unavailable since the screen was opened: `value` is from before. */
  readonly isRemembered: Signal<boolean>;
  /**
   * Loads it again after the user has changed it, or taps "Try again". If that fails, the old value is removed: its buttons
   * may no longer apply.
   */
  reload(): void;
  /** Loads it again in the background. The old value stays until there is a new one, also after a failure. */
  refresh(): Promise<void>;
}

interface Response<T> {
  value: T;
  updatedAt: number;
  /** The server was unavailable, and this is an earlier response. */
  failure?: unknown;
}

/**
 * Loads what a screen shows, again whenever the parameters change. `loader` also gets what was loaded before for the same
 * parameters. A failure is shown once. Without parameters (undefined) nothing is loaded.
 */
export function loadable<Params, T>(
  params: () => Params | undefined,
  loader: (params: Params, before?: T) => Promise<T>,
  { isLive = false, name, refreshing = (refresh) => refresh() }: LoadOptions = {},
): Loadable<T> {
  const auth = inject(AuthService);
  const memory = inject(SessionMemoryService);
  const toasts = inject(ToastsService);
  const current = computed(params);

  let latest: { params: Params; response: Promise<Response<T>> };
  /** Overlapping requests all end like the latest one: an earlier response may be from before work was stopped. */
  const request = (params: Params): Promise<Response<T>> => {
    const send = async (): Promise<Response<T>> => ({
      updatedAt: Date.now(),
      value: await loader(params, untracked(value)),
    });
    const own = (latest = { params, response: send() });
    const { response } = own;
    const end = () => (latest !== own && latest.params === params ? latest.response : response);
    return (own.response = response.then(end, end));
  };

  const resourceRef = resource({
    params: () => current(),
    loader: async ({ params }) => {
      const ownName = name && untracked(name);
      try {
        return await request(params as Params);
      } catch (failure) {
        // The network or the server has failed, or the session has ended.
        const isUnavailable = failure instanceof Failure && !failure.isRefusal;
        const earlier = ownName && isUnavailable && memory.get<Response<T>>(ownName);
        if (!earlier) throw failure;
        return { ...earlier, failure };
      }
    },
  });
  const shown = computed(() => (resourceRef.hasValue() ? resourceRef.value() : undefined));
  const value = computed(() => shown()?.value);
  effect(() => {
    const response = shown();
    if (name && response) memory.set(untracked(name), response);
  });
  const failed = computed(() => resourceRef.status() === 'error');
  effect(() => {
    const error = resourceRef.error();
    if (error) void toasts.failure(error);
  });

  /** The latest refresh has failed; or it is late, then without a failure. */
  const problem = linkedSignal<Response<T> | undefined, { failure?: unknown } | undefined>({
    source: shown,
    computation: (response) => (response?.failure ? { failure: response.failure } : undefined),
  });
  const refresh = async () => {
    const params = untracked(current);
    if (params === undefined) return;
    const isCurrent = () => params === untracked(current);
    const timer = setTimeout(() => isCurrent() && problem.set({}), LATE_AFTER);
    try {
      const response = await request(params);
      if (isCurrent()) resourceRef.set(response);
    } catch (failure) {
      if (isCurrent()) problem.set({ failure });
      throw failure;
    } finally {
      clearTimeout(timer);
    }
  };
  if (isLive) {
    refreshWhenDue(
      () => refreshing(refresh),
      () => (problem() ?? { failure: resourceRef.error() }).failure,
    );
  }

  return {
    value,
    isLoading: resourceRef.isLoading,
    hasFailed: failed,
    errorText: computed(() => (failed() ? failureText(resourceRef.error()) : '')),
    updatedAt: computed(() => shown()?.updatedAt),
    isStale: computed(() => !!problem() || auth.needsSignIn()),
    isRemembered: computed(() => !!shown()?.failure),
    reload: () => {
      if (name) memory.delete(untracked(name));
      // A resource that is loading ignores another reload.
      if (resourceRef.isLoading()) resourceRef.set(shown());
      resourceRef.reload();
    },
    refresh,
  };
}

/** Refreshes in the background. What has failed is retried, unless the server has refused it. */
function refreshWhenDue(refresh: () => Promise<void>, failure: () => unknown): void {
  const auth = inject(AuthService);
  const refreshQuietly = () => {
    // Each request would ask the user again to sign in.
    if (!auth.needsSignIn()) void refresh().catch(() => undefined);
  };
  whenChanged(inject(NetworkService).refreshDue, refreshQuietly);
  effect((onCleanup) => {
    const thrown = failure();
    if (!thrown || (thrown instanceof Failure && thrown.isRefusal)) return;
    const timer = setTimeout(refreshQuietly, RETRY_AFTER);
    onCleanup(() => clearTimeout(timer));
  });
}
