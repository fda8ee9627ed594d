import { normalizeEmail } from "#core/emailRules";

interface Credentials {
  readonly email: string;
  readonly password: string;
}

// In memory only: with them the person who asked for access is signed in as soon as it is granted.
let remembered: Credentials | null = null;

export function rememberCredentials(email: string, password: string): void {
  remembered = { email: normalizeEmail(email), password };
}

export const rememberedCredentials = (): Credentials | null => remembered;

export function forgetCredentials(): void {
  remembered = null;
}

/** Gives them out once. */
export function takeCredentials(): Credentials | null {
  const taken = remembered;
  forgetCredentials();
  return taken;
}
