import type { TenantId } from "#core/db/records/ids";
import type { User, UserRole } from "#core/db/records/user";
import { normalizeEmail } from "#core/emailRules";

interface Role {
  /** Decides who may manage whom. */
  readonly rank: number;
  readonly label: string;
  /** Signs in online; the others with the hash that this device holds. */
  readonly isManager: boolean;
}

/** SUPERADMIN is the platform's owner, no business's own staff. */
const roles: Readonly<Record<UserRole, Role>> = {
  SUPERADMIN: { rank: 5, label: "SuperAdmin", isManager: true },
  ADMIN: { rank: 4, label: "Administrador", isManager: true },
  AREA_MANAGER: { rank: 3, label: "Jefe zonal", isManager: true },
  SUPERVISOR: { rank: 2, label: "Jefe de tienda", isManager: true },
  CASHIER: { rank: 1, label: "Cajero", isManager: false },
  BAKER: { rank: 1, label: "Panadero", isManager: false },
  WAITER: { rank: 1, label: "Mozo", isManager: false },
};

export const roleLabels = Object.fromEntries(
  Object.entries(roles).map(([role, { label }]) => [role, label]),
) as Readonly<Record<UserRole, string>>;

/** A role that this version doesn't know ranks below all others. */
export const roleRank = (role: string): number => roleOf(role)?.rank ?? 0;

export const isManagerRole = (role: string): boolean => roleOf(role)?.isManager ?? false;

const roleOf = (role: string): Role | undefined =>
  Object.hasOwn(roles, role) ? roles[role as UserRole] : undefined;

export const isAdminUser = (user: Pick<User, "role"> | null | undefined): boolean =>
  user?.role === "ADMIN" || user?.role === "SUPERADMIN";

/** The roles that someone may give, lowest first. Nobody gives SUPERADMIN. */
export function assignableRoles(
  actorRole: UserRole,
  isBakery: boolean,
  hasSalon = false,
): UserRole[] {
  const candidates: UserRole[] = [
    "CASHIER",
    ...(isBakery ? (["BAKER"] as const) : []),
    ...(hasSalon ? (["WAITER"] as const) : []),
    "SUPERVISOR",
    "AREA_MANAGER",
    "ADMIN",
  ];
  if (isAdminUser({ role: actorRole })) return candidates;
  return candidates.filter((role) => roleRank(role) < roleRank(actorRole));
}

type StoreManager = Pick<User, "role" | "tenantId" | "storeIds">;

export function canManageStore(actor: StoreManager, storeId: TenantId): boolean {
  if (isAdminUser(actor)) return true;
  if (actor.role === "SUPERVISOR") return actor.tenantId === storeId;
  if (actor.role !== "AREA_MANAGER") return false;
  return actor.tenantId === storeId || Boolean(actor.storeIds?.includes(storeId));
}

type Person = Pick<User, "id" | "email">;

/** An administrator has a record in each store that he opened, all with his address. */
export const isSamePerson = (one: Person, other: Person): boolean =>
  one.id === other.id ||
  (one.email !== "" && normalizeEmail(one.email) === normalizeEmail(other.email));

export function canManageUser(
  actor: StoreManager & Person,
  target: Person & Pick<User, "role">,
  storeId: TenantId,
): boolean {
  if (!canManageStore(actor, storeId)) return false;
  return (
    isSamePerson(target, actor) ||
    isAdminUser(actor) ||
    roleRank(target.role) < roleRank(actor.role)
  );
}

/** The modules that someone may grant: null means every one, all others only what they hold themselves. */
export const grantableModules = (
  actor: Pick<User, "role" | "allowedModules">,
): readonly string[] | null => (isAdminUser(actor) ? null : (actor.allowedModules ?? []));
