import { useEffect, useState } from "react";
import { backendClient } from "#core/device/backendClient";
import { signOutHosted } from "../session/hostedSession";

/** Why somebody has to set a password before anything else: he forgot his, or he was invited and has none yet. */
export type PasswordMode = "recovery" | "invite";

// Read when the page loads: the backend client takes the address's session and tidies it up.
const hashAtStart = globalThis.location?.hash ?? "";
const modeAtStart = passwordModeFromHash(hashAtStart);

export const expiredLinkText =
  "El enlace ya se usó o venció. Pide otro con “¿Olvidaste tu contraseña?”.";

let isLinkExpired = new URLSearchParams(hashAtStart.slice(1)).get("error_code") === "otp_expired";
let isPasswordNew = false;

/** How it ended with the link of somebody's e-mail, for the sign-in form; told once. */
export function takeLinkOutcome() {
  const outcome = {
    problem: isLinkExpired ? expiredLinkText : null,
    goodNews: isPasswordNew ? "Tu contraseña nueva está guardada. Entra con ella." : null,
  };
  isLinkExpired = false;
  isPasswordNew = false;
  return outcome;
}

export function notePasswordSaved(): void {
  isPasswordNew = true;
}

export function usePasswordMode() {
  const [mode, setMode] = useState(modeAtStart);

  useEffect(() => {
    const { data } = backendClient.auth.onAuthStateChange((event, session) => {
      if (event === "PASSWORD_RECOVERY") setMode("recovery");
      else if (session?.user.user_metadata.password_pending === true) setMode("invite");
    });
    return () => data.subscription.unsubscribe();
  }, []);

  /** The person signs in anew, with the new password. */
  function finish(): void {
    signOutHosted();
    history.replaceState(history.state, "", location.pathname);
    setMode(null);
  }

  return { mode, finish };
}

export function passwordModeFromHash(hash: string): PasswordMode | null {
  if (hash.includes("type=recovery")) return "recovery";
  return hash.includes("type=invite") ? "invite" : null;
}
