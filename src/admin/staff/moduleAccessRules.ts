/*
 * Decides which modules the staff form lists, from what the store uses, what the editor may grant
 * and what the person already has.
 */
import type { Tenant } from "#core/db/records/tenant";
import { hasSalonModule, isModuleActive } from "../modules/storeModuleRules";
import { isBakery } from "../stores/businessTypeRules";
import { type StaffModule, staffModuleCatalogue } from "./staffModuleRules";

type Store = Partial<Pick<Tenant, "businessType" | "activeModules">>;

/** The modules that the form about a member of the staff lists. */
export const offeredModules = (
  store: Store | null,
  /** What the person at the form may grant; null for everything. */
  grantable: readonly string[] | null,
  chosen: readonly string[],
): StaffModule[] =>
  staffModuleCatalogue.filter(({ id }) => {
    // Modules already chosen stay listed even if the editor can't grant them: with POS grantable
    // and SALON chosen, both pass this test.
    const isOutOfReach = grantable !== null && !grantable.includes(id) && !chosen.includes(id);
    return !isOutOfReach && isUsedIn(store ?? {}, id);
  });

function isUsedIn({ businessType, activeModules }: Store, id: StaffModule["id"]): boolean {
  if (id === "TERMINALS") return true;
  if (id === "SALON") return hasSalonModule(businessType, activeModules);
  if (id === "PRODUCTION" && !isBakery(businessType)) return false;
  // An empty or absent list means no restriction. The salon and bakery rules above come first, so
  // they hold even then.
  if (!activeModules?.length) return true;
  if (id === "CASH_MOVEMENT") {
    return ["SHIFT_AUDIT", "POS", "CASH_MOVEMENT"].some((module) => activeModules.includes(module));
  }
  return isModuleActive(activeModules, id);
}
