/*
 * Saves edits to kitchens and questions, and merges categories across products, kitchens and
 * questions. A save reads the stored record, lays the form's changes over it, checks owner and
 * validity of the result, and only then writes it. All of that happens in one transaction, so no
 * other write slips in between and an error leaves the database as it was. Both saves answer with
 * the freshly loaded configuration.
 */
import { changedFields, withoutEmptied } from "#core/changedFieldsRules";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { ModifierGroup, Station } from "#core/db/records/salon";
import { assertScope, isInScope, type Scope } from "#core/db/scopeRules";
import { type CategoryMerge, cleanMerges } from "./categoryMoveRules";
import { type KitchenConfig, loadKitchenConfig, moveKitchenCategories } from "./kitchenCategories";
import { validateModifierGroup } from "./modifierRules";
import { validateStation } from "./stationRules";

/**
 * The kitchens of a store, and the questions that go with its dishes. Both are switched off, never deleted. Of those
 * that are stored already only what changed since the form was opened is saved.
 */
export class KitchenConfigService {
  constructor(private readonly db: LocalDatabase) {}

  getConfig(scope: Scope): Promise<KitchenConfig> {
    assertScope(scope);
    const { stations, modifierGroups } = this.db;
    return this.db.transaction("r", stations, modifierGroups, async () => this.load(scope));
  }

  async saveStation(scope: Scope, typed: Station, opened: Station): Promise<KitchenConfig> {
    assertScope(scope);
    const { stations, modifierGroups } = this.db;
    return this.db.transaction("rw", stations, modifierGroups, async () => {
      const station = editedRecord(await stations.get(typed.id), typed, opened);
      assertOwned(scope, station);
      const config = await this.load(scope);
      // Without its own stored copy, or the kitchen would be compared with itself.
      const others = config.stations.filter(({ id }) => id !== station.id);
      // The combined record is checked, not the typed one: two changes that are fine alone can
      // clash once joined.
      const problem = validateStation(station, others);
      if (problem) throw new Error(problem);
      await stations.put(station);
      return this.load(scope);
    });
  }

  async saveModifierGroup(
    scope: Scope,
    typed: ModifierGroup,
    opened: ModifierGroup,
  ): Promise<KitchenConfig> {
    assertScope(scope);
    const { stations, modifierGroups } = this.db;
    return this.db.transaction("rw", stations, modifierGroups, async () => {
      const stored = await modifierGroups.get(typed.id);
      // The bounds count as one field. If min and max were taken from different devices, they
      // could end up as a pair that nobody entered.
      const group = editedRecord(stored, typed, opened, [["min", "max"]]);
      assertOwned(scope, group);
      const problem = validateModifierGroup(group);
      if (problem) throw new Error(problem);
      await modifierGroups.put(group);
      return this.load(scope);
    });
  }

  /** Makes one category of several, in products, kitchens and questions. Answers how many products changed. */
  async mergeCategories(scope: Scope, wanted: readonly CategoryMerge[]): Promise<number> {
    assertScope(scope);
    const merges = cleanMerges(wanted);
    // Nothing is left when the merges were blank or named only their own target.
    if (merges.length === 0) return 0;
    const targets = new Map(merges.flatMap(({ to, from }) => from.map((name) => [name, to])));
    const { products, stations, modifierGroups } = this.db;
    return this.db.transaction("rw", products, stations, modifierGroups, async () => {
      const updatedAt = new Date().toISOString();
      const ofStore = await products.where("tenantId").equals(scope.tenantId).toArray();
      const changed = ofStore.flatMap((product) => {
        // Blanks around a product's category are ignored, but the spelling must match exactly: "
        // bebidas " is found by "bebidas", while "BEBIDAS" has to be listed itself.
        const category = targets.get(product.category.trim());
        return category ? [{ ...product, category, updatedAt }] : [];
      });
      await products.bulkPut(changed);

      // Part of the same transaction: if this fails, the products keep their old categories, too.
      await moveKitchenCategories(this.db, scope, merges, updatedAt);
      return changed.length;
    });
  }

  private load(scope: Scope): Promise<KitchenConfig> {
    return loadKitchenConfig(this.db, scope);
  }
}

function editedRecord<Edited extends Station | ModifierGroup>(
  stored: Edited | undefined,
  typed: Edited,
  opened: Edited,
  groups?: readonly (readonly (keyof Edited)[])[],
): Edited {
  // A record that isn't stored yet is taken whole, as there is nothing to compare it with.
  const changes = stored ? changedFields(opened, typed, groups) : typed;
  // The old updatedAt stays, so the put that follows changes nothing.
  if (stored && Object.keys(changes).length === 0) return stored;
  // The order matters: changes override what is stored, and the new time overrides both.
  const edited = { ...stored, ...changes, updatedAt: new Date().toISOString() } as Edited;
  return withoutEmptied<Edited>({ ...edited, name: edited.name.trim() });
}

/**
 * Gets the combined record, so for one already stored its own tenant and store count unless the
 * form changed them.
 */
function assertOwned(scope: Scope, record: Scope): void {
  if (isInScope(record, scope)) return;
  throw new Error("Violacion de seguridad multi-tenant: el registro es de otro negocio o tienda");
}
