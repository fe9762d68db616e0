/** The permit server's envelope, the same for an answer and for a refusal. */
export interface ApiResponse<T = unknown> {
  status: boolean;
  data: T;
  error?: string;
  non_field_errors?: string[];
}

/** What a sign-in or a copy that was refused says inside its `data`. */
interface RefusalData {
  message?: string;
  errorcode?: string;
}

/** What a refusal means that has no words of its own. */
const MEANINGS: Record<number, string> = {
  0: 'No response from the server. Check your connection, then try again.',
  401: 'Please sign in again',
  403: 'You are not allowed to do this',
  404: 'This is no longer on the server',
  413: 'This is too large for the server',
};

/**
 * The one way in which a call to a server fails: it answered with an error, it answered that it did not do what was
 * asked, or it did not answer at all (then `httpStatus` is 0). The message is what the user reads.
 */
export class Failure extends Error {
  override readonly name = 'Failure';

  constructor(
    readonly httpStatus: number,
    message: string,
    readonly answer?: Partial<ApiResponse<RefusalData | null>>,
  ) {
    super(serversWords(answer) || message || MEANINGS[httpStatus] || whoFailed(httpStatus));
  }

  get serversWords(): string | undefined {
    return serversWords(this.answer);
  }

  /** The server understood who asks for what, and declined. */
  get isRefusal(): boolean {
    return !!this.answer && this.httpStatus < 500 && this.httpStatus !== 401;
  }

  /** The server has nothing of that id: it will say so however often it is asked. */
  get isAboutNothing(): boolean {
    return this.isRefusal && this.httpStatus === 404;
  }
}

/** The user's session ended before the response came. The server may have done what was asked. */
export class SessionEnded extends Failure {
  constructor() {
    super(0, MEANINGS[401]);
  }
}

function serversWords({ data, non_field_errors = [], error }: Failure['answer'] = {}): string | undefined {
  return data?.message || [non_field_errors].flat().join(',') || error;
}

function whoFailed(httpStatus: number): string {
  return httpStatus < 500
    ? 'The server did not accept this'
    : 'The server has a problem. Please try again later';
}

/** What the client itself has to tell the user. The message of no other error is ever shown. */
export class UserError extends Error {
  override readonly name = 'UserError';
}

/** Whoever asked for it has done something else instead: nothing is said. */
export class Aborted extends UserError {}

/** The user has given this up, or his session has ended: there is nothing to tell him. */
export function isAbandoned(thrown: unknown): boolean {
  return thrown instanceof Aborted || thrown instanceof SessionEnded;
}

/** A password or a face that doesn't prove who somebody is. */
export class NotRecognised extends UserError {}

/** To catch with where it is said that this is an error; what the camera says stays as it is. */
export function asError(thrown: unknown): never {
  throw thrown instanceof NotRecognised ? new UserError(`Error: ${thrown.message}`) : thrown;
}

/** To catch with where nobody is signed in yet: there a refusal's `error` says more than its list. */
export function errorFirst(thrown: unknown): never {
  if (!(thrown instanceof Failure && thrown.answer?.error)) throw thrown;
  throw new Failure(thrown.httpStatus, '', { ...thrown.answer, non_field_errors: [] });
}

/** A browser fetches a screen's code in the background; where it has none yet, each kind says so in its own words. */
const NOT_FETCHED = /dynamically imported module|importing a module/i;

/** The text to show for anything that was thrown. There always is one, and it is never a program's. */
export function failureText(thrown: unknown): string {
  if (thrown instanceof TypeError && NOT_FETCHED.test(thrown.message)) {
    return "This isn't on your phone yet. Connect to a network to open it for the first time.";
  }
  const isForUsers = thrown instanceof Failure || thrown instanceof UserError;
  if (!isForUsers) console.error(thrown);
  return (isForUsers && thrown.message.trim()) || 'Unexpected Error!';
}
