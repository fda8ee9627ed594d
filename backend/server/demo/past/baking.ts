/*
 * Works out backwards which production runs a store must have had, from what left the shelves and
 * what stands there today. For each recipe it walks through the days from the oldest on, bakes in
 * the morning what is lacking, and takes off what went that day. It reads the sales and the stock
 * adjustments, so both must be complete before it runs.
 */
import { affectsStock, stockUnitsOf } from "#catalog/saleLineRules";
import { limaDate } from "#core/calendar";
import { multiplyRounded, subtractRounded, sumRounded } from "#core/db/money/numbers";
import type { Product } from "#core/db/records/product";
import type { ProductionRun, Recipe } from "#core/db/records/production";
import { planRun, productionRunOf } from "#production/productionRunRules";
import { SeededRandom } from "./seededRandom";
import { limaMoment, type StorePast } from "./storePast";

/**
 * Before dawn the baker fills up what was sold, in half batches. Known only once everything else has happened: together
 * with the runs, the sales explain what stands there today.
 */
export function bake(past: StorePast, days: readonly string[]): void {
  const { products, recipes } = past.store;
  const runs = recipes.flatMap((recipe) => {
    const product = products.find(({ id }) => id === recipe.productId);
    return product ? runsOf(past, days, recipe, product) : [];
  });
  past.productionRuns.push(...runs);
}

function runsOf(
  past: StorePast,
  days: readonly string[],
  recipe: Recipe,
  product: Product,
): ProductionRun[] {
  // Today's stock is taken as the level that every morning is filled up to.
  const fullShelf = product.currentStock;
  const gone = unitsGoneByDay(past, product);
  const random = new SeededRandom([past.store.tenant.id, product.name, "baking"].join());
  const runs: ProductionRun[] = [];
  let stock = fullShelf;
  for (const day of days) {
    // Rounded up to half batches: with 60 as the full shelf, 25 left and a yield of 40, 2 × 35 /
    // 40 = 1.75 gives two halves, so one batch. The shelf then holds 65, and nothing is baked
    // until it falls below 60.
    const halves = Math.ceil((2 * (fullShelf - stock)) / recipe.yieldQuantity);
    if (halves > 0) {
      const run = runAt(past, recipe, halves / 2, day, random);
      runs.push(run);
      stock = sumRounded([stock, run.unitsProduced], 3);
    }
    stock = subtractRounded(stock, gone.get(day) ?? 0, 3);
  }
  // The last batches weren't needed where more would stand there than does.
  while (stock > fullShelf) {
    // Runs are dropped from the newest back, each with the units it had added, until no more is
    // left than today's stock. A surplus found at a count can also raise the stock, so the runs
    // may be used up first.
    const spared = runs.pop();
    if (!spared) break;
    stock = subtractRounded(stock, spared.unitsProduced, 3);
  }
  return runs;
}

function runAt(
  { store }: StorePast,
  recipe: Recipe,
  batches: number,
  day: string,
  random: SeededRandom,
): ProductionRun {
  const { rawMaterials, baker } = store;
  // The draws follow a fixed order of note, id, minute and second; another order would change the
  // runs.
  const notes = random.chance(0.1) ? "Hornada de primera hora" : undefined;
  return productionRunOf(
    { recipe, batches, rawMaterials, currentUser: baker, notes },
    planRun(recipe, batches, rawMaterials),
    random.uuid(),
    limaMoment(day, random.whole(4 * 60, 6 * 60), random.whole(0, 59)),
  );
}

/** What was sold, thrown away or missing at a count, without what came back or was found. */
function unitsGoneByDay(past: StorePast, { id }: Product): ReadonlyMap<string, number> {
  const byDay = new Map<string, number>();
  const add = (moment: string | undefined, units: number) => {
    const day = limaDate(moment);
    byDay.set(day, sumRounded([byDay.get(day) ?? 0, units], 3));
  };
  // A voided sale counts on two days: three pieces sold on Monday and voided on Tuesday are 3 gone
  // on Monday and -3 on Tuesday.
  for (const { items, createdAt, cancelledAt } of past.sales()) {
    for (const item of items) {
      if (item.productId !== id || !affectsStock(item)) continue;
      add(createdAt, stockUnitsOf(item));
      if (cancelledAt) add(cancelledAt, multiplyRounded(stockUnitsOf(item), -1, 3));
    }
  }
  for (const { itemId, quantity, isSurplus, createdAt } of past.stockAdjustments) {
    // A surplus lowers the day's sum, which may fall below zero and then adds to the stock.
    if (itemId === id) add(createdAt, isSurplus ? -quantity : quantity);
  }
  return byDay;
}
