import { randomUUID } from "node:crypto";
import type { Origin } from "../addresses";
import type { Connection, Database } from "../database/database";
import type { TokenClaims } from "../tables/caller";
import { RequestError } from "../tables/requestError";
import { type Account, accountToUser, findAccount } from "./accounts";
import type { Signer } from "./tokens";

/** "otp" is a code or link that came by e-mail. */
export type SignInMethod = "password" | "otp" | "oauth";

interface StoredSession extends Record<string, unknown> {
  readonly id: string;
  readonly user_id: string;
  readonly method: SignInMethod;
  readonly generation: number;
  readonly started: number;
}

const columns = "id, user_id, method, generation, extract(epoch from created_at)::int as started";
const tokenSeconds = 3600;

/** Sign-ins that last until somebody signs out, each proved by a short token that is renewed hourly. */
export class Sessions {
  constructor(
    private readonly database: Database,
    private readonly signer: Signer,
  ) {}

  async open(account: Account, method: SignInMethod, { device }: Origin) {
    const [session] = await this.database.query<StoredSession>(
      `insert into auth.sessions (id, user_id, method, device_digest)
      values ($1, $2, $3, decode(nullif($4, ''), 'hex')) returning ${columns}`,
      [randomUUID(), account.id, method, device],
    );
    if (!session) throw new Error("The session was not stored.");
    return this.toAnswer(session, account);
  }

  /**
   * Renews the tokens. The token before the last one is still taken once: its answer may have been lost,
   * or a second window used it at the same moment. An even older one was copied, which ends the session.
   */
  async refresh(token: string) {
    const [id = "", generation = "", signature = ""] = token.split(".");
    if (!this.signer.isSignature(`${id}.${generation}`, signature)) throw ended();
    const renewed = await this.database.transaction((connection) =>
      renew(connection, id, Number(generation)),
    );
    if (!renewed) throw ended();
    return this.toAnswer(renewed.session, renewed.account);
  }

  /** A token is good for an hour, but not beyond its session: that ends with a new password or a stolen device. */
  async isOpen({ sub, session_id }: TokenClaims, { device }: Origin): Promise<boolean> {
    const [found] = await this.database.query<{ hasDevice: boolean }>(
      `select device_digest is not null as "hasDevice" from auth.sessions
      where id = $1 and user_id = $2`,
      [session_id, sub],
    );
    if (found && !found.hasDevice && device) {
      // It began with a link, which names no device.
      await this.database.query(
        "update auth.sessions set device_digest = decode($2, 'hex') where id = $1",
        [session_id, device],
      );
    }
    return found !== undefined;
  }

  /** Whether the account with the address is signed in on the device. */
  async isSignedIn(email: string, { device }: Origin): Promise<boolean> {
    const found = await this.database.query(
      `select s.id from auth.sessions s join auth.users u on u.id = s.user_id
      where u.email = $1 and s.device_digest = decode(nullif($2, ''), 'hex') limit 1`,
      [email, device],
    );
    return found.length > 0;
  }

  /** The account of a token whose session is still open. */
  async requireAccount({ session_id }: TokenClaims): Promise<Account> {
    const [session] = await this.database.query<StoredSession>(
      `select ${columns} from auth.sessions where id = $1`,
      [session_id],
    );
    const account = session && (await findAccount(this.database, "id", session.user_id));
    if (!account) throw new RequestError(403, "session_not_found", endedText);
    return account;
  }

  async close({ sub, session_id }: TokenClaims, which: "local" | "others" | "global") {
    const condition = { local: "id = $2", others: "id <> $2", global: "$2 <> ''" }[which];
    await this.database.query(`delete from auth.sessions where user_id = $1 and ${condition}`, [
      sub,
      session_id,
    ]);
  }

  private toAnswer(session: StoredSession, account: Account) {
    const now = Math.floor(this.signer.now() / 1000);
    const refreshable = `${session.id}.${session.generation}`;
    return {
      access_token: this.signer.signToken({
        sub: account.id,
        aud: "authenticated",
        role: "authenticated",
        email: account.email,
        session_id: session.id,
        amr: [{ method: session.method, timestamp: session.started }],
        user_metadata: account.metadata,
        iat: now,
        exp: now + tokenSeconds,
      }),
      token_type: "bearer",
      // No "expires_at": tills with a wrong clock count the seconds from their own time.
      expires_in: tokenSeconds,
      refresh_token: `${refreshable}.${this.signer.sign(refreshable)}`,
      user: accountToUser(account),
    };
  }
}

export type SessionAnswer = Awaited<ReturnType<Sessions["open"]>>;

async function renew(connection: Connection, id: string, generation: number) {
  const [stored] = await connection.query<StoredSession>(
    `select ${columns} from auth.sessions where id = $1 for update`,
    [id],
  );
  const account = stored && (await findAccount(connection, "id", stored.user_id));
  if (!account) return undefined;
  if (generation < stored.generation - 1) {
    await connection.query("delete from auth.sessions where id = $1", [id]);
    return undefined;
  }
  const [session] = await connection.query<StoredSession>(
    `update auth.sessions set used_at = now(), generation = $2 + 1 where id = $1 returning ${columns}`,
    [id, generation],
  );
  return session && { session, account };
}

export const endedText = "La sesión terminó. Vuelva a entrar.";
const ended = () => new RequestError(400, "refresh_token_not_found", endedText);
