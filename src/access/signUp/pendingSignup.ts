import type { ConsentSelection } from "#admin/legal/consents";
import { readStoredJson, removeStored, writeStored } from "#core/device/browserStorage";
import type { SignupForm, SignupPerson } from "./signupRules";

/** What somebody filled in before the code went out to his e-mail. His password is kept nowhere. */
export interface PendingSignup {
  readonly person: SignupPerson;
  readonly email: string;
  readonly consents: ConsentSelection;
  readonly sentAt: number;
}

const storageKey = "zelto_signup_pending";
const codeValidMs = 60 * 60_000;
const personFields = ["firstName", "lastName", "phone", "company", "businessType"] as const;

// Phones often start the page anew after a look at the e-mail: with this, the step that asks for the code stays.

export function savePendingSignup(form: SignupForm, consents: ConsentSelection): void {
  const { password: _secret, email, ...person } = form;
  const pending: PendingSignup = { person, email, consents, sentAt: Date.now() };
  writeStored("localStorage", storageKey, JSON.stringify(pending));
}

export const forgetPendingSignup = (): void => removeStored("localStorage", storageKey);

export function readPendingSignup(now = Date.now()): PendingSignup | null {
  const { person, email, consents, sentAt } = (readStoredJson(storageKey) ?? {}) as Partial<
    Record<string, unknown>
  >;
  const age = now - Number(sentAt);
  if (!(age >= 0 && age < codeValidMs) || typeof email !== "string") return null;
  const fields = (person ?? {}) as Partial<Record<string, unknown>>;
  if (!personFields.every((field) => typeof fields[field] === "string")) return null;
  return {
    person: fields as unknown as SignupPerson,
    email,
    consents: (consents ?? {}) as ConsentSelection,
    sentAt: Number(sentAt),
  };
}
