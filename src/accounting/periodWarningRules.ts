import { storeGroupOf } from "#admin/stores/storeScopeRules";
import { listedStoreName } from "#app/widgets/displayNameRules";
import type { Tenant } from "#core/db/records/tenant";
import type { AccountingPeriod } from "./accountingPeriodRules";
import { creditNotesText } from "./creditNoteRules";
import { leftOutText } from "./purchaseChoiceRules";

/** The business declares once for all its stores: those of the same RUC whose figures stand elsewhere, by name. */
export const storesDeclaredTogether = (tenant: Tenant, stores: readonly Tenant[]): string[] =>
  storeGroupOf(tenant.id, stores)
    .filter(({ id, taxId }) => id !== tenant.id && (!taxId || taxId === tenant.taxId))
    .map((store) => listedStoreName(store, stores));

/** What the figures leave out, so that nobody declares them as they are. On the screen and in the files. */
export function periodWarnings({ otherStores, creditNotes, leftOut }: AccountingPeriod): string[] {
  const stores =
    otherStores.length > 0
      ? `Estas cifras son solo de esta tienda. Con el mismo RUC también declara: ${otherStores.join(", ")}. Tu contador debe sumarlas en una sola declaración.`
      : null;
  return [stores, creditNotesText(creditNotes), leftOutText(leftOut)].filter(
    (text) => text !== null,
  );
}
