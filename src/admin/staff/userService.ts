import { closingTables, ShiftService } from "#cash/shiftService";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { CashShift } from "#core/db/records/cashShift";
import type { TenantId, UserId } from "#core/db/records/ids";
import type { User, UserRole } from "#core/db/records/user";
import { createPasswordHash, randomDigits } from "#core/device/passwordHash";
import { generateUuid } from "#core/uuid";
import { chainRootId, chainStoreIds } from "../stores/storeScopeRules";
import { isManagerRole, isSamePerson } from "./roleRules";
import {
  dismissalRefusal,
  emailTakenText,
  hiringRefusal,
  type StaffChangeContext,
  type UserChanges,
  updateRefusal,
} from "./staffChangeRules";
import {
  buildInitialCashShift,
  newStaffMember,
  type StaffForm,
  staffChanges,
  staffFormProblem,
} from "./staffFormRules";
import { waiterPinChange } from "./waiterPinChange";

/** Who acts, and the store in whose name. */
export interface UserActor {
  readonly tenantId: TenantId;
  readonly actorId: UserId;
  readonly actorRole: UserRole;
}

/** Everybody who works with a business. A refusal is a sentence to show, and changes nothing. */
export class UserService {
  constructor(
    private readonly db: LocalDatabase,
    private readonly shifts: Pick<ShiftService, "findOpenOf" | "closeUncounted"> = new ShiftService(
      db,
    ),
  ) {}

  /** Of several people with one address the oldest record counts. */
  async getUserByEmail(email: string | null | undefined): Promise<User | null> {
    const [oldest] = await this.getUsersByEmail(email);
    return oldest ?? null;
  }

  /** One person can work for several businesses: the oldest record comes first. */
  async getUsersByEmail(email: string | null | undefined): Promise<User[]> {
    const wanted = email?.trim().toLowerCase();
    if (!wanted) return [];
    const found = this.db.users.filter((user) => user.email?.toLowerCase() === wanted);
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

  /** Hires whom the form describes. Answers the drawer that he finds open, or null when he opens it himself. */
  async hire(form: StaffForm, actor: UserActor): Promise<CashShift | null> {
    const { db } = this;
    if (await this.isEmailRegistered(form.email)) refuse(emailTakenText);
    refuse(staffFormProblem(form, null));
    const pin = await waiterPinChange(form, await this.getUsersByTenant(actor.tenantId), null);
    const hash = (await typedHash(form)) ?? (await createPasswordHash(randomDigits(32)));
    const createdAt = new Date().toISOString();
    const ids = { id: generateUuid(), tenantId: actor.tenantId, createdAt };
    const hired = newStaffMember(form, { ...ids, ...hash, ...pin });
    const shift = buildInitialCashShift(form, hired, generateUuid(), createdAt);

    await db.transaction("rw", db.users, db.cashShifts, db.tenants, async () => {
      refuse(hiringRefusal(await this.contextOf(actor, hired), hired));
      if (await this.isEmailRegistered(hired.email)) refuse(emailTakenText);
      await db.users.add(hired);
      if (shift) await db.cashShifts.add(shift);
    });
    return shift;
  }

  /** Saves what was changed in the form since it was opened. `person` is the record that it was filled with. */
  async editStaffMember(person: User, form: StaffForm, actor: UserActor): Promise<void> {
    if (!(await this.getUserById(person.id))) {
      refuse("Esta persona ya no está en el personal: alguien la eliminó.");
    }
    refuse(staffFormProblem(form, person));
    const isOwnProfile = isSamePerson((await this.contextOf(actor, person)).actor, person);
    const staff = await this.getUsersByTenant(person.tenantId);
    const pin = isOwnProfile ? undefined : await waiterPinChange(form, staff, person);
    const changes = staffChanges(form, person, isOwnProfile);
    await this.updateUser(person.id, { ...changes, ...(await typedHash(form)), ...pin }, actor);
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

  /** A drawer that stands at a register is counted there by whoever comes next. One that stands at none closes now. */
  async deleteUser(userId: UserId, actor: UserActor): Promise<void> {
    const { db, shifts } = this;
    await db.transaction("rw", ["users", "tenants", ...closingTables], async () => {
      const stored = await this.getUserById(userId);
      if (!stored) return;
      refuse(dismissalRefusal(await this.contextOf(actor, stored), stored));
      await db.users.delete(userId);
      const by = (await this.getUserById(actor.actorId))?.name ?? "un administrador";
      for (const shift of await shifts.findOpenOf(userId)) {
        if (shift.terminalId) continue;
        const notes = `Cerrado al eliminar a ${stored.name} por ${by}, sin contar el dinero.`;
        await shifts.closeUncounted(shift, notes);
      }
    });
  }

  /** Notes here what the backend has changed in all of the business's stores: a manager's address. */
  async followAddress(person: User, email: string): Promise<void> {
    const { db } = this;
    await db.transaction("rw", db.users, db.tenants, async () => {
      const storeIds = chainStoreIds(person.tenantId, await db.tenants.toArray());
      const own = (await this.getUsersByTenants(storeIds)).filter((one) =>
        isSamePerson(one, person),
      );
      for (const { id } of own) await db.users.update(id, { email });
    });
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
  private async contextOf(actor: UserActor, changed: User): Promise<StaffChangeContext> {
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

/** Nothing when the password stays as it is. Managers change theirs by e-mail. */
const typedHash = async ({ password, role }: StaffForm) =>
  password.trim() && !isManagerRole(role) ? createPasswordHash(password.trim()) : undefined;

/** Very old records may lack their time of creation. */
const ageKey = (user: Partial<User>): string => user.createdAt ?? "";

function refuse(refusal: string | null): void {
  if (refusal) throw new Error(refusal);
}
