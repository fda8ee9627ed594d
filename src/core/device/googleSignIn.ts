import { readStored, removeStored, writeStored } from "./browserStorage";

const startedKey = "zelto_google_pending";
const validForMs = 600_000;

// Read when the page loads, before anything changes its address or starts another sign-in.
const startedAt = takeStartTime();
const { search: startSearch, hash: startHash } =
  typeof location === "undefined" ? { search: "", hash: "" } : location;

/** Call it just before the page leaves for Google's sign-in. */
export const markGoogleSignInStarted = (): void =>
  writeStored("sessionStorage", startedKey, String(Date.now()));

/**
 * May the session that the page address carries be used? Recovery and invitation links always; the tokens of a Google
 * sign-in only when this window started it: a link from a stranger must not sign anybody in.
 */
export function acceptsSessionFromAddress(
  address: URL,
  params: Readonly<Record<string, string>>,
): boolean {
  const { access_token, refresh_token, type } = params;
  const isAnswer = access_token || params.error || params.error_description || params.error_code;
  if (!isAnswer) return false;
  if (!access_token && !refresh_token) return true;
  if (type === "recovery" || type === "invite") return true;

  const purposes = [address.search, startSearch].map((query) =>
    new URLSearchParams(query).get("google"),
  );
  const isGoogle = purposes.some((purpose) => purpose === "login" || purpose === "registro");
  return isGoogle && hasStartedHere();
}

/** Why Google's sign-in sent somebody back without a session, or null. A stranger's link can't say anything here. */
export const googleRefusal = (): string | null =>
  hasStartedHere() ? new URLSearchParams(startHash.slice(1)).get("error_description") : null;

function hasStartedHere(): boolean {
  const age = Date.now() - (startedAt ?? Number.NaN);
  return age >= 0 && age <= validForMs;
}

function takeStartTime(): number | null {
  const time = Number(readStored("sessionStorage", startedKey));
  removeStored("sessionStorage", startedKey);
  return Number.isFinite(time) && time > 0 ? time : null;
}
