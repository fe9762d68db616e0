import { Failure, SessionEnded } from './failure';

/** Whoever stops work can say so again after that, where nobody answers; and whoever starts it can stop it. */
export const PATIENCE = 8000;
/** So long somebody waits at most to learn what became of his decision: he has waited for its answer already. */
const TIME_TO_FIND_OUT = 15_000;

/**
 * Makes idempotent what can be done only once, and belongs to no record on screen (`OpenRecord` is for those): it resolves
 * when the server has done it, at this try or at one before. `isDone` tells from the present state, never from a trace of
 * earlier times.
 */
export async function once(send: () => Promise<unknown>, isDone: () => Promise<boolean>): Promise<void> {
  try {
    await send();
  } catch (failure) {
    if (failure instanceof SessionEnded || !(await inTime(isDone()))) throw failure;
  }
}

/** What is awaited, or no answer where it takes longer: whoever asked for it can do something else, and it may still come. */
export function orNoAnswer<T>(awaited: Promise<T>, time: number): Promise<T> {
  let timer: ReturnType<typeof setTimeout>;
  const late = new Promise<never>((_, end) => (timer = setTimeout(end, time, new Failure(0, ''))));
  return Promise.race([awaited, late]).finally(() => clearTimeout(timer));
}

/** What is awaited, or nothing where it fails or takes too long. Throws only if the session has ended. */
export function inTime<T>(awaited?: T | Promise<T>, time = TIME_TO_FIND_OUT): Promise<T | undefined> {
  return orNoAnswer(Promise.resolve(awaited), time).catch((thrown) => {
    if (thrown instanceof SessionEnded) throw thrown;
    return undefined;
  });
}
