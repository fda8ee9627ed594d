import { type BackendClient, backendClient } from "#core/device/backendClient";
import { readStoredJson, writeStored } from "#core/device/browserStorage";
import { isNetworkFailure } from "#core/device/networkFailure";
import { normalizeEmail } from "#core/emailRules";
import { signOutHosted } from "../session/hostedSession";
import { cloudOfflineText, serverTroubleText } from "../session/serverTrouble";
import {
  type AdminCodeState,
  afterWrongCode,
  codeLockText,
  isSixDigitCode,
  resendSecondsLeft,
  unusedAdminCode,
  wrongCodeText,
} from "./adminCodeRules";

// With a code from his e-mail a manager makes this device trusted for his account. Both functions answer the sentence
// to show when it didn't work, else null.

export async function sendAdminCode(
  email: string,
  now = Date.now(),
  client: Pick<BackendClient, "auth"> = backendClient,
): Promise<string | null> {
  const address = normalizeEmail(email);
  const state = readState(address);
  const secondsLeft = resendSecondsLeft(state.lastSentAt, now);
  if (secondsLeft > 0) return `Espere ${secondsLeft} s para pedir otro código.`;

  const options = { shouldCreateUser: false };
  const { error } = await client.auth.signInWithOtp({ email: address, options });
  if (error) {
    if (isNetworkFailure(error.message)) return cloudOfflineText;
    const refusal = refusals[error.code ?? ""];
    return refusal ?? "No se pudo enviar el código. Espere un minuto e intente de nuevo.";
  }
  writeState(address, { ...state, lastSentAt: now });
  return null;
}

/** Where waiting a minute wouldn't help. */
const refusals: Readonly<Record<string, string>> = {
  reauthentication_needed: "Vuelva y escriba otra vez su correo y contraseña.",
  email_provider_disabled:
    "Zelto no puede enviar correos todavía. Avise a quien administra la instalación.",
};

/** It was sent so recently that no other can be. */
export const isCodeOnItsWay = (email: string, now = Date.now()): boolean =>
  resendSecondsLeft(readState(normalizeEmail(email)).lastSentAt, now) > 0;

/** A code works once: trying it again would count as a wrong one. */
const usedCodeText = "Se cortó la conexión, y ese código ya no sirve. Pida otro.";

/** A right code opens the account's sign-in at the backend. */
export async function verifyAdminCode(
  email: string,
  code: string,
  now = Date.now(),
  client: Pick<BackendClient, "auth" | "rpc"> = backendClient,
): Promise<string | null> {
  const address = normalizeEmail(email);
  const token = code.trim();
  const state = readState(address);
  const locked = codeLockText(state, now);
  if (locked) return locked;
  if (!isSixDigitCode(token)) return "Escriba los 6 dígitos del código.";

  const { error } = await client.auth.verifyOtp({ email: address, token, type: "email" });
  if (error) {
    const trouble = serverTroubleText(error, cloudOfflineText);
    if (trouble) return trouble;
    const counted = afterWrongCode(state, now);
    writeState(address, counted);
    return wrongCodeText(counted, now);
  }

  const { error: refusal } = await client.rpc("confirm_admin_device_trust");
  if (refusal) {
    signOutHosted(client);
    return isNetworkFailure(refusal.message) ? usedCodeText : refusal.message;
  }
  writeState(address, unusedAdminCode);
  return null;
}

function readState(address: string): AdminCodeState {
  const { failures, lockedUntil, lastSentAt } = (readStates()[address] ?? {}) as Record<
    string,
    unknown
  >;
  return {
    failures: typeof failures === "number" ? failures : 0,
    lockedUntil: typeof lockedUntil === "number" ? lockedUntil : null,
    lastSentAt: typeof lastSentAt === "number" ? lastSentAt : null,
  };
}

const writeState = (address: string, state: AdminCodeState): void =>
  writeStored("localStorage", storageKey, JSON.stringify({ ...readStates(), [address]: state }));

function readStates(): Readonly<Record<string, unknown>> {
  const stored = readStoredJson(storageKey);
  const isObject = typeof stored === "object" && stored !== null && !Array.isArray(stored);
  return isObject ? (stored as Readonly<Record<string, unknown>>) : {};
}

const storageKey = "vendrix_admin_code_v1"; // already saved on devices
