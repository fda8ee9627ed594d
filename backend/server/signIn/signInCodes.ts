import { randomBytes, randomInt } from "node:crypto";
import type { Connection } from "../database/database";
import type { Signer } from "./tokens";

/** "email" is the code that makes a device trusted; the last two go out as links. */
export type CodeKind = "signup" | "email" | "recovery" | "invite";

export const minutesValid: Record<CodeKind, number> = {
  signup: 60,
  email: 15,
  recovery: 60,
  invite: 7 * 24 * 60,
};

/** Codes and links sent by e-mail. Only their digests are stored, and each works once. */
export class SignInCodes {
  constructor(private readonly signer: Signer) {}

  /**
   * Six digits to type in. A new code to sign in with replaces the one before; those of a sign-up stay,
   * since each carries the password that was typed with it.
   */
  async issueCode(
    connection: Connection,
    kind: "signup" | "email",
    email: string,
    passwordHash: string | null = null,
  ): Promise<string> {
    if (kind === "email") {
      await connection.query("delete from auth.codes where email = $1 and kind = $2", [
        email,
        kind,
      ]);
    }
    const code = String(randomInt(1_000_000)).padStart(6, "0");
    await this.store(connection, kind, email, `${email} ${code}`, passwordHash);
    return code;
  }

  /** The secret of a link. */
  async issueLink(connection: Connection, kind: "recovery" | "invite", email: string) {
    const secret = randomBytes(32).toString("base64url");
    await this.store(connection, kind, email, secret, null);
    return secret;
  }

  /** The password that was chosen with the last sign-up of an address, for sending its code again. */
  async pendingPassword(connection: Connection, email: string): Promise<string | null> {
    const [row] = await connection.query<{ password_hash: string }>(
      `select password_hash from auth.codes where email = $1 and kind = 'signup'
      order by created_at desc limit 1`,
      [email],
    );
    return row?.password_hash ?? null;
  }

  /** Uses up a code ("email code") or a link's secret; undefined when it is wrong or out of date. */
  async redeem(connection: Connection, kind: CodeKind, secret: string) {
    const [row] = await connection.query<{ email: string; password_hash: string | null }>(
      `delete from auth.codes where digest = $1 and expires_at > now()
      returning email, password_hash`,
      [this.digest(kind, secret)],
    );
    if (!row) return undefined;
    await connection.query("delete from auth.codes where email = $1 and kind = $2", [
      row.email,
      kind,
    ]);
    return { email: row.email, passwordHash: row.password_hash };
  }

  private async store(
    connection: Connection,
    kind: CodeKind,
    email: string,
    secret: string,
    passwordHash: string | null,
  ): Promise<void> {
    await connection.query("delete from auth.codes where expires_at < now()");
    await connection.query(
      `insert into auth.codes (digest, email, kind, password_hash, expires_at)
      values ($1, $2, $3, $4, now() + make_interval(mins => $5))
      on conflict (digest) do update set expires_at = excluded.expires_at`,
      [this.digest(kind, secret), email, kind, passwordHash, minutesValid[kind]],
    );
  }

  /** Six digits are quickly tried out by whoever gets hold of the table, so the secret joins in. */
  private digest(kind: CodeKind, secret: string): string {
    return this.signer.sign(`${kind} ${secret}`);
  }
}
