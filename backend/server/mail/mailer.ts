export interface Mail {
  readonly to: string;
  readonly subject: string;
  readonly text: string;
}

export interface Mailer {
  send(mail: Mail): Promise<void>;
}

export interface KeptMail extends Mail {
  readonly sentAt: Date;
}

/** Stands in for a mail server during development: keeps the last e-mails for the page that shows them. */
export class MailKeeper implements Mailer {
  private readonly kept: KeptMail[] = [];

  async send(mail: Mail): Promise<void> {
    this.kept.unshift({ ...mail, sentAt: new Date() });
    this.kept.splice(100);
  }

  /** Newest first. */
  get mails(): readonly KeptMail[] {
    return this.kept;
  }
}
