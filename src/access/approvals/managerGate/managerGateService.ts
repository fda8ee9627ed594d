import type { SignInService } from "#access/signIn/signInService";
import { isAdminUser, isManagerRole, isSamePerson } from "#admin/staff/roleRules";
import type { UserService } from "#admin/staff/userService";
import type { TenantId } from "#core/db/records/ids";
import type { Tenant } from "#core/db/records/tenant";
import type { User } from "#core/db/records/user";
import { checkLockout, lockoutKey } from "#core/device/lockout";

const maxFailures = 5;
const lockMs = 300_000;

export const gateLockedText = "Demasiados intentos. Espera 5 minutos para volver a intentarlo.";

/** Lets a manager approve something at the till of a cashier, with his own password. */
export class ManagerGateService {
  /** In a row, whoever's password was tried. Both last until the page is loaded anew. */
  private failures = 0;
  private lockedUntil = 0;

  constructor(
    private readonly users: Pick<UserService, "getUserById" | "getUsersByTenant">,
    private readonly signIn: Pick<SignInService, "verifyAdminPassword">,
    private readonly now: () => number = Date.now,
  ) {}

  isLocked(): boolean {
    return this.now() < this.lockedUntil;
  }

  /** The managers of a store, and the administrators of its main store. Whoever is both stands there once. */
  async listManagers(storeId: TenantId, store: Tenant | null): Promise<User[]> {
    const own = await this.users.getUsersByTenant(storeId);
    const ofMainStore = await this.users.getUsersByTenant(store?.parentTenantId ?? "");
    const admins = ofMainStore.filter(isAdminUser);
    const isAmongThem = (manager: User) => admins.some((admin) => isSamePerson(admin, manager));
    return [
      ...own.filter((person) => isManagerRole(person.role) && !isAmongThem(person)),
      ...admins,
    ];
  }

  /** Fails with the sentence to show when this is no manager's password, or when it can't be checked now. */
  async authorize(manager: User, password: string): Promise<void> {
    if (this.isLocked()) throw new Error(gateLockedText);
    if (!password) throw new Error("Escribe la contraseña del encargado.");
    const stored = (await this.users.getUserById(manager.id)) ?? manager;
    if (!isManagerRole(stored.role)) throw new Error("Solo un encargado puede autorizarlo.");
    const isAccountLocked = () => checkLockout(lockoutKey("login", stored.email), this.now());
    const wasLocked = await isAccountLocked();
    let problem: unknown;
    try {
      if (await this.signIn.verifyAdminPassword(password, stored)) {
        this.failures = 0;
        return;
      }
      problem = new Error("Contraseña incorrecta. Intenta de nuevo.");
    } catch (cause) {
      problem = cause;
      // Only a wrong password locks an account. Without connection, or once it is locked, nobody looks at one.
      if (wasLocked || !(await isAccountLocked())) throw cause;
    }
    this.countFailure();
    throw this.isLocked() ? new Error(gateLockedText) : problem;
  }

  private countFailure(): void {
    this.failures += 1;
    if (this.failures < maxFailures) return;
    this.failures = 0;
    this.lockedUntil = this.now() + lockMs;
  }
}
