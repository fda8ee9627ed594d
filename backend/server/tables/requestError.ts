import { isDatabaseError } from "../database/database";

type Status = 400 | 401 | 403 | 404 | 406 | 409 | 413 | 422 | 429 | 500 | 502 | 503;

/** A refusal as the client library expects it. People read the message, so it is a Spanish sentence. */
export class RequestError extends Error {
  constructor(
    readonly status: Status,
    readonly code: string,
    message: string,
  ) {
    super(message);
  }
}

export const overloaded = () =>
  new RequestError(
    503,
    "overloaded",
    "La nube está muy ocupada. Intente de nuevo en unos segundos.",
  );

/** Texts that no database can keep, such as a zero byte, and words in place of numbers: faults of the sender. */
const unreadable = ["22021", "22P02", "22P05"];

/** What the rules in SQL raise is meant for people; every other fault is logged and told in general terms. */
export function toRequestError(error: unknown): RequestError {
  if (error instanceof RequestError) return error;
  if (isDatabaseError(error)) {
    if (error.code === "P0001") return new RequestError(400, error.code, error.message);
    if (error.code === "42501") {
      return new RequestError(403, error.code, "No tiene permiso para esta operación.");
    }
    if (error.code === "57014") {
      return new RequestError(503, error.code, "La nube tardó demasiado. Intente de nuevo.");
    }
    if (unreadable.includes(error.code)) {
      return new RequestError(400, error.code, "La nube no entendió la solicitud.");
    }
  }
  if (hungUp(error)) return new RequestError(400, "aborted", "La solicitud no llegó entera.");
  // Not the error itself: it can carry the values of the statement, and with them a device's secret.
  console.error(error instanceof Error ? error.stack : error);
  return new RequestError(
    500,
    "XX000",
    "La nube no pudo completar la operación. Intente de nuevo.",
  );
}

/** The sender left in the middle of his request. Nobody hears the answer, and in the log he could write without end. */
const hungUp = (error: unknown) => error instanceof Error && error.message === "aborted";
