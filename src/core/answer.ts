/**
 * What came of a call that may fail in an ordinary way, as the backend does without a connection. `Details` is what
 * else a caller learns of a failure.
 */
export type Answer<Value = undefined, Details = unknown> =
  { readonly ok: true; readonly value: Value } | (Failure & Details);

interface Failure {
  readonly ok: false;
  /** Ready to show. */
  readonly error: string;
}

export const failed = (error: string) => ({ ok: false, error }) as const;
