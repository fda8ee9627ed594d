/*
 * Plans the run and builds its record first, then writes stock, product, run and sync event in one
 * transaction, so that an error in any step undoes them all. Costs come from the request's raw
 * materials, but stock is read afresh inside the transaction.
 */
import { addSyncEvent } from "#core/db/addSyncEvent";
import type { LocalDatabase } from "#core/db/localDatabase";
import { withStockMoved, withStockReceived } from "#core/db/stockMoveRules";
import { generateUuid } from "#core/uuid";
import {
  batchesError,
  type ProductionRunRequest,
  planRun,
  productGoneText,
  productionRunOf,
} from "./productionRunRules";

/**
 * Turns raw materials into units of a product, or changes nothing. What was baked is there, whatever the books say of
 * the flour: a raw material may end below zero.
 */
export async function executeProductionRun(
  db: LocalDatabase,
  request: ProductionRunRequest,
): Promise<void> {
  const { recipe, batches } = request;
  const { tenantId, productId } = recipe;
  const problem = batchesError(batches);
  if (problem) throw new Error(problem);
  // One time for all the records, so that the product's restocking matches the run.
  const now = new Date().toISOString();
  const plan = planRun(recipe, batches, request.rawMaterials);
  const run = productionRunOf(request, plan, generateUuid(), now);

  const { rawMaterials, products, productionRuns, syncQueue } = db;
  await db.transaction("rw", rawMaterials, products, productionRuns, syncQueue, async () => {
    const product = await products.get(productId);
    // Also catches a product that is gone, as undefined differs from the tenant.
    if (product?.tenantId !== tenantId) throw new Error(productGoneText(recipe.productName));
    for (const { rawMaterialId, needed } of plan.ingredients) {
      const material = await rawMaterials.get(rawMaterialId);
      // A deleted or foreign material is skipped, though its cost still counts in the run.
      if (material?.tenantId !== tenantId) continue;
      await rawMaterials.put(withStockMoved(material, -needed, now));
    }
    // The cost comes last in order to replace the product's earlier one.
    await products.put({
      ...withStockReceived(product, run.unitsProduced, now),
      ...(run.unitCost > 0 && { costPrice: run.unitCost }), // else nobody knows what the flour costs
    });
    await productionRuns.add(run);
    await addSyncEvent(db, {
      tenantId,
      eventType: "ADJUST_STOCK",
      payload: {
        type: "PRODUCTION_RUN",
        runId: run.id,
        recipeId: recipe.id,
        batches,
        unitsProduced: run.unitsProduced,
      },
      createdAt: now,
    });
  });
}
