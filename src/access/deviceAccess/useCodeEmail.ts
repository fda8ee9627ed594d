import { useState } from "react";
import { readStoredJson, removeStored, writeStored } from "#core/device/browserStorage";

const storageKey = "zelto_admin_code_step";
const codeValidMs = 15 * 60_000;

/**
 * The address to which a manager's code is on its way, or null. It outlives the page: phones often start it anew after a
 * look at the e-mail.
 */
export function useCodeEmail() {
  const [codeEmail, setCodeEmail] = useState(readCodeEmail);
  function changeCodeEmail(email: string | null): void {
    if (email === null) forgetCodeEmail();
    else writeStored("localStorage", storageKey, JSON.stringify({ email, sentAt: Date.now() }));
    setCodeEmail(email);
  }
  return [codeEmail, changeCodeEmail] as const;
}

export const forgetCodeEmail = (): void => removeStored("localStorage", storageKey);

function readCodeEmail(): string | null {
  const stored = (readStoredJson(storageKey) ?? {}) as Partial<Record<string, unknown>>;
  const age = Date.now() - Number(stored.sentAt);
  return typeof stored.email === "string" && age >= 0 && age < codeValidMs ? stored.email : null;
}
