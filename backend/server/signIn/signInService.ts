import type { Database } from "../database/database";
import type { Mailer } from "../mail/mailer";
import type { TokenClaims } from "../tables/caller";
import { RequestError } from "../tables/requestError";
import { type Account, accountToUser, changeAccount, ensureAccount, findAccount } from "./accounts";
import { AttemptLimiter, GuessLimiter } from "./attemptLimiter";
import { hashPassword, verifyPassword } from "./passwords";
import type { SessionAnswer, Sessions } from "./sessions";
import type { SignInCodes } from "./signInCodes";
import { codeMail, linkMail } from "./signInMails";

const minute = 60_000;
const hour = 60 * minute;

/** Accounts of managers: e-mail and password, and codes and links that prove the address. */
export class SignInService {
  private readonly wrongPasswords = new GuessLimiter(
    new AttemptLimiter(10, 5 * minute),
    new AttemptLimiter(100, hour),
  );
  private readonly wrongCodes = new GuessLimiter(
    new AttemptLimiter(10, 15 * minute),
    new AttemptLimiter(30, 24 * hour),
  );
  private readonly mailsSent = new AttemptLimiter(5, 10 * minute);

  constructor(
    private readonly database: Database,
    private readonly sessions: Sessions,
    private readonly codes: SignInCodes,
    private readonly mailer: Mailer,
  ) {}

  /** Starts a sign-up. An address that has an account already comes back without identities. */
  async signUp(email: string, password: string) {
    requireLongEnough(password);
    const passwordHash = await hashPassword(password);
    const account = await ensureAccount(this.database, email);
    if (account.isConfirmed) return { ...accountToUser(account), identities: [] };
    await this.sendCode("signup", email, passwordHash);
    return accountToUser(account);
  }

  async resendSignUpCode(email: string): Promise<void> {
    const passwordHash = await this.codes.pendingPassword(this.database, email);
    if (passwordHash) await this.sendCode("signup", email, passwordHash);
  }

  /** Sends a code to sign in with. Unknown addresses get none, and nobody learns which ones these are. */
  async sendSignInCode(email: string): Promise<void> {
    const account = await findAccount(this.database, "email", email);
    if (account?.isConfirmed) await this.sendCode("email", email, null);
  }

  async verifyCode(
    kind: "signup" | "email",
    email: string,
    code: string,
    from: string,
  ): Promise<SessionAnswer> {
    if (this.wrongCodes.isBlocked(email, from)) throw tooMany();
    const account = await this.confirm(kind, `${email} ${code}`);
    if (!account) {
      this.wrongCodes.count(email, from);
      throw new RequestError(403, "otp_expired", "El código es incorrecto o venció. Pide otro.");
    }
    this.wrongCodes.clear(email, from);
    return this.sessions.open(account, "otp");
  }

  /** Sends the link that opens the screen for a new password; `toLink` makes its address. */
  async sendRecoveryLink(email: string, toLink: (secret: string) => string): Promise<void> {
    const account = await findAccount(this.database, "email", email);
    if (!account?.isConfirmed) return;
    this.countMail(email);
    const secret = await this.codes.issueLink(this.database, "recovery", email);
    await this.mailer.send(linkMail("recovery", email, toLink(secret)));
  }

  /** Creates an account that still has to choose its password, and sends it the link to do so. */
  async invite(email: string, toLink: (secret: string) => string): Promise<void> {
    this.countMail(email);
    const { id } = await ensureAccount(this.database, email);
    await changeAccount(this.database, id, { metadata: { password_pending: true } });
    const secret = await this.codes.issueLink(this.database, "invite", email);
    await this.mailer.send(linkMail("invite", email, toLink(secret)));
  }

  /** The session that a link of an e-mail opens, or undefined when the link is used up or too old. */
  async openLink(kind: "recovery" | "invite", secret: string): Promise<SessionAnswer | undefined> {
    const account = await this.confirm(kind, secret);
    return account && this.sessions.open(account, "otp");
  }

  async signInWithPassword(email: string, password: string, from: string): Promise<SessionAnswer> {
    return this.sessions.open(await this.checkPassword(email, password, from), "password");
  }

  /** The account that e-mail and password belong to; refuses after too many wrong ones. */
  async checkPassword(email: string, password: string, from: string): Promise<Account> {
    if (this.wrongPasswords.isBlocked(email, from)) throw tooMany();
    const account = await findAccount(this.database, "email", email);
    if (!(await verifyPassword(password, account?.passwordHash ?? null)) || !account) {
      this.wrongPasswords.count(email, from);
      throw new RequestError(400, "invalid_credentials", "Correo o contraseña incorrectos.");
    }
    this.wrongPasswords.clear(email, from);
    return account;
  }

  /** Trusts that Google has checked the address: only the stand-in page of development calls this. */
  async signInWithGoogle(email: string, fullName: string): Promise<SessionAnswer> {
    const { id } = await ensureAccount(this.database, email);
    const account = await changeAccount(this.database, id, {
      isConfirmed: true,
      provider: "google",
      metadata: { full_name: fullName },
    });
    return this.sessions.open(account, "oauth");
  }

  /** Changes the own password, which ends the account's other sessions, or its metadata. */
  async update(claims: TokenClaims, changes: { password?: string; data?: object }) {
    const { id } = await this.sessions.requireAccount(claims);
    const { password, data = {} } = changes;
    if (password === undefined) {
      return accountToUser(await changeAccount(this.database, id, { metadata: data }));
    }
    requireLongEnough(password);
    const passwordHash = await hashPassword(password);
    const account = await changeAccount(this.database, id, { passwordHash, metadata: data });
    await this.sessions.close(claims, "others");
    return accountToUser(account);
  }

  private async sendCode(kind: "signup" | "email", email: string, passwordHash: string | null) {
    this.countMail(email);
    const code = await this.codes.issueCode(this.database, kind, email, passwordHash);
    await this.mailer.send(codeMail(kind, email, code));
  }

  private countMail(email: string): void {
    if (this.mailsSent.isBlocked(email)) throw tooMany();
    this.mailsSent.count(email);
  }

  private confirm(kind: "signup" | "email" | "recovery" | "invite", secret: string) {
    return this.database.transaction(async (connection): Promise<Account | undefined> => {
      const redeemed = await this.codes.redeem(connection, kind, secret);
      if (!redeemed) return undefined;
      const { id } = await ensureAccount(connection, redeemed.email);
      const { passwordHash } = redeemed;
      return changeAccount(connection, id, {
        isConfirmed: true,
        ...(passwordHash && { passwordHash, metadata: { password_pending: false } }),
      });
    });
  }
}

function requireLongEnough(password: string): void {
  if (password.length < 8) {
    throw new RequestError(422, "weak_password", "La contraseña necesita al menos 8 caracteres.");
  }
}

const tooMany = () =>
  new RequestError(429, "over_request_rate_limit", "Demasiados intentos. Espere unos minutos.");
