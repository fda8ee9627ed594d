import { isManagerRole } from "#admin/staff/roleRules";
import { SignInUserService } from "#admin/staff/signInUserService";
import { letsStaffIn } from "#app/host/nativeHost";
import { type Answer, failed } from "#core/answer";
import { type LocalDatabase, localDb } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import type { Tenant } from "#core/db/records/tenant";
import type { User } from "#core/db/records/user";
import {
  type BackendClient,
  backendAnonKey,
  backendClient,
  backendUrl,
  deviceFetch,
} from "#core/device/backendClient";
import { connectBackend } from "#core/device/connectBackend";
import { isWaiterDevice, readDeviceState } from "#core/device/deviceState";
import { checkLockout, clearLockout, lockoutKey, recordFailedAttempt } from "#core/device/lockout";
import { needsRehash, randomDigits, verifyPassword } from "#core/device/passwordHash";
import { normalizeEmail } from "#core/emailRules";
import { approvedDeviceTenantFor } from "../deviceState/deviceStore";
import {
  canOperateStore,
  otherBusinessText,
  sameStoreGroup,
} from "../deviceState/storeAccessRules";
import { signOutHosted } from "../session/hostedSession";
import { serverTroubleText } from "../session/serverTrouble";
import { waiterDeviceText } from "../terminals/cajaBlockedRules";
import { linkTenantAnalytics } from "./analyticsLink";
import { cashierAppText } from "./cashierAppText";

export type PasswordLogin = Answer<
  User,
  {
    /** Nobody of this device's business: he may be somebody of another. */
    readonly isOtherBusiness?: true;
  }
>;

type SignInClient = Pick<BackendClient, "auth" | "rpc">;

export const wrongCredentialsText = "Correo o contraseña incorrectos.";
export const notHereYetText =
  "Tu cuenta todavía no llega a este equipo. Déjalo con internet un momento y vuelve a pulsar Iniciar Sesión.";
const lockedStart = "Demasiados";
const wrongPasswordText = "Contraseña incorrecta. Intente nuevamente.";
const managerOfflineText =
  "Error de conexión. Los administradores necesitan internet para iniciar sesión.";
const uncheckedText =
  "Error de conexión. Este equipo no conoce esa contraseña, y sin internet no puede comprobarla.";

/** How long a cashier waits for the backend where this device can judge a password itself. */
const patienceMs = 2_000;

/** Signs people in on a device that works for their business. Managers need the network, nobody else does. */
export class SignInService {
  private readonly users: SignInUserService;

  constructor(
    private readonly db: LocalDatabase = localDb,
    private readonly client: SignInClient = backendClient,
    /** Asks the backend about a password and leaves this device's own sign-in there as it is. */
    private readonly checkingClient: () => SignInClient = passwordCheckClient,
    private readonly letsIn: typeof letsStaffIn = letsStaffIn,
    private readonly lookForNews: () => Promise<void> = askOtherDevices,
  ) {
    this.users = new SignInUserService(db);
  }

  async loginWithPassword(
    email: string,
    password: string,
    deviceTenantId: TenantId | null,
  ): Promise<PasswordLogin> {
    let found = await this.identify(email, password, deviceTenantId);
    if (found.locked || found.problem) {
      // An administrator may have hired her, or changed her password, a moment ago.
      await this.lookForNews();
      found = await this.identify(email, password, deviceTenantId);
    }
    const { user, stores, key, locked } = found;
    if (locked) return failed(locked);
    // Whoever runs the platform is at home in no shop: on its tills she enters from afar, with all that this asks of her.
    if (!user || user.role === "SUPERADMIN") {
      return { ...failed(wrongCredentialsText), isOtherBusiness: true };
    }
    const isManager = isManagerRole(user.role);
    if (!isManager && !this.letsIn(user.role === "WAITER")) return failed(cashierAppText);

    const problem = isManager
      ? await checkHostedPassword(this.client, user.email, password)
      : found.problem;
    if (problem)
      return failed(problem.isWrong ? await this.countFailure(key, problem.text) : problem.text);
    await clearLockout(key, this.db);

    const storeId = approvedDeviceTenantFor(user, stores) ?? deviceTenantId;
    if (!canOperateStore(user, storeId, stores)) {
      if (isManager) signOutHosted(this.client);
      return { ...failed(otherBusinessText), isOtherBusiness: true };
    }
    if (user.role === "ADMIN") void linkTenantAnalytics(user.tenantId, undefined, this.client);
    const isRenewed = isManager || needsRehash(user.salt);
    return { ok: true, value: isRenewed ? await this.users.renewHash(user, password) : user };
  }

  /**
   * Is this the person's password? A manager's is asked of the backend, and without connection this device counts, if it
   * knows it. Fails with a sentence when it can't be told now: after too many wrong ones, or by nobody.
   */
  async verifyAdminPassword(password: string, user: User): Promise<boolean> {
    if (!password) return false;
    const refusal = await this.refuseWrongPassword(password, user);
    if (refusal?.startsWith(lockedStart)) throw new Error(refusal);
    return refusal === null;
  }

  /** The same for a form that asks for nothing else: it fails also when the password is wrong, with the tries left. */
  async requirePassword(password: string, user: User): Promise<void> {
    const refusal = await this.refuseWrongPassword(password, user);
    if (refusal) throw new Error(refusal);
  }

  /** As above, but always asked of the backend: this device may still know an old password. */
  async requireHostedPassword(password: string, user: User): Promise<void> {
    const refusal = await this.refuseWrongPassword(password, user, async () => false);
    if (refusal?.startsWith(lockedStart)) throw new Error(refusal);
    if (refusal) throw new Error("Contraseña incorrecta. No se hizo ningun cambio.");
  }

  /** Null when it is right. */
  private async refuseWrongPassword(
    password: string,
    user: User,
    isKnownHere = verifyPassword,
  ): Promise<string | null> {
    const key = loginKey(user.email, user);
    const locked = await checkLockout(key, Date.now(), this.db);
    if (locked) throw new Error(locked);

    const isKnown = await isKnownHere(password, user);
    const problem = await this.judge(password, user, isKnown);
    if (problem && !problem.isWrong) throw new Error(problem.text);
    if (problem) return recordFailedAttempt(key, Date.now(), this.db);
    if (!isKnown && !isWaiterDevice()) await this.users.renewHash(user, password);
    await clearLockout(key, this.db);
    return null;
  }

  private async judge(password: string, user: User, isKnown: boolean): Promise<Problem | null> {
    const isBackends = isManagerRole(user.role) && Boolean(user.email);
    if (!isBackends) return isKnown ? null : { text: wrongPasswordText, isWrong: true };
    return isKnown ? this.findNews(password, user) : this.askBackend(password, user);
  }

  /** Null when the backend takes it. The till's own sign-in stays as it is. */
  private async askBackend(password: string, { email }: User): Promise<Problem | null> {
    const client = this.checkingClient();
    const problem = await checkHostedPassword(client, email, password, uncheckedText);
    if (!problem) await client.auth.signOut({ scope: "local" }).catch(() => {});
    return problem;
  }

  /** A password that this device knows may have been changed elsewhere, because somebody had learned it. */
  private async findNews(password: string, user: User): Promise<Problem | null> {
    const asking = this.askBackend(password, user).then((problem) =>
      problem?.isWrong ? problem : null,
    );
    // Then it is known no more, also without connection, and however late the answer comes.
    const forgetting = asking.then(
      (problem) => problem && this.users.renewHash(user, randomDigits(32)),
      () => null,
    );
    // A slow computer needs longer than this for the hash alone.
    const patience = new Promise<null>((resolve) => setTimeout(resolve, patienceMs, null));
    const problem = await Promise.race([asking, patience]);
    if (problem) await forgetting;
    return problem;
  }

  /** Counts a wrong password for an address that nobody here has. Answers the sentence to show. */
  loginFailureText(email: string): Promise<string> {
    return this.countFailure(loginKey(email), wrongCredentialsText);
  }

  clearLoginLockout(email: string): Promise<void> {
    return clearLockout(loginKey(email), this.db);
  }

  /** Somebody without an account of the backend, as far as this device knows: no e-mail brings a new password. */
  async isOnlyStaff(email: string): Promise<boolean> {
    const people = await this.users.getUsersByEmail(email);
    return people.length > 0 && !people.some(({ role }) => isManagerRole(role));
  }

  /** Has this person arrived, as somebody of the store's business, and with all that he signs in by? */
  async isStaffHere(email: string, storeId: TenantId): Promise<boolean> {
    const people = await this.users.getUsersByEmail(email);
    const stores = await this.db.tenants.toArray();
    const person = people.find(({ tenantId }) => sameStoreGroup(tenantId, storeId, stores));
    if (!person) return false;
    const isWhole = Boolean(person.passwordHash) || !isWaiterDevice();
    return isWhole || (await this.whyNotOnThisPhone(person)) !== notHereYetText;
  }

  /** Who this is by what this device knows. A manager's password is the backend's to judge. */
  private async identify(email: string, password: string, deviceTenantId: TenantId | null) {
    const stores = await this.db.tenants.toArray();
    const user = await this.findUser(email, deviceTenantId, stores);
    const key = loginKey(email, user);
    const locked = await checkLockout(key, Date.now(), this.db);
    const problem = locked ? null : await this.findProblem(password, user);
    return { user, stores, key, locked, problem };
  }

  private async findProblem(password: string, user: User | undefined): Promise<Problem | null> {
    if (user && (isManagerRole(user.role) || (await verifyPassword(password, user)))) return null;
    return user && !user.passwordHash && isWaiterDevice()
      ? { text: await this.whyNotOnThisPhone(user), isWrong: false }
      : { text: wrongPasswordText, isWrong: true };
  }

  /** A waiter's phone gets its own waiter's password alone, and a device of all waiters gets no cashier's. */
  private async whyNotOnThisPhone(user: User): Promise<string> {
    if (user.role !== "WAITER") return waiterDeviceText;
    const ownerId = readDeviceState()?.waiterUserId;
    if (ownerId === null || ownerId === user.id) return notHereYetText;
    const owner = ownerId && (await this.users.getUserById(ownerId));
    return `Este teléfono es de ${owner ? owner.name : "otro mesero"}. Si ahora lo usas tú, pide a un administrador que lo desactive en Terminales & Cajas y entra de nuevo.`;
  }

  /** One person can work for several businesses: the device's own counts first. */
  private async findUser(
    email: string,
    deviceTenantId: TenantId | null,
    stores: readonly Tenant[],
  ): Promise<User | undefined> {
    const people = await this.users.getUsersByEmail(email);
    const ownStoreId = deviceTenantId ?? "";
    return (
      people.find((person) => sameStoreGroup(person.tenantId, ownStoreId, stores)) ??
      people.find((person) => approvedDeviceTenantFor(person, stores)) ??
      people[0]
    );
  }

  /** The sentence that was given, unless this was one try too many. */
  private async countFailure(key: string, text: string): Promise<string> {
    const message = await recordFailedAttempt(key, Date.now(), this.db);
    return message.startsWith(lockedStart) ? message : text;
  }
}

/**
 * What wrong passwords are counted by. Whoever gets a new one from an administrator has all tries again; a manager's is
 * the backend's, and this device doesn't hear of it.
 */
const loginKey = (email: string, user?: User): string =>
  lockoutKey("login", user?.salt && !isManagerRole(user.role) ? `${email}:${user.salt}` : email);

interface Problem {
  readonly text: string;
  /** The password is wrong: it counts towards the lock. */
  readonly isWrong: boolean;
}

async function checkHostedPassword(
  client: SignInClient,
  address: string,
  password: string,
  offlineText = managerOfflineText,
): Promise<Problem | null> {
  const email = normalizeEmail(address);
  const { error } = await client.auth.signInWithPassword({ email, password });
  if (!error) return null;
  const trouble = serverTroubleText(error, offlineText);
  return { text: trouble ?? wrongCredentialsText, isWrong: trouble === null };
}

/** Its code comes after the sign-in form. Where it can't be fetched, no news could be either. */
const askOtherDevices = (): Promise<void> =>
  import("#core/sync/syncManager").then(
    ({ syncManager }) => syncManager.lookForNews(5_000),
    () => {},
  );

let checking: BackendClient | null = null;

function passwordCheckClient(): BackendClient {
  checking ??= connectBackend(backendUrl, backendAnonKey, {
    fetch: deviceFetch,
    auth: {
      storageKey: "zelto-password-check",
      persistSession: false,
      autoRefreshToken: false,
      detectSessionInUrl: false,
    },
  });
  return checking;
}

export const signInService = new SignInService();
