/** The permit server's envelope: every response has this form. */
export interface ApiResponse<T = unknown> {
  status: boolean;
  data: T;
  error?: string;
  non_field_errors?: string[];
}

/** The `data` of some refusals, such as that of a sign-in. */
interface RefusalData {
  message?: string;
  errorcode?: string;
}

/** Messages for failures about which the server says nothing. */
const DEFAULT_MESSAGES: Record<number, string> = {
  0: 'No response from the server. Check your connection, then try again.',
  401: 'Please sign in again',
  403: 'You are not allowed to do this',
  404: 'This is no longer on the server',
  413: 'This is too large for the server',
};

/**
 * What every failed request throws: the server has responded with an error, has refused the request, or hasn't responded at all
 * (then `httpStatus` is 0). The message is for the user.
 */
export class Failure extends Error {
  override readonly name = 'Failure';

  constructor(
    readonly httpStatus: number,
    message: string,
    readonly response?: Partial<ApiResponse<RefusalData | null>>,
  ) {
    super(serverMessage(response) || message || DEFAULT_MESSAGES[httpStatus] || generalMessage(httpStatus));
  }

  get serverMessage(): string | undefined {
    return serverMessage(this.response);
  }

  /** The permit server has refused the request. The network, the server and the session work. */
  get isRefusal(): boolean {
    return !!this.response && this.httpStatus < 500 && this.httpStatus !== 401;
  }

  /** The server has no record of this id. Retrying doesn't help. */
  get isNotFound(): boolean {
    return this.isRefusal && this.httpStatus === 404;
  }
}

/** The user's session ended before the response came. The server may have applied the request. */
export class SessionEnded extends Failure {
  constructor() {
    super(0, DEFAULT_MESSAGES[401]);
  }
}

function serverMessage({ data, non_field_errors = [], error }: Failure['response'] = {}): string | undefined {
  return data?.message || [non_field_errors].flat().join(',') || error;
}

function generalMessage(httpStatus: number): string {
  return httpStatus < 500
    ? 'The server did not accept this'
    : 'The server has a problem. Please try again later';
}

/**
 * An error with a message for the user. Apart from `Failure` and `UnreadableFile`, the messages of other errors are never shown.
 */
export class UserError extends Error {
  override readonly name = 'UserError';
}

/**
 * A file on the phone can't be read now. It isn't a `UserError`, after which the upload of a photo isn't retried: a later attempt
 * may succeed.
 */
export class UnreadableFile extends Error {
  override readonly name = 'UnreadableFile';

  constructor() {
    super("This file can't be read. Take the photo again, or choose another file.");
  }
}

/** The user has done something else instead: no message is shown. */
export class Aborted extends UserError {}

/** Whether the user has cancelled this, or the session has ended: no message is shown. */
export function isAbandoned(thrown: unknown): boolean {
  return thrown instanceof Aborted || thrown instanceof SessionEnded;
}

/** The password is wrong, or the face wasn't recognised. */
export class NotRecognised extends UserError {}

/** For `catch`: adds "Error: " to the message of a failed identity check. Rethrows other errors, such as those of the camera. */
export function asError(thrown: unknown): never {
  throw thrown instanceof NotRecognised ? new UserError(`Error: ${thrown.message}`) : thrown;
}

/** For `catch` before the sign-in: there, a refusal's `error` is clearer than its `non_field_errors`, and becomes the message. */
export function errorFirst(thrown: unknown): never {
  if (!(thrown instanceof Failure && thrown.response?.error)) throw thrown;
  throw new Failure(thrown.httpStatus, '', { ...thrown.response, non_field_errors: [] });
}

/** How browsers report that a screen's code couldn't be loaded. They load it when the screen is first opened. */
const CODE_NOT_LOADED = /dynamically imported module|importing a module/i;

/** Returns the message to show for anything that was thrown. Messages of internal errors are only logged. */
export function failureText(thrown: unknown): string {
  if (thrown instanceof TypeError && CODE_NOT_LOADED.test(thrown.message)) {
    return "This isn't on your phone yet. Connect to a network to open it for the first time.";
  }
  const isForUsers =
    thrown instanceof Failure || thrown instanceof UserError || thrown instanceof UnreadableFile;
  if (!isForUsers) console.error(thrown);
  return (isForUsers && thrown.message.trim()) || 'Unexpected Error!';
}
