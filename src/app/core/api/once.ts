/** So long somebody waits at most to learn what became of his decision: he has waited for its answer already. */
const TIME_TO_FIND_OUT = 15_000;

/**
 * Sends what can be done only once; resolves when the server has done it, at this try or at one before. A second try,
 * after the answer to the first got lost, is refused although all is well: `isDone` tells from the present state, never
 * from a trace of earlier times.
 */
export async function once(send: () => Promise<unknown>, isDone: () => Promise<boolean>): Promise<void> {
  try {
    await send();
  } catch (failure) {
    if (!(await inTime(isDone()))) throw failure;
  }
}

/** What is awaited, or nothing where it fails or takes too long. */
export function inTime<T>(awaited?: Promise<T>, time = TIME_TO_FIND_OUT): Promise<T | undefined> {
  const late = new Promise<undefined>((resolve) => setTimeout(resolve, time, undefined));
  return Promise.race([Promise.resolve(awaited).catch(() => undefined), late]);
}
