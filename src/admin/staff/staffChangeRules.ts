import type { TenantId } from "#core/db/records/ids";
import type { Tenant } from "#core/db/records/tenant";
import type { User } from "#core/db/records/user";
import { permissionErrorTexts } from "#core/sync/permissionErrorRules";
import { userStoreScope } from "../stores/storeScopeRules";
import { grantableModules, isAdminUser, isSamePerson, roleRank } from "./roleRules";

/** Fields to write; one that is undefined is removed from the record. */
export type UserChanges = { readonly [Field in keyof Omit<User, "id">]?: User[Field] | undefined };

/** What decides about a change of the staff, beside the change itself. */
export interface StaffChangeContext {
  readonly actor: Pick<User, "id" | "email" | "tenantId" | "role" | "storeIds" | "allowedModules">;
  /** The store in whose name he acts. */
  readonly storeId: TenantId;
  /** Would the changed person's store, or the main one, have no administrator without him? */
  readonly isLastAdmin: boolean;
  readonly tenants: readonly Tenant[];
}

export const emailTakenText = "Este correo ya pertenece a otro usuario.";
const onlyPlatformOwner = "Solo el SuperAdmin puede asignar ese rol.";
const needsAnAdministrator = "La empresa debe tener al menos un administrador.";
const ownAddressText = "Su propio correo se cambia con un código que llega al nuevo.";
const otherBusiness = "Violacion de seguridad multi-tenant: el usuario no pertenece a esta empresa";

/** Why the new person can't be hired, or null. */
export function hiringRefusal(context: StaffChangeContext, hired: User): string | null {
  if (hired.role === "SUPERADMIN" && context.actor.role !== "SUPERADMIN") return onlyPlatformOwner;
  return rankRefusal(context, hired) ?? grantRefusal(context, null, hired);
}

/** Why the changes can't be made, or null. */
export function updateRefusal(
  context: StaffChangeContext,
  stored: User,
  changes: UserChanges,
): string | null {
  const { actor, storeId, isLastAdmin } = context;
  const isSelf = isSamePerson(actor, stored);
  const isPlatformOwner = actor.role === "SUPERADMIN";
  if (stored.tenantId !== storeId && !isPlatformOwner) return otherBusiness;

  if (changes.role && changes.role !== stored.role) {
    if (isSelf) return "No puede cambiar su propio rol.";
    if (changes.role === "SUPERADMIN" && !isPlatformOwner) return onlyPlatformOwner;
    if (isLastAdmin) return needsAnAdministrator;
  }
  const changesModules =
    "allowedModules" in changes && !sameModuleSet(changes.allowedModules, stored.allowedModules);
  if (isSelf && changesModules) return "No puede cambiar sus propios permisos.";
  if (changes.tenantId && changes.tenantId !== stored.tenantId) {
    if (!isPlatformOwner) {
      return "Violacion de seguridad multi-tenant: no se puede mover el usuario de empresa";
    }
    if (isLastAdmin) return needsAnAdministrator;
  }

  if (isSelf && renewsOnlyHash(changes)) return null;
  if (isSelf && changes.email && changes.email !== stored.email) return ownAddressText;
  const changed = { ...stored, ...changes } as User;
  return (
    rankRefusal(context, stored, isSelf) ??
    rankRefusal(context, changed, isSelf) ??
    grantRefusal(context, stored, changed)
  );
}

/** Why the person can't be dismissed, or null. */
export function dismissalRefusal(context: StaffChangeContext, dismissed: User): string | null {
  if (dismissed.tenantId !== context.storeId) return otherBusiness;
  if (isSamePerson(dismissed, context.actor)) return "No puede eliminar su propia cuenta.";
  if (context.isLastAdmin) return needsAnAdministrator;
  return rankRefusal(context, dismissed);
}

/** Everybody may renew the hash of his own password: a sign-in does. */
const renewsOnlyHash = (changes: UserChanges): boolean =>
  Object.keys(changes).every((field) => field === "passwordHash" || field === "salt");

function rankRefusal(context: StaffChangeContext, person: User, isSelf = false): string | null {
  const { actor } = context;
  if (!managesStore(context, person.tenantId)) return permissionErrorTexts.USER_STORE;
  const isBelow = roleRank(person.role) < roleRank(actor.role);
  const mayManage = isBelow || isAdminUser(actor) || isSelf;
  return mayManage ? null : permissionErrorTexts.USER_RANK;
}

/** Nobody hands out stores or modules that he doesn't hold himself. What the person had before may stay. */
function grantRefusal(
  context: StaffChangeContext,
  before: User | null,
  after: User,
): string | null {
  const newStores = added(before?.storeIds, after.storeIds);
  if (!newStores.every((storeId) => managesStore(context, storeId))) {
    return permissionErrorTexts.USER_STORES;
  }
  const grantable = grantableModules(context.actor);
  const newModules = added(before?.allowedModules, after.allowedModules);
  const mayGrant = !grantable || newModules.every((module) => grantable.includes(module));
  return mayGrant ? null : permissionErrorTexts.USER_MODULES;
}

const managesStore = ({ actor, tenants }: StaffChangeContext, storeId: TenantId): boolean =>
  actor.role === "SUPERADMIN" || userStoreScope(actor, tenants).includes(storeId);

const added = (before: readonly string[] = [], after: readonly string[] = []): string[] =>
  after.filter((entry) => !before.includes(entry));

/** The same modules, whatever their order. */
const sameModuleSet = (a: readonly string[] = [], b: readonly string[] = []): boolean =>
  [...a].sort().join() === [...b].sort().join();
