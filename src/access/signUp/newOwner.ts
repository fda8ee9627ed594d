import { type BackendClient, backendClient } from "#core/device/backendClient";
import { normalizeEmail } from "#core/emailRules";

// What the gate asks before anybody fills in the sign-up.

/** Are new businesses welcome at the moment? Null when the backend couldn't be asked. */
export async function areNewBusinessesWelcome(): Promise<boolean | null> {
  const { data, error } = await backendClient.rpc("self_signup_open");
  return error ? null : data === true;
}

/** The account that a new business gets, and what is known of its owner. */
export interface AccountProfile {
  readonly userId: string;
  readonly email: string;
  readonly firstName: string;
  readonly lastName: string;
}

/** The signed-in account, with the name that it brought along. */
export async function accountProfile(
  client: Pick<BackendClient, "auth"> = backendClient,
): Promise<AccountProfile | null> {
  const { data } = await client.auth.getSession();
  const user = data.session?.user;
  if (!user?.email) return null;
  const metadata: Readonly<Record<string, unknown>> = user.user_metadata;
  const [first = "", ...others] = text(metadata.full_name || metadata.name).split(/\s+/);
  return {
    userId: user.id,
    email: normalizeEmail(user.email),
    firstName: text(metadata.given_name) || first,
    lastName: text(metadata.family_name) || others.join(" "),
  };
}

const text = (value: unknown): string => (typeof value === "string" ? value.trim() : "");
