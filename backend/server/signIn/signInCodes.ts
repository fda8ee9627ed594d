import { randomBytes, randomInt } from "node:crypto";
import type { Connection } from "../database/database";
import type { Signer } from "./tokens";

/** "email" is the code that makes a device trusted, "email_change" the one that gives an account another address. */
export type CodeKind = "signup" | "email" | "email_change" | LinkKind;

/** These go out as links. */
export type LinkKind = "recovery" | "invite";

export const minutesValid: Record<CodeKind, number> = {
  signup: 60,
  email: 15,
  email_change: 15,
  recovery: 60,
  invite: 7 * 24 * 60,
};

/** Codes and links sent by e-mail. Only their digests are stored, and each works once. */
export class SignInCodes {
  constructor(private readonly signer: Signer) {}

  /**
   * Six digits to type in. They count only on the device that asked for them, so that nobody else can guess at them or
   * put others in their place.
   */
  async issueCode(
    connection: Connection,
    kind: Exclude<CodeKind, LinkKind>,
    email: string,
    device: string,
    /** Whose it is, where the code goes to an address that isn't his yet. */
    owner = email,
  ): Promise<string> {
    const code = String(randomInt(1_000_000)).padStart(6, "0");
    await this.store(connection, kind, owner, codeSecret(email, code, device));
    return code;
  }

  /** The secret of a link. */
  async issueLink(connection: Connection, kind: LinkKind, email: string) {
    const secret = randomBytes(32).toString("base64url");
    await this.store(connection, kind, email, secret);
    return secret;
  }

  /** Uses up a code (its `codeSecret`) or a link's secret. Answers whose it is; undefined when it is wrong or too old. */
  async redeem(
    connection: Connection,
    kind: CodeKind,
    secret: string,
  ): Promise<string | undefined> {
    const [row] = await connection.query<{ email: string }>(
      "delete from auth.codes where digest = $1 and expires_at > now() returning email",
      [this.digest(kind, secret)],
    );
    if (!row) return undefined;
    await connection.query("delete from auth.codes where email = $1 and kind = $2", [
      row.email,
      kind,
    ]);
    return row.email;
  }

  private async store(
    connection: Connection,
    kind: CodeKind,
    email: string,
    secret: string,
  ): Promise<void> {
    await connection.query("delete from auth.codes where expires_at < now()");
    await connection.query(
      `insert into auth.codes (digest, email, kind, expires_at)
      values ($1, $2, $3, now() + make_interval(mins => $4))
      on conflict (digest) do update set expires_at = excluded.expires_at`,
      [this.digest(kind, secret), email, kind, minutesValid[kind]],
    );
  }

  /** Six digits are quickly tried out by whoever gets hold of the table, so the secret joins in. */
  private digest(kind: CodeKind, secret: string): string {
    return this.signer.sign(`${kind} ${secret}`);
  }
}

export const codeSecret = (email: string, code: string, device: string): string =>
  `${email} ${code} ${device}`;
