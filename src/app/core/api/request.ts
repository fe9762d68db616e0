import { type ApiResponse, Failure } from './failure';

export interface RequestOptions {
  method?: 'GET' | 'POST' | 'PUT' | 'DELETE';
  headers?: Record<string, string>;
  /** Sent as JSON, or as a multipart form when it is one. */
  body?: unknown;
  /** Give up waiting after so many milliseconds; after a minute without one. */
  timeLimit?: number;
  /** Nobody waits for the answer any more. */
  signal?: AbortSignal;
  /** The server may say that it is done by any word, or by none. */
  anyWord?: boolean;
}

const JSON_HEADERS = { 'content-type': 'application/json', accept: 'application/json' };
/** On a dead connection nobody would ever answer. */
const MINUTE = 60_000;

/**
 * Sends one request; resolves to the `data` of the answer, or throws a `Failure`. A page that some other
 * machine put in place of the answer (a hotspot's sign-in, a proxy) is no answer, and neither is the way to another
 * address: nobody else may receive the token, or a password.
 */
export async function request<T>(address: string, options: RequestOptions = {}): Promise<T> {
  const { method = 'GET', headers, body, timeLimit, signal, anyWord } = options;
  const isForm = body instanceof FormData;
  const waiting = new AbortController();
  const giveUp = () => waiting.abort();
  const timer = setTimeout(giveUp, timeLimit ?? MINUTE);
  signal?.addEventListener('abort', giveUp);
  let response: Response;
  let answer: ApiResponse<T> | undefined;
  try {
    response = await fetch(address, {
      method,
      headers: { ...(isForm ? {} : JSON_HEADERS), ...headers },
      body: body === undefined || isForm ? body : JSON.stringify(body),
      redirect: 'error',
      // People decide on what they read; and a second request for the same doesn't wait for a first one that hangs.
      cache: 'no-store',
      signal: waiting.signal,
    });
    const text = await response.text();
    answer = envelope(text) ?? (anyWord && !isPage(text) ? ({ status: true } as ApiResponse<T>) : undefined);
  } catch {
    throw new Failure(0, '');
  } finally {
    clearTimeout(timer);
  }
  if (!response.ok) {
    throw new Failure(response.status, '', answer as Failure['answer']);
  }
  if (!answer)
    throw new Failure(
      response.status,
      "Couldn't reach the permit server. If this Wi-Fi has a sign-in page, open it first.",
    );
  if (answer.status === false) throw new Failure(response.status, '', answer as Failure['answer']);
  return answer.data;
}

function isPage(text: string): boolean {
  return text.trimStart().startsWith('<');
}

function envelope<T>(text: string): ApiResponse<T> | undefined {
  try {
    const answer: unknown = JSON.parse(text);
    return answer && typeof answer === 'object' ? (answer as ApiResponse<T>) : undefined;
  } catch {
    return undefined;
  }
}
