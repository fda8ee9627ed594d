import { type BackendClient, backendClient, sessionStorageKey } from "#core/device/backendClient";
import { readStoredJson, removeStored } from "#core/device/browserStorage";
import { normalizeEmail } from "#core/emailRules";

// The sign-in that managers have at the backend. Offline the client answers that there is none as soon as the access
// token has run out, so whether somebody is signed in is read from what it stored.

/** The address of the manager whom the backend client keeps signed in, or null. */
export function hostedEmail(): string | null {
  const email = readSession().user?.email;
  return typeof email === "string" ? normalizeEmail(email) : null;
}

/**
 * Ends that sign-in on this device at once. The client's own way keeps it until the backend has answered: offline, a
 * manager's rights would stay with whoever uses the till next.
 */
export function signOutHosted(client: Pick<BackendClient, "auth"> = backendClient): void {
  const token = readSession().access_token;
  removeStored("localStorage", sessionStorageKey);
  if (typeof token === "string") client.auth.admin.signOut(token, "local").catch(() => {});
}

interface StoredSession {
  readonly access_token?: unknown;
  readonly user?: { readonly email?: unknown };
}

const readSession = (): StoredSession => (readStoredJson(sessionStorageKey) ?? {}) as StoredSession;
