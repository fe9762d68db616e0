import { type ApiResponse, Failure } from './failure';

export interface RequestOptions {
  method?: 'GET' | 'POST' | 'PUT' | 'DELETE';
  headers?: Record<string, string>;
  /** Sent as JSON, or as a multipart form if it is `FormData`. */
  body?: unknown;
  /** Timeout in milliseconds; a minute by default. */
  timeLimit?: number;
  /** Aborts the request. */
  signal?: AbortSignal;
  /** Any text in the response counts as success, and so does none. A web page doesn't. */
  acceptsText?: boolean;
}

const JSON_HEADERS = { 'content-type': 'application/json', accept: 'application/json' };
/** A dead connection reports no error: without a timeout, the request would wait forever. */
const DEFAULT_TIMEOUT = 60_000;

/**
 * Sends one request. Returns the `data` of the response, or throws a `Failure`. A web page in place of the response, such as a
 * Wi-Fi's sign-in page, is a failure. So is a redirect: no other server may receive the token or a password.
 */
export async function request<T>(address: string, options: RequestOptions = {}): Promise<T> {
  const { method = 'GET', headers, body, timeLimit, signal, acceptsText } = options;
  const isForm = body instanceof FormData;
  const controller = new AbortController();
  const abort = () => controller.abort();
  const timer = setTimeout(abort, timeLimit ?? DEFAULT_TIMEOUT);
  signal?.addEventListener('abort', abort);
  let response: Response;
  let envelope: ApiResponse<T> | undefined;
  try {
    response = await fetch(address, {
      method,
      headers: { ...(isForm ? {} : JSON_HEADERS), ...headers },
      body: body === undefined || isForm ? body : JSON.stringify(body),
      redirect: 'error',
      // Users need current data. Also, with the cache, a second request for the same data would wait for a first one that hangs.
      cache: 'no-store',
      signal: controller.signal,
    });
    const text = await response.text();
    envelope =
      parseEnvelope(text) ??
      (acceptsText && !isPage(text) ? ({ status: true } as ApiResponse<T>) : undefined);
  } catch {
    throw new Failure(0, '');
  } finally {
    clearTimeout(timer);
  }
  if (!response.ok) {
    throw new Failure(response.status, '', envelope as Failure['response']);
  }
  if (!envelope)
    throw new Failure(
      response.status,
      "Couldn't reach the permit server. If this Wi-Fi has a sign-in page, open it first.",
    );
  if (envelope.status === false) throw new Failure(response.status, '', envelope as Failure['response']);
  return envelope.data;
}

function isPage(text: string): boolean {
  return text.trimStart().startsWith('<');
}

function parseEnvelope<T>(text: string): ApiResponse<T> | undefined {
  try {
    const envelope: unknown = JSON.parse(text);
    return envelope && typeof envelope === 'object' ? (envelope as ApiResponse<T>) : undefined;
  } catch {
    return undefined;
  }
}
