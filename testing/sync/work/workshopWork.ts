import type { LocalDatabase } from "#core/db/localDatabase";
import { sumRounded } from "#core/db/money/numbers";
import type { TenantId } from "#core/db/records/ids";
import { InventoryService } from "#stock/inventoryService";
import { WasteService } from "#stock/waste/wasteService";
import { bakeryMaterials, breadRecipe } from "../../pages/workshop";
import { countedProducts, type SimulatedBusiness, type SimulatedTill, type Work } from "./work";

const flourOf = (storeId: TenantId) => `${storeId}:flour`;
const flourAtFirst = 10;

/** Every store bakes its bread, and throws some of it away. */
export function workshopWork(business: SimulatedBusiness): Work {
  const wasteReason = "VENCIMIENTO";

  async function bake({ db, storeId }: SimulatedTill): Promise<void> {
    const inventory = new InventoryService(db);
    const [recipe] = await inventory.getRecipes(storeId);
    if (!recipe) return;
    await inventory.executeProductionRun({
      recipe,
      batches: 0.5 + business.below(3),
      rawMaterials: await inventory.getRawMaterials(storeId),
      currentUser: business.boss,
    });
  }

  async function throwAway(till: SimulatedTill): Promise<void> {
    const { db, storeId } = till;
    const product = await db.products.get(business.pick(countedProducts(storeId)));
    const qty = 1 + business.below(4);
    if (!product || product.currentStock < qty) return; // the form refuses it
    business.note(till, `throws away ${qty} ${product.id}`);
    await new WasteService(db, new InventoryService(db)).recordWasteAdjustment({
      tenantId: storeId,
      itemType: "PRODUCT",
      selectedProduct: product,
      selectedItemId: product.id,
      qty,
      currentUnit: "unidades",
      unitCost: product.costPrice,
      reason: wasteReason,
      notes: "",
      authorizedBy: business.boss.name,
    });
  }

  return {
    acts: [bake, throwAway, throwAway],

    async prepare(db, storeId) {
      const id = `${storeId}:recipe`;
      const [flour] = bakeryMaterials;
      const [ofFlour] = breadRecipe.ingredients;
      if (!flour || !ofFlour) throw new Error("Bread needs flour.");
      await db.rawMaterials.add({
        ...flour,
        id: flourOf(storeId),
        tenantId: storeId,
        currentStock: flourAtFirst,
      });
      await new InventoryService(db).saveRecipe({
        ...breadRecipe,
        id,
        tenantId: storeId,
        productId: countedProducts(storeId)[0] ?? "",
        yieldQuantity: 10,
        ingredients: [
          {
            ...ofFlour,
            id: `${id}:flour`,
            recipeId: id,
            rawMaterialId: flourOf(storeId),
            quantityRequired: 0.4,
          },
        ],
      });
    },

    async stockMoves(db) {
      // Those of a count are no moves of their own: the count says what stood there.
      const adjustments = await db.stockAdjustments.where({ reason: wasteReason }).toArray();
      const runs = await db.productionRuns.toArray();
      return [
        ...adjustments.map(({ itemId, quantity, createdAt }) => ({
          productId: itemId,
          at: createdAt,
          by: -quantity,
        })),
        ...runs.map(({ productId, unitsProduced, producedAt }) => ({
          productId,
          at: producedAt,
          by: unitsProduced,
        })),
      ];
    },

    /** What was baked explains what is left of the flour, also below zero. */
    async check(db: LocalDatabase) {
      const problems: string[] = [];
      for (const storeId of business.storeIds) {
        const runs = await db.productionRuns.where({ tenantId: storeId }).toArray();
        const used = runs.map(({ batchesProduced }) => -0.4 * batchesProduced);
        const expected = sumRounded([flourAtFirst, ...used], 4);
        const flour = await db.rawMaterials.get(flourOf(storeId));
        if (flour?.currentStock !== expected) {
          problems.push(`${storeId}: ${flour?.currentStock} kg of flour for ${expected}`);
        }
      }
      return problems;
    },
  };
}
