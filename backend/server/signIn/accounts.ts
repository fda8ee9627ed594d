import { randomUUID } from "node:crypto";
import type { Connection } from "../database/database";
import { RequestError } from "../tables/requestError";

export interface Account {
  readonly id: string;
  readonly email: string;
  readonly passwordHash: string | null;
  readonly isConfirmed: boolean;
  readonly provider: "email" | "google";
  readonly metadata: Readonly<Record<string, unknown>>;
  readonly createdAt: string;
}

const select = `select json_build_object('id', id, 'email', email, 'passwordHash', password_hash,
  'isConfirmed', confirmed_at is not null, 'provider', provider, 'metadata', metadata,
  'createdAt', created_at)::text as account from auth.users`;

export async function findAccount(
  connection: Connection,
  by: "id" | "email",
  value: string,
): Promise<Account | undefined> {
  const [row] = await connection.query<{ account: string }>(`${select} where ${by} = $1`, [value]);
  return row && (JSON.parse(row.account) as Account);
}

/** The account of an address; a new one has no password and is not confirmed. */
export async function ensureAccount(connection: Connection, email: string): Promise<Account> {
  await connection.query(
    "insert into auth.users (id, email) values ($1, $2) on conflict (email) do nothing",
    [randomUUID(), email],
  );
  return requireAccount(connection, "email", email);
}

interface AccountChanges {
  readonly passwordHash?: string;
  readonly isConfirmed?: true;
  readonly provider?: "google";
  /** Laid over the metadata there is. */
  readonly metadata?: object;
}

/** Every token carries the metadata, and the token comes with each request: a name and a mark or two. */
const longestMetadata = 4000;

export async function changeAccount(
  connection: Connection,
  id: string,
  { passwordHash, isConfirmed, provider, metadata }: AccountChanges,
): Promise<Account> {
  const changed = await connection.query(
    `update auth.users set
      password_hash = coalesce($2, password_hash),
      confirmed_at = case when $3::boolean then coalesce(confirmed_at, now()) else confirmed_at end,
      provider = coalesce($4, provider),
      metadata = metadata || $5::jsonb,
      updated_at = now()
    where id = $1 and octet_length((metadata || $5::jsonb)::text)
      <= greatest($6::int, octet_length(metadata::text))
    returning id`,
    [
      id,
      passwordHash ?? null,
      isConfirmed ?? false,
      provider ?? null,
      JSON.stringify(metadata ?? {}),
      longestMetadata,
    ],
  );
  const account = await requireAccount(connection, "id", id);
  if (changed.length > 0) return account;
  throw new RequestError(
    422,
    "validation_failed",
    "Eso es demasiado para los datos de una cuenta.",
  );
}

/** Gives an account an address that has been proved. Whoever only began to sign up with it never showed that it was his. */
export async function changeAddress(
  connection: Connection,
  id: string,
  email: string,
): Promise<Account> {
  await connection.query("delete from auth.users where email = $1 and confirmed_at is null", [
    email,
  ]);
  await connection.query("update auth.users set email = $2, updated_at = now() where id = $1", [
    id,
    email,
  ]);
  return requireAccount(connection, "id", id);
}

async function requireAccount(connection: Connection, by: "id" | "email", value: string) {
  const account = await findAccount(connection, by, value);
  if (!account) throw new Error(`The account ${value} is gone.`);
  return account;
}

/** The account as the client library shows it. */
export const accountToUser = (account: Account) => ({
  id: account.id,
  aud: "authenticated",
  role: "authenticated",
  email: account.email,
  app_metadata: { provider: account.provider, providers: [account.provider] },
  user_metadata: account.metadata,
  identities: [{ id: account.id, user_id: account.id, provider: account.provider }],
  created_at: account.createdAt,
  ...(account.isConfirmed && { email_confirmed_at: account.createdAt }),
});
