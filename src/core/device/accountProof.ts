/**
 * Lets the signed-in person show by a code from her e-mail that the account is hers. Answers why she didn't, or null: then
 * the backend is asked again.
 */
export type ProveAccount = () => Promise<string | null>;

/** The backend's sentence where a password alone isn't enough. */
export const codeNeededText = "Confirme que es usted con un código de su correo.";

let prove: ProveAccount = async () => codeNeededText;

/** The screen that asks for the code comes later than this client. */
export function proveAccountBy(way: ProveAccount): void {
  prove = way;
}

export const proveAccount: ProveAccount = () => prove();
