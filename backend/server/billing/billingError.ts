type Status = 401 | 403 | 404 | 409 | 422 | 503;

/**
 * A refusal of the e-invoicing service, with what is wrong in each field. For a till 409 and 422 are final; what somebody
 * can still mend has another status.
 */
export class BillingError extends Error {
  constructor(
    readonly status: Status,
    message: string,
    readonly fields: Readonly<Record<string, string>> = {},
    /** What else the answer says. */
    readonly details: object = {},
  ) {
    super(message);
  }

  get body() {
    return { error: { message: this.message, fields: this.fields }, ...this.details };
  }
}
