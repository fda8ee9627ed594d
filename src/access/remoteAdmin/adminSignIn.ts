import type { TenantId } from "#core/db/records/ids";
import type { User } from "#core/db/records/user";
import type { TenantInvite } from "../invites/tenantInvites";

/** How a manager's attempt to enter his business from any device ended. */
export type AdminSignIn =
  | { readonly kind: "ENTERED"; readonly user: User; readonly tenantId: TenantId }
  /** A code is on its way to his e-mail. */
  | { readonly kind: "CODE_REQUIRED" }
  /** He must answer these first. */
  | { readonly kind: "INVITED"; readonly invites: readonly TenantInvite[] }
  /** The account is right, but it belongs to no business: it stays signed in at the backend to create one. */
  | { readonly kind: "NO_BUSINESS"; readonly error: string }
  /** UNANSWERED: the backend didn't get to judge e-mail and password. */
  | { readonly kind: "BAD_CREDENTIALS" | "UNANSWERED" | "FAILED"; readonly error: string };

export const offlineFailure = {
  kind: "UNANSWERED",
  error: "Se necesita internet para entrar como administrador en este equipo.",
} as const;
