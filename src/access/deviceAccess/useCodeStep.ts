import { useState } from "react";
import { errorMessage } from "#app/widgets/errorMessage";
import { readStoredJson, removeStored, writeStored } from "#core/device/browserStorage";
import { normalizeEmail } from "#core/emailRules";

/** What the gate does with a manager's code. Both answer the sentence to show, or null when it worked. */
export interface AdminCodeHandlers {
  /** Calls `onAccepted` once the code was right: he may still not get in. */
  readonly verify: (email: string, code: string, onAccepted: () => void) => Promise<string | null>;
  readonly resend: (email: string) => Promise<string | null>;
}

export type CodeStep = ReturnType<typeof useCodeStep>;

const storageKey = "zelto_admin_code_step";
const codeValidMs = 15 * 60_000;

/**
 * The step in which a manager types the code from his e-mail. It outlives the page: phones often start it anew after a
 * look at the e-mail.
 */
export function useCodeStep(adminCode: AdminCodeHandlers) {
  const [email, setEmail] = useState(readCodeEmail);
  const [notice, setNotice] = useState<string | null>(null);

  function end(text: string | null): void {
    forgetCodeEmail();
    setEmail(null);
    setNotice(text);
  }

  return {
    /** The address to which the code is on its way; null outside this step. */
    email,
    /** Why he has to sign in again after it. */
    notice,
    begin(address: string): void {
      const step = { email: normalizeEmail(address), sentAt: Date.now() };
      writeStored("localStorage", storageKey, JSON.stringify(step));
      setEmail(step.email);
      setNotice(null);
    },
    goBack: () => end(null),
    async verify(code: string): Promise<string | null> {
      let isAccepted = false;
      const accept = () => {
        isAccepted = true;
        forgetCodeEmail(); // the page can be closed while the business is being downloaded
      };
      const problem = await adminCode.verify(email ?? "", code, accept).catch(errorMessage);
      if (problem === null || !isAccepted) return problem;
      end("Este equipo ya es de confianza: entra otra vez con tu contraseña.");
      return null;
    },
    resend: () => adminCode.resend(email ?? ""),
  };
}

const forgetCodeEmail = (): void => removeStored("localStorage", storageKey);

function readCodeEmail(): string | null {
  const stored = (readStoredJson(storageKey) ?? {}) as Partial<Record<string, unknown>>;
  const age = Date.now() - Number(stored.sentAt);
  return typeof stored.email === "string" && age >= 0 && age < codeValidMs ? stored.email : null;
}
