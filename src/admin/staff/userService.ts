import { closingTables, ShiftService } from "#cash/shiftService";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { CashShift } from "#core/db/records/cashShift";
import type { UserId } from "#core/db/records/ids";
import type { User } from "#core/db/records/user";
import { createPasswordHash, randomDigits } from "#core/device/passwordHash";
import { generateUuid } from "#core/uuid";
import { chainStoreIds } from "../stores/storeScopeRules";
import { isManagerRole, isSamePerson } from "./roleRules";
import { refuse, SignInUserService, type UserActor } from "./signInUserService";
import { dismissalRefusal, emailTakenText, hiringRefusal } from "./staffChangeRules";
import {
  buildInitialCashShift,
  newStaffMember,
  type StaffForm,
  staffChanges,
  staffFormProblem,
} from "./staffFormRules";
import { waiterPinChange } from "./waiterPinChange";

/** Everybody who works with a business. A refusal is a sentence to show, and changes nothing. */
export class UserService extends SignInUserService {
  constructor(
    db: LocalDatabase,
    private readonly shifts: Pick<ShiftService, "findOpenOf" | "closeUncounted"> = new ShiftService(
      db,
    ),
  ) {
    super(db);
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
}

/** Nothing when the password stays as it is. Managers change theirs by e-mail. */
const typedHash = async ({ password, role }: StaffForm) =>
  password.trim() && !isManagerRole(role) ? createPasswordHash(password.trim()) : undefined;
