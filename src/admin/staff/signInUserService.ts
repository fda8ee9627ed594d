import type { LocalDatabase } from "#core/db/localDatabase";
import type { TenantId, UserId } from "#core/db/records/ids";
import type { User, UserRole } from "#core/db/records/user";
import { createPasswordHash } from "#core/device/passwordHash";
import { normalizeEmail } from "#core/emailRules";
import { chainRootId } from "../stores/storeScopeRules";
import { isSamePerson } from "./roleRules";
import { type StaffChangeContext, type UserChanges, updateRefusal } from "./staffChangeRules";

/** Who acts, and the store in whose name. */
export interface UserActor {
  readonly tenantId: TenantId;
  readonly actorId: UserId;
  readonly actorRole: UserRole;
}

/** As much of `UserService` as signing in needs: all of it would weigh down the first page. */
export class SignInUserService {
  constructor(protected readonly db: LocalDatabase) {}

  /** Of several people with one address the oldest record counts. */
  async getUserByEmail(email: string | null | undefined): Promise<User | null> {
    const [oldest] = await this.getUsersByEmail(email);
    return oldest ?? null;
  }

  /** One person can work for several businesses: the oldest record comes first. */
  async getUsersByEmail(email: string | null | undefined): Promise<User[]> {
    const wanted = normalizeEmail(email);
    if (!wanted) return [];
    const found = this.db.users.filter((user) => normalizeEmail(user.email) === wanted);
    return (await found.toArray()).sort((a, b) => (ageKey(a) < ageKey(b) ? -1 : 1));
  }

  async isEmailRegistered(email: string): Promise<boolean> {
    return (await this.getUserByEmail(email)) !== null;
  }

  async getUserById(userId: UserId): Promise<User | null> {
    return (userId && (await this.db.users.get(userId))) || null;
  }

  getUsersByTenant(tenantId: TenantId): Promise<User[]> {
    return this.getUsersByTenants(tenantId ? [tenantId] : []);
  }

  async getUsersByTenants(tenantIds: readonly TenantId[]): Promise<User[]> {
    if (tenantIds.length === 0) return [];
    return this.db.users.where("tenantId").anyOf(tenantIds).toArray();
  }

  async updateUser(userId: UserId, changes: UserChanges, actor: UserActor): Promise<void> {
    const { db } = this;
    await db.transaction("rw", db.users, db.tenants, async () => {
      const stored = await this.getUserById(userId);
      if (!stored) return;
      refuse(updateRefusal(await this.contextOf(actor, stored), stored, changes));
      await db.users.update(userId, changes);
    });
  }

  /** Keeps the password's hash on this device, made with today's work. Without it the person is signed in all the same. */
  async renewHash(user: User, password: string): Promise<User> {
    try {
      const hash = await createPasswordHash(password);
      const actor = { tenantId: user.tenantId, actorId: user.id, actorRole: user.role };
      await this.updateUser(user.id, hash, actor);
      return { ...user, ...hash };
    } catch {
      return user;
    }
  }

  /** Notes which sign-in holds this person's account now. */
  async claimSession(
    userId: UserId,
    activeSession: NonNullable<User["activeSession"]>,
  ): Promise<void> {
    if (!userId || !activeSession.id) return;
    await this.db.users.update(userId, { activeSession });
  }

  /**
   * Is this an administrator without whom his store, or the main one, would have none? He is dismissed and demoted in all
   * stores at once.
   */
  async isLastAdmin(user: User): Promise<boolean> {
    if (user.role !== "ADMIN") return false;
    const storeIds = [user.tenantId, chainRootId(user.tenantId, await this.db.tenants.toArray())];
    const staff = await this.getUsersByTenants(storeIds);
    const admins = staff.filter((person) => person.role === "ADMIN");
    return storeIds.some((storeId) => {
      const ofStore = admins.filter((person) => person.tenantId === storeId);
      return ofStore.length > 0 && ofStore.every((person) => isSamePerson(person, user));
    });
  }

  /** What is stored about the acting person counts; what the screen remembers only where nothing is. */
  protected async contextOf(actor: UserActor, changed: User): Promise<StaffChangeContext> {
    const { actorId, actorRole, tenantId } = actor;
    const stored = await this.getUserById(actorId);
    return {
      actor: stored ?? { id: actorId, email: "", role: actorRole, tenantId },
      storeId: tenantId,
      isLastAdmin: await this.isLastAdmin(changed),
      tenants: await this.db.tenants.toArray(),
    };
  }
}

/** Very old records may lack their time of creation. */
const ageKey = (user: Partial<User>): string => user.createdAt ?? "";

export function refuse(refusal: string | null): void {
  if (refusal) throw new Error(refusal);
}
