import { type Signal, computed, effect, inject, resource, signal, untracked } from '@angular/core';
import { Failure, failureText } from '../api/failure';
import { NetworkService } from '../device/network.service';
import { AuthService } from '../session/auth.service';
import { ToastsService } from './toasts.service';
import { whenChanged } from './when-changed';

/** A connection that has just returned may not carry a request yet. */
const RETRY_AFTER = 15_000;

interface LoadOptions {
  /** Other users change it: it is refreshed on every return to the app, and when the connection changes. */
  isLive?: boolean;
  /** Runs around each such refresh. */
  refreshing?: (refresh: () => Promise<void>) => Promise<void>;
}

export interface Load<T> {
  /** What was loaded last for the present question, also while it is loaded again. */
  readonly value: Signal<T | undefined>;
  /** It is being loaded for the first time, or by `reload()`. */
  readonly loading: Signal<boolean>;
  readonly failed: Signal<boolean>;
  /** Why it failed. */
  readonly failure: Signal<string>;
  /** When `value` was loaded. */
  readonly updatedAt: Signal<number | undefined>;
  /** It couldn't be refreshed: `value` may be out of date. */
  readonly isStale: Signal<boolean>;
  /** Loads it again after the user's own decision. If that fails it is gone: its buttons would be those of before. */
  reload(): void;
  /** Loads it again in the background. The old value stays until the response has come, and if it never comes. */
  refresh(): Promise<void>;
}

/**
 * Loads what a screen shows, again whenever the question changes. `ask` also gets what was loaded before for the same
 * question. Overlapping requests all end with the response to the latest one: an earlier response may be from before work
 * was stopped. A failure is shown once. Without a question (undefined) nothing is loaded.
 */
export function load<Question, T>(
  question: () => Question | undefined,
  ask: (question: Question, before?: T) => Promise<T>,
  { isLive = false, refreshing = (refresh) => refresh() }: LoadOptions = {},
): Load<T> {
  const auth = inject(AuthService);
  const toasts = inject(ToastsService);
  const asked = computed(question);
  const updatedAt = signal<number | undefined>(undefined);
  /** Of the latest refresh. */
  const refreshFailure = signal<{ thrown: unknown } | undefined>(undefined);

  let latest: { question: Question; response: Promise<T> };
  const latestResponse = async (question: Question): Promise<T> => {
    let request = (latest = { question, response: ask(question, untracked(value)) });
    await request.response.catch(() => undefined);
    while (latest !== request && latest.question === question) {
      request = latest;
      await request.response.catch(() => undefined);
    }
    const loaded = await request.response;
    updatedAt.set(Date.now());
    refreshFailure.set(undefined);
    return loaded;
  };

  const answer = resource({
    params: () => asked(),
    loader: ({ params }) => latestResponse(params as Question),
  });
  const value = computed(() => (answer.hasValue() ? answer.value() : undefined));
  const failed = computed(() => answer.status() === 'error');
  effect(() => {
    const error = answer.error();
    if (error) void toasts.failure(error);
  });

  const refresh = async () => {
    const question = untracked(asked);
    const isCurrent = () => question === untracked(asked);
    if (question === undefined) return;
    try {
      const loaded = await latestResponse(question);
      if (isCurrent()) answer.set(loaded);
    } catch (thrown) {
      if (isCurrent()) refreshFailure.set({ thrown });
      throw thrown;
    }
  };
  if (isLive) refreshWhenDue(() => refreshing(refresh), refreshFailure);

  return {
    value,
    loading: answer.isLoading,
    failed,
    failure: computed(() => (failed() ? failureText(answer.error()) : '')),
    updatedAt: updatedAt.asReadonly(),
    isStale: computed(() => !!refreshFailure() || auth.needsSignIn()),
    reload: () => {
      // A resource that is loading ignores another reload.
      if (answer.isLoading()) answer.set(value());
      answer.reload();
    },
    refresh,
  };
}

function refreshWhenDue(
  refresh: () => Promise<void>,
  failure: Signal<{ thrown: unknown } | undefined>,
): void {
  const auth = inject(AuthService);
  const refreshQuietly = () => {
    // Each request would ask the user again to sign in.
    if (!auth.needsSignIn()) void refresh().catch(() => undefined);
  };
  whenChanged(inject(NetworkService).refreshDue, refreshQuietly);
  effect((onCleanup) => {
    const thrown = failure()?.thrown;
    if (!thrown || (thrown instanceof Failure && thrown.isRefusal)) return;
    const timer = setTimeout(refreshQuietly, RETRY_AFTER);
    onCleanup(() => clearTimeout(timer));
  });
}
