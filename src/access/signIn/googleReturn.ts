import { type BackendClient, backendClient } from "#core/device/backendClient";
import { markGoogleSignInStarted } from "#core/device/googleSignIn";
import { isNetworkFailure } from "#core/device/networkFailure";

/** What somebody wanted from Google: to sign in, or to create a business. */
export type GoogleIntent = "login" | "registro";

/** Leaves for Google's page. Answers why it couldn't, or null. */
export async function startGoogleSignIn(
  intent: GoogleIntent,
  client: Pick<BackendClient, "auth"> = backendClient,
): Promise<string | null> {
  markGoogleSignInStarted();
  const redirectTo = `${location.origin}/?google=${intent}`;
  const { error } = await client.auth.signInWithOAuth({
    provider: "google",
    options: { redirectTo },
  });
  if (!error) return null;
  return isNetworkFailure(error.message)
    ? "Sin conexión con la nube. Intenta de nuevo."
    : "No se pudo abrir Google. Intenta de nuevo.";
}

export function readGoogleIntent(search: string): GoogleIntent | null {
  const intent = new URLSearchParams(search).get("google");
  return intent === "login" || intent === "registro" ? intent : null;
}

/** Takes a parameter out of the page's address without a new step in its history. */
export function dropAddressParameter(name: string): void {
  const address = new URL(location.href);
  address.searchParams.delete(name);
  history.replaceState(history.state, "", address);
}
