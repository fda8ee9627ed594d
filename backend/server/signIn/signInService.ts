import { randomUUID } from "node:crypto";
import { type Origin, placeOf } from "../addresses";
import type { Connection, Database } from "../database/database";
import type { Mail, Mailer } from "../mail/mailer";
import type { Servers } from "../servers";
import { runWithServerRights, type SignedInCaller } from "../tables/caller";
import { RequestError } from "../tables/requestError";
import {
  type Account,
  accountToUser,
  changeAccount,
  changeAddress,
  ensureAccount,
  findAccount,
} from "./accounts";
import {
  type Attempt,
  AttemptLimits,
  codeLimits,
  mailLimits,
  passwordLimits,
} from "./attemptLimits";
import { OwnDevices } from "./ownDevices";
import type { PasswordQueue } from "./passwordQueue";
import { hashPassword, verifyPassword } from "./passwords";
import type { SessionAnswer, Sessions } from "./sessions";
import { type CodeKind, codeSecret, type LinkKind, type SignInCodes } from "./signInCodes";
import { codeMail, knownAddressMail, linkMail } from "./signInMails";

/** Accounts of managers: e-mail and password, and codes and links that prove the address. */
export class SignInService {
  private readonly passwordTries = new AttemptLimits(passwordLimits);
  private readonly codeTries = new AttemptLimits(codeLimits);
  private readonly mailsSent = new AttemptLimits(mailLimits);
  private readonly ownDevices: OwnDevices;

  constructor(
    private readonly database: Database,
    private readonly sessions: Sessions,
    private readonly codes: SignInCodes,
    /** Null where e-mails go nowhere. */
    private readonly mailer: Mailer | null,
    private readonly queue: PasswordQueue,
    servers: Servers,
  ) {
    this.ownDevices = new OwnDevices(database, servers);
    this.passwordTries.shareWith(servers, "passwords");
    this.codeTries.shareWith(servers, "codes");
    this.mailsSent.shareWith(servers, "mails");
  }

  get sendsMails(): boolean {
    return this.mailer !== null;
  }

  /**
   * Starts a sign-up. Only the e-mail tells whether the address has an account already: who asks may be a stranger. So
   * the password only has to be long enough, and is set once the code has come back.
   */
  async signUp(email: string, password: string, origin: Origin) {
    requireLongEnough(password);
    const attempt = await this.attemptOf(email, origin);
    const send = this.countMail(attempt);
    const account = await ensureAccount(this.database, email);
    await send(
      account.isConfirmed ? knownAddressMail(email) : await this.newCode("signup", attempt),
    );
    return accountToUser(newcomer(email));
  }

  async resendSignUpCode(email: string, origin: Origin): Promise<void> {
    const attempt = await this.attemptOf(email, origin);
    const send = this.countMail(attempt);
    const account = await findAccount(this.database, "email", email);
    if (account && !account.isConfirmed) await send(await this.newCode("signup", attempt));
  }

  /** Sends a code to sign in with where the right password was typed: it never opens an account alone. */
  async sendSignInCode(email: string, origin: Origin): Promise<void> {
    const isKnown =
      this.ownDevices.hasProved(email, origin) || (await this.sessions.isSignedIn(email, origin));
    if (!isKnown) {
      const message = "Vuelva y escriba otra vez su correo y contraseña.";
      throw new RequestError(403, "reauthentication_needed", message);
    }
    const attempt = await this.attemptOf(email, origin);
    const send = this.countMail(attempt);
    await send(await this.newCode("email", attempt));
  }

  async verifyCode(
    kind: "signup" | "email",
    email: string,
    code: string,
    origin: Origin,
  ): Promise<SessionAnswer> {
    const attempt = await this.attemptOf(email, origin);
    const secret = codeSecret(email, code, placeOf(attempt));
    const account = await this.codeTries.attempt(attempt, () => this.confirm(kind, secret));
    return this.sessions.open(account ?? refuseCode(), "otp", origin);
  }

  /**
   * Sends the link that opens the screen for a new password; `toLink` makes its address. Whoever never opened his
   * invitation gets that once more.
   */
  async sendRecoveryLink(
    email: string,
    toLink: (kind: LinkKind, secret: string) => string,
    origin: Origin,
  ): Promise<void> {
    const send = this.countMail(await this.attemptOf(email, origin));
    const account = await findAccount(this.database, "email", email);
    const isInvited = account?.metadata.password_pending === true;
    if (!account?.isConfirmed && !isInvited) return;
    const kind = account?.isConfirmed ? "recovery" : "invite";
    const secret = await this.codes.issueLink(this.database, kind, email);
    await send(linkMail(kind, email, toLink(kind, secret)));
  }

  /** Creates an account that still has to choose its password. The mail has the link to do so. */
  async newPasswordMail(email: string, toLink: (secret: string) => string): Promise<Mail> {
    const { id } = await ensureAccount(this.database, email);
    await changeAccount(this.database, id, { metadata: { password_pending: true } });
    const secret = await this.codes.issueLink(this.database, "invite", email);
    return linkMail("invite", email, toLink(secret));
  }

  /** The session that a link of an e-mail opens, or undefined when the link is used up or too old. */
  async openLink(
    kind: "recovery" | "invite",
    secret: string,
    origin: Origin,
  ): Promise<SessionAnswer | undefined> {
    const account = await this.confirm(kind, secret);
    return account && this.sessions.open(account, "otp", origin);
  }

  async signInWithPassword(
    email: string,
    password: string,
    origin: Origin,
  ): Promise<SessionAnswer> {
    const account = await this.checkPassword(email, password, origin);
    return this.sessions.open(account, "password", origin);
  }

  /** The account that e-mail and password belong to; refuses after too many wrong ones. */
  async checkPassword(email: string, password: string, origin: Origin): Promise<Account> {
    const attempt = await this.attemptOf(email, origin);
    const account = await this.passwordTries.attempt(attempt, async () => {
      const found = await findAccount(this.database, "email", email);
      const isRight = await this.queue.run(attempt, () =>
        verifyPassword(password, found?.passwordHash ?? null),
      );
      return isRight ? found : undefined;
    });
    if (!account) {
      throw new RequestError(400, "invalid_credentials", "Correo o contraseña incorrectos.");
    }
    this.ownDevices.noteRightPassword(email, origin);
    return account;
  }

  /** Trusts that Google has checked the address: only the stand-in page of development calls this. */
  async signInWithGoogle(email: string, fullName: string, origin: Origin): Promise<SessionAnswer> {
    const { id } = await ensureAccount(this.database, email);
    const account = await changeAccount(this.database, id, {
      isConfirmed: true,
      provider: "google",
      metadata: { full_name: fullName },
    });
    return this.sessions.open(account, "oauth", origin);
  }

  /**
   * Changes the own password, which ends the account's other sessions, or its metadata, which can make people choose a
   * password.
   */
  async update(
    caller: SignedInCaller,
    changes: { password?: string; data?: object },
    origin: Origin,
  ) {
    const { id, email } = await this.requireProvedAccount(caller);
    const { password, data = {} } = changes;
    if (password === undefined) {
      return accountToUser(await changeAccount(this.database, id, { metadata: data }));
    }
    requireLongEnough(password);
    const attempt = await this.attemptOf(email, origin);
    const passwordHash = await this.queue.run(attempt, () => hashPassword(password));
    const account = await changeAccount(this.database, id, { passwordHash, metadata: data });
    await this.sessions.close(caller.claims, "others");
    this.ownDevices.forgetPasswords(email);
    return accountToUser(account);
  }

  /** Sends a code to the address that the own account is to have. It stays as it is until the code comes back. */
  async sendNewAddressCode(caller: SignedInCaller, address: string, origin: Origin) {
    const account = await this.requireProvedAccount(caller);
    const attempt = await this.attemptOf(address, origin);
    const send = this.countMail(attempt);
    await requireFreeAddress(this.database, account, address);
    const place = placeOf(attempt);
    const code = await this.codes.issueCode(
      this.database,
      "email_change",
      address,
      place,
      account.email,
    );
    await send(codeMail("email_change", address, code));
    return { ...accountToUser(account), new_email: address };
  }

  /** The account for which the code was sent has the address from now on, and so has all that it manages. */
  async takeNewAddress(address: string, code: string, origin: Origin): Promise<SessionAnswer> {
    const attempt = await this.attemptOf(address, origin);
    const secret = codeSecret(address, code, placeOf(attempt));
    const account = await this.codeTries.attempt(attempt, () =>
      this.database.transaction(async (connection) => {
        const former = await this.codes.redeem(connection, "email_change", secret);
        const owner = former && (await findAccount(connection, "email", former));
        if (!owner) return undefined;
        await requireFreeAddress(connection, owner, address);
        return changeAddress(connection, owner.id, address);
      }),
    );
    return this.sessions.open(account ?? refuseCode(), "otp", origin);
  }

  /** Whoever only knows the password would take the account away. */
  private async requireProvedAccount(caller: SignedInCaller): Promise<Account> {
    const account = await this.sessions.requireAccount(caller.claims);
    const [session] = await runWithServerRights(this.database, caller, (connection) =>
      connection.query<{ isProved: boolean }>('select private.is_session_proved() as "isProved"'),
    );
    if (session?.isProved) return account;
    const message = "Pide un enlace con “¿Olvidaste tu contraseña?” para elegir otra.";
    throw new RequestError(403, "reauthentication_needed", message);
  }

  async attemptOf(email: string, origin: Origin): Promise<Attempt> {
    return { email, ...origin, standing: await this.ownDevices.standingOf(email, origin) };
  }

  /** Refuses before anything is done for an e-mail that can't be sent, or is one too many. Answers how to send it. */
  countMail(attempt: Attempt): (mail: Mail) => Promise<void> {
    const { mailer } = this;
    if (!mailer) throw noMails();
    this.mailsSent.count(attempt);
    return (mail) => mailer.send(mail);
  }

  private async newCode(kind: "signup" | "email", attempt: Attempt): Promise<Mail> {
    const { email } = attempt;
    const code = await this.codes.issueCode(this.database, kind, email, placeOf(attempt));
    return codeMail(kind, email, code);
  }

  private confirm(kind: CodeKind, secret: string) {
    return this.database.transaction(async (connection): Promise<Account | undefined> => {
      const email = await this.codes.redeem(connection, kind, secret);
      if (!email) return undefined;
      const { id } = await ensureAccount(connection, email);
      return changeAccount(connection, id, { isConfirmed: true });
    });
  }
}

/** What a sign-up answers for every address. */
const newcomer = (email: string): Account => ({
  id: randomUUID(),
  email,
  passwordHash: null,
  isConfirmed: false,
  provider: "email",
  metadata: {},
  createdAt: new Date().toISOString(),
});

function refuseCode(): never {
  throw new RequestError(403, "otp_expired", "El código es incorrecto o venció. Pide otro.");
}

async function requireFreeAddress(
  connection: Connection,
  { id, email }: Account,
  address: string,
): Promise<void> {
  const other = await findAccount(connection, "email", address);
  if (other?.isConfirmed) {
    throw new RequestError(422, "email_exists", "Ese correo ya tiene una cuenta. Use otro.");
  }
  await connection.query("select private.check_new_address($1, $2, $3)", [id, email, address]);
}

function requireLongEnough(password: string): void {
  if (password.length < 8) {
    throw new RequestError(422, "weak_password", "La contraseña necesita al menos 8 caracteres.");
  }
}

const noMails = () =>
  new RequestError(
    422,
    "email_provider_disabled",
    "Zelto no puede enviar correos todavía. Avise a quien administra la instalación.",
  );
