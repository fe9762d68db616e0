import { Failure, SessionEnded } from './failure';

/** How long starting or stopping work waits for a response: after that, the user can stop it again. */
export const START_STOP_TIMEOUT = 8000;
/** How long the client tries to find out whether a request that has failed was applied all the same. */
const CHECK_TIMEOUT = 15_000;

/**
 * Sends a request that must be applied only once, and resolves once the server has applied it: now, or at an earlier attempt.
 * `isDone` tells that from the current state. For requests about the record on screen, use `OpenRecord`.
 */
export async function sendIdempotent(
  send: () => Promise<unknown>,
  isDone: () => Promise<boolean>,
): Promise<void> {
  try {
    await send();
  } catch (failure) {
    if (failure instanceof SessionEnded || !(await bestEffort(isDone()))) throw failure;
  }
}

/** Rejects like a request without a response after `timeout` milliseconds. The work itself goes on. */
export function withTimeout<T>(work: Promise<T>, timeout: number): Promise<T> {
  let timer: ReturnType<typeof setTimeout>;
  const late = new Promise<never>((_, reject) => (timer = setTimeout(reject, timeout, new Failure(0, ''))));
  return Promise.race([work, late]).finally(() => clearTimeout(timer));
}

/** Resolves to the result, or to undefined if the work fails or takes too long. Rejects only if the session has ended. */
export function bestEffort<T>(work?: T | Promise<T>, timeout = CHECK_TIMEOUT): Promise<T | undefined> {
  return withTimeout(Promise.resolve(work), timeout).catch((thrown) => {
    if (thrown instanceof SessionEnded) throw thrown;
    return undefined;
  });
}
