/** The permit server's envelope, the same for an answer and for a refusal. */
export interface ApiResponse<T = unknown> {
  status: boolean;
  data: T;
  error?: string;
  non_field_errors?: string[];
}

/** What a sign-in or a copy that was refused says inside its `data`. */
export interface RefusalData {
  message?: string;
  errorcode?: string;
}

/** HTTP/2 sends no reason phrases. These stand in where a refusal has no words of its own either. */
const REASONS: Record<number, string> = {
  400: 'Bad Request',
  401: 'Unauthorized',
  403: 'Forbidden',
  404: 'Not Found',
  409: 'Conflict',
  413: 'Payload Too Large',
  422: 'Unprocessable Entity',
  429: 'Too Many Requests',
  500: 'Internal Server Error',
  502: 'Bad Gateway',
  503: 'Service Unavailable',
  504: 'Gateway Timeout',
};

/**
 * The one way in which a call to a server fails: it answered with an error, it answered that it did not
 * do what was asked, or it did not answer at all (then `httpStatus` is 0).
 */
export class Failure extends Error {
  override readonly name = 'Failure';

  constructor(
    readonly httpStatus: number,
    readonly statusText: string,
    readonly answer?: Partial<ApiResponse<RefusalData | null>>,
  ) {
    super(answer?.error || statusText || REASONS[httpStatus] || `Error ${httpStatus}`);
  }
}

/** A failure whose message is meant for the user as it stands, such as the camera's. */
export class Told extends Error {
  override toString(): string {
    return this.message;
  }
}

type Words = (failure: Failure) => string | undefined;

const error: Words = (failure) => failure.answer?.error;
const nonFieldErrors: Words = (failure) => failure.answer?.non_field_errors?.join(',');
const statusText: Words = (failure) => failure.statusText;
const dataMessage: Words = (failure) => failure.answer?.data?.message;

/** Which of a failure's words a kind of screen shows, best first. */
const ORDERS = {
  usual: [error, statusText],
  account: [error, nonFieldErrors, statusText],
  draft: [nonFieldErrors, error, statusText],
  permit: [nonFieldErrors, statusText, error],
  team: [statusText, error],
  signIn: [dataMessage, error, nonFieldErrors, statusText],
} satisfies Record<string, Words[]>;

export type FailureWords = keyof typeof ORDERS;

/** The text to show for anything that was thrown. There always is one. */
export function failureText(thrown: unknown, words: FailureWords = 'usual'): string {
  const texts =
    thrown instanceof Failure
      ? [...ORDERS[words].map((choose) => choose(thrown)), thrown.message]
      : [ownText(thrown, words)];
  return texts.find((text) => text?.trim()) ?? 'Unexpected Error!';
}

/** What the client raised itself. Most screens say that it is an error. */
function ownText(thrown: unknown, words: FailureWords): string | undefined {
  if (!(thrown instanceof Error)) return typeof thrown === 'string' ? thrown : undefined;
  const isBare = words === 'usual' || words === 'team';
  return isBare || !thrown.message ? thrown.message : String(thrown);
}
