import type { User } from "#core/db/records/user";
import { normalizeEmail } from "#core/emailRules";
import { isManagerRole } from "./roleRules";

type Person = Pick<User, "role" | "email">;

/** Managers enter with an account of the backend, from any device. */
export const canReceiveAccessEmail = ({ role, email }: Person): boolean =>
  isManagerRole(role) && role !== "SUPERADMIN" && Boolean(email);

/**
 * Does saving send the person an access? Whoever becomes a manager, or is one under another address from now on, can't
 * sign in without.
 */
export const getsAccessOnSaving = (person: Person | null, saved: Person): boolean =>
  canReceiveAccessEmail(saved) &&
  (!person ||
    !isManagerRole(person.role) ||
    normalizeEmail(person.email) !== normalizeEmail(saved.email));

export const accessInvitationText = (email: string): string =>
  `Se envió una invitación a ${email}. Quedará vinculado a este negocio cuando la acepte al entrar.`;
