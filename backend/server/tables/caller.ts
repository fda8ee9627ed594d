import type { Asker, Connection, Database } from "../database/database";
import { RequestError } from "./requestError";

/** Who sends a request: the account of a valid token, if any, and the headers that name the device. */
export interface Caller {
  readonly headers: Readonly<Record<string, string>>;
  readonly claims: TokenClaims | null;
  /** Takes turns with the others. */
  readonly asker: Asker;
  /** Whether nobody waits for the answer any more. */
  readonly hasLeft?: () => boolean;
}

export interface SignedInCaller extends Caller {
  readonly claims: TokenClaims;
}

/** What a hosted instance writes into its tokens too; the rules in SQL read it. */
export interface TokenClaims {
  readonly sub: string;
  readonly role: "authenticated";
  readonly email: string;
  readonly session_id: string;
  /** How the person proved who he is, "otp" being a code by e-mail. */
  readonly amr: readonly { readonly method: string; readonly timestamp: number }[];
  readonly exp: number;
}

/**
 * Runs `work`, which is all that was asked, with the caller's rights and nothing more: row rights and procedures see who asks.
 * Who left before his turn came asks again, and would else keep others waiting twice.
 */
export function runAsCaller<T>(
  database: Database,
  caller: Caller,
  work: (connection: Connection) => Promise<T>,
): Promise<T> {
  return runInTurn(database, caller, caller.claims ? "authenticated" : "anon", (connection) => {
    if (caller.hasLeft?.()) throw new RequestError(400, "aborted", "Nadie espera la respuesta.");
    return work(connection);
  });
}

/** Runs `work` with the server's own rights, while the rules in SQL still know who asks. */
export function runWithServerRights<T>(
  database: Database,
  caller: Caller,
  work: (connection: Connection) => Promise<T>,
): Promise<T> {
  return runInTurn(database, caller, "none", work);
}

/** A till's longest call takes a second or two. The embedded database can't interrupt itself; PostgreSQL does. */
const longestStatement = "30s";

function runInTurn<T>(
  database: Database,
  caller: Caller,
  role: "authenticated" | "anon" | "none",
  work: (connection: Connection) => Promise<T>,
): Promise<T> {
  return database.transaction(async (connection) => {
    await connection.query(
      `select set_config('request.headers', $1, true), set_config('request.jwt.claims', $2, true),
        set_config('statement_timeout', $3, true), set_config('role', $4, true)`,
      [
        JSON.stringify(caller.headers),
        JSON.stringify(caller.claims ?? { role: "anon" }),
        longestStatement,
        role,
      ],
    );
    return work(connection);
  }, caller.asker);
}
