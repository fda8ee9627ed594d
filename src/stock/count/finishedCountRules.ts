/*
 * Turns a finished count into the records kept of it: one session with a line for each product in
 * scope, and stock adjustments that explain the differences. The session comes first, because an
 * adjustment takes its number, store, auditor and time from it. The scope filter runs before the
 * lines and both totals are worked out, so all three cover the same products. The session number
 * also travels inside the adjustment's note, from which it can be read back later.
 */
import { workplaceDisplayName } from "#app/widgets/displayNameRules";
import { limaDate } from "#core/calendar";
import { roundTo, sumRounded } from "#core/db/money/numbers";
import type { IsoTime, TenantId } from "#core/db/records/ids";
import type {
  CountScope,
  PhysicalInventoryItem,
  PhysicalInventorySession,
  StockAdjustment,
} from "#core/db/records/stock";
import type { Tenant } from "#core/db/records/tenant";
import type { User } from "#core/db/records/user";
import { unknownCountReason } from "../countReasonRules";
import { type CountItem, countFigures } from "./countRules";
import { matchesCountScope } from "./countScopeRules";
import { auditorText, unitText } from "./countTextRules";

export interface FinishedCount {
  readonly currentTenant: Tenant;
  readonly currentUser: User;
  readonly sessionAuditorName: string;
  /** Every product of the scope, also those that nobody has counted. */
  readonly countItemsSummary: readonly CountItem[];
  readonly scope?: CountScope | undefined;
  readonly notes?: string | undefined;
}

/**
 * A missing scope counts as the whole store. The default applies only to undefined, so a scope
 * that is given is passed on to the match as it stands.
 */
export const itemsInScope = ({ countItemsSummary, scope = { kind: "ALL" } }: FinishedCount) =>
  countItemsSummary.filter(({ product }) => matchesCountScope(product, scope));

interface SessionFacts {
  readonly id: string;
  /** The main store of the business. */
  readonly tenantId: TenantId;
  /** How many counts the business has with this one. */
  readonly sequence: number;
  readonly createdAt: IsoTime;
}

/** The record of a finished count. */
export function countSessionOf(
  count: FinishedCount,
  { id, tenantId, sequence, createdAt }: SessionFacts,
): PhysicalInventorySession {
  const { currentTenant: store, currentUser: user, scope, notes } = count;
  const items = itemsInScope(count);
  // Signs are dropped so that shortages and surpluses add up instead of cancelling: -2 and +3 make
  // 5 units of discrepancy. The cost total below is a net figure and comes from elsewhere.
  const differences = items.map(({ difference }) => Math.abs(difference));
  // The year is that of the Lima calendar, not of UTC: a count created at 2026-01-01T03:00Z is
  // still in 2025 there. As the seventh count it becomes INV-2025-0007; a sequence above 9999
  // keeps all its digits, since padding never cuts.
  const year = limaDate(createdAt).slice(0, 4);
  // A name of nothing but blanks falls back to the signed-in user. That user's own name is stored
  // separately only when somebody else is named as auditor.
  const auditorName = count.sessionAuditorName.trim() || user.name;
  return {
    id,
    tenantId,
    storeId: store.id,
    storeName: workplaceDisplayName(store, ""),
    sessionNumber: `INV-${year}-${String(sequence).padStart(4, "0")}`,
    conductedByUserId: user.id,
    conductedByUserName: auditorName,
    ...(auditorName !== user.name && { signedInUserName: user.name }),
    items: items.map(toLine),
    totalDiscrepancyUnits: sumRounded(differences, 3),
    totalDiscrepancyCost: countFigures(items).netFinancialImpact,
    status: "FINALIZADO",
    ...(scope && scope.kind !== "ALL" && { scope }),
    ...(notes && { notes }),
    createdAt,
    completedAt: createdAt,
  };
}

/**
 * Stocks are rounded to four decimals, while the difference is copied from the item and not worked
 * out again from the rounded values. The uncounted flag lets readers tell a product nobody counted
 * from one counted as zero. Reason and flag are left out entirely when they don't apply.
 */
const toLine = (item: CountItem): PhysicalInventoryItem => ({
  productId: item.product.id,
  productName: item.product.name,
  category: item.product.category,
  unit: unitText(item.product.unit),
  systemStock: roundTo(item.systemStock, 4),
  physicalCount: roundTo(item.physicalCount, 4),
  difference: item.difference,
  costPrice: item.costPrice,
  discrepancyCost: item.discrepancyCost,
  ...(item.reason && { reason: item.reason }),
  ...(!item.entry && { isUncounted: true }),
});

/**
 * The trailing blank belongs to the prefix, and the number after it ends at a full stop: "Ajuste
 * por Toma de Inventario INV-2026-0007. Rotura" gives back INV-2026-0007. With empty notes the
 * trim removes the last blank but leaves the full stop, so the number is still found. Notes that
 * begin differently give undefined.
 */
const countNote = "Ajuste por Toma de Inventario "; // already stored: the stock card reads it

/** The number of the count that an adjustment comes from, if any. */
export const countNumberOf = ({
  notes = "",
}: Pick<StockAdjustment, "notes">): string | undefined =>
  notes.startsWith(countNote) ? /^\S+(?=\.)/.exec(notes.slice(countNote.length))?.[0] : undefined;

/** What explains the difference in the product's history. */
export function countAdjustmentOf(
  item: CountItem,
  session: PhysicalInventorySession,
  id: string,
): StockAdjustment {
  // Quantity and cost are stored as magnitudes, and the direction survives only in the surplus
  // flag: a difference of -2 becomes quantity 2 without the flag, +2 the same quantity with it.
  const { product, difference, discrepancyCost, reason = unknownCountReason, notes = "" } = item;
  return {
    id,
    tenantId: session.storeId,
    itemType: "PRODUCT",
    itemId: product.id,
    itemName: product.name,
    quantity: Math.abs(difference),
    unit: unitText(product.unit),
    reason,
    costImpact: Math.abs(discrepancyCost),
    notes: `${countNote}${session.sessionNumber}. ${notes}`.trim(),
    authorizedBy: auditorText(session),
    ...(difference > 0 && { isSurplus: true }),
    createdAt: session.createdAt,
  };
}
