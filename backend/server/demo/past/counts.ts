/*
 * Counts a store's shelves on a few fixed days of the past and records each count as a session,
 * with an adjustment for every product whose number was off. It starts from the shelf as the day's
 * shifts left it, so it has to run after them. The adjustments are read again when the baking is
 * worked out, where a missing piece counts as gone.
 */
import { daysBetween } from "#core/calendar";
import type { Product } from "#core/db/records/product";
import type { CountScope } from "#core/db/records/stock";
import { countItem } from "#stock/count/countRules";
import { matchesCountScope } from "#stock/count/countScopeRules";
import { countAdjustmentOf, countSessionOf } from "#stock/count/finishedCountRules";
import type { CountReason } from "#stock/countReasonRules";
import { SeededRandom } from "./seededRandom";
import { limaMoment, type StorePast } from "./storePast";

interface PastCount {
  readonly scope: CountScope;
  readonly notes: string;
  /** Which part of the products isn't what the books say. */
  readonly wrong: number;
}

/** How many days ago the main store was counted. */
const counts: Readonly<Record<number, PastCount>> = {
  94: { scope: { kind: "ALL" }, notes: "Cierre de Mes / Trimestre", wrong: 0.4 },
  38: {
    scope: { kind: "BRAND", brand: "La Espiguita" },
    notes: "Investigación de Mermas / Descuadre. Faltan tortas desde el lunes",
    wrong: 1,
  },
  9: { scope: { kind: "ALL" }, notes: "Auditoría Semanal de Rutina", wrong: 0.4 },
};

/**
 * Only for missing pieces; a surplus is always entered as "OTRO".
 */
const reasons: readonly CountReason[] = ["ROTURA_ACCIDENTAL", "VENCIMIENTO", "ERROR_OPERATIVO"];

/** After the close somebody counts what is left on the shelves. A few pieces are missing, now and then one is over. */
export function countShelves(past: StorePast, day: string, today: string): void {
  const { tenant, products, administrator, isSmall } = past.store;
  // Looked up by the distance to today, so a day without an entry in the table has no count, and
  // small stores have none at all.
  const count = counts[daysBetween(day, today)];
  if (!count || isSmall) return;

  const { scope, notes, wrong } = count;
  const random = new SeededRandom([tenant.id, day, "count"].join());
  // The count is taken at 20:20 and its session is dated 20:50.
  const at = limaMoment(day, 20 * 60 + 20);
  const items = products
    .filter((product) => matchesCountScope(product, scope))
    .map((product) => {
      // The product's own stock is today's, so the shelf of that evening takes its place; a
      // product that isn't on it counts as 0. With 12 on the shelf and one missing, 11 are counted
      // against 12 in the books.
      const currentStock = past.shelf.get(product.id) ?? 0;
      const difference = random.chance(wrong) ? wrongBy(product, currentStock) : 0;
      const found = { count: currentStock + difference, at, systemStock: currentStock };
      // The reason depends on the sign, and a count that fits has none.
      const reason = difference < 0 ? random.pick(reasons) : difference > 0 ? "OTRO" : undefined;
      return countItem({ ...product, currentStock }, { ...found, reason });
    });
  const session = countSessionOf(
    {
      currentTenant: tenant,
      currentUser: administrator,
      sessionAuditorName: administrator.name,
      countItemsSummary: items,
      scope,
      notes,
    },
    {
      id: random.uuid(),
      tenantId: tenant.id,
      sequence: past.physicalInventorySessions.length + 1,
      createdAt: limaMoment(day, 20 * 60 + 50),
    },
  );
  // The session's number was taken from the length of this list, so it is added only afterwards:
  // the first count is 1, the next 2.
  past.physicalInventorySessions.push(session);
  past.stockAdjustments.push(
    ...items
      .filter(({ difference }) => difference !== 0)
      .map((item) => countAdjustmentOf(item, session, random.uuid())),
  );
}

/** Bought goods are over when a delivery brought more than its invoice said. */
function wrongBy({ isProducedInHouse }: Product, stock: number): number {
  // Something bought is one over, something made in house one short. With less than one piece
  // there nothing is taken off, so no count falls below zero.
  if (!isProducedInHouse) return 1;
  return stock >= 1 ? -1 : 0;
}
