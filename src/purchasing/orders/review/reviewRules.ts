import { isValidIsoDay } from "#core/calendar";
import { allFinite } from "#core/db/money/numbers";
import type { ProductId } from "#core/db/records/ids";
import type { ReorderRow } from "../suggestion/reorderRowRules";
import type { ReorderSettings } from "../suggestion/reorderSuggestionRules";

// What a model is asked about an order, and what may come of its answer. The device and the server both hold to it.

/** A product without its name: nobody outside learns what the shop sells. */
export interface ReviewItem {
  readonly ref: number;
  /** The oldest week first. */
  readonly weeklyUnits: readonly number[];
  readonly stock: number;
  readonly suggestedPacks: number;
  readonly packSize: number;
}

export interface ReviewRequest extends Pick<ReorderSettings, "leadTimeDays" | "orderEveryDays"> {
  readonly today: string;
  readonly items: readonly ReviewItem[];
}

export interface ReviewAdjustment {
  readonly ref: number;
  readonly deltaPacks: number;
  readonly reason: string;
}

const mostItems = 120;
const mostWeeks = 8;
const longestReason = 160;

/** What is worth asking about, in the order of the rows. */
export function buildReviewItems(
  rows: readonly ReorderRow[],
  salesByWeek: ReadonlyMap<ProductId, readonly number[]>,
): { readonly productId: ProductId; readonly item: ReviewItem }[] {
  return rows
    .flatMap((row) => {
      const weeks = salesByWeek.get(row.productId) ?? [0];
      const isSold = weeks.some((units) => units > 0);
      return row.suggestedPacks > 0 || isSold ? [{ row, weeks }] : [];
    })
    .slice(0, mostItems)
    .map(({ row: { productId, stock, suggestedPacks, packSize }, weeks }, ref) => ({
      productId,
      item: {
        ref,
        weeklyUnits: weeks.slice(-mostWeeks),
        stock: Number.isFinite(stock) ? stock : 0,
        suggestedPacks,
        packSize,
      },
    }));
}

/** By how many packs a proposal may change an item, up or down. */
export const largestDelta = ({ suggestedPacks }: Pick<ReviewItem, "suggestedPacks">): number =>
  Math.max(10, 5 * suggestedPacks);

/** The adjustments that hold to the limits, one for each item. */
export function parseReviewAdjustments(
  body: unknown,
  items: readonly ReviewItem[],
): ReviewAdjustment[] {
  const itemByRef = new Map(items.map((item) => [item.ref, item]));
  const accepted: ReviewAdjustment[] = [];
  for (const entry of adjustmentsOf(body) ?? []) {
    const { ref, deltaPacks, reason } = (entry ?? {}) as Record<string, unknown>;
    const item = itemByRef.get(ref as number);
    const text = typeof reason === "string" ? cleanReason(reason) : "";
    const isAllowed =
      item !== undefined &&
      Number.isInteger(deltaPacks) &&
      deltaPacks !== 0 &&
      Math.abs(Number(deltaPacks)) <= largestDelta(item);
    if (!isAllowed || !text) continue;
    itemByRef.delete(item.ref); // only the first one counts
    accepted.push({ ref: item.ref, deltaPacks: Number(deltaPacks), reason: text });
  }
  return accepted;
}

/** The list as it was sent; nothing where there is none. */
export function adjustmentsOf(body: unknown): readonly unknown[] | undefined {
  const { adjustments } = (body ?? {}) as Record<string, unknown>;
  return Array.isArray(adjustments) ? adjustments : undefined;
}

const cleanReason = (reason: string): string =>
  reason.replace(/\s+/g, " ").trim().slice(0, longestReason).trim();

/** The request, if it is one. */
export function parseReviewRequest(body: unknown): ReviewRequest | undefined {
  const { today, leadTimeDays, orderEveryDays, items } = (body ?? {}) as Partial<ReviewRequest>;
  const isRequest =
    typeof today === "string" &&
    isValidIsoDay(today) &&
    isCount(leadTimeDays) &&
    isCount(orderEveryDays) &&
    Array.isArray(items) &&
    items.length > 0 &&
    items.length <= mostItems &&
    items.every(isItem);
  // Only what was asked for goes on: nothing else that somebody wrote into it.
  return isRequest
    ? {
        today,
        leadTimeDays,
        orderEveryDays,
        items: items.map(({ ref, weeklyUnits, stock, suggestedPacks, packSize }: ReviewItem) => ({
          ...{ ref, weeklyUnits, stock, suggestedPacks, packSize },
        })),
      }
    : undefined;
}

const isCount = (value: unknown): value is number => Number.isFinite(value) && Number(value) >= 0;

function isItem(value: unknown, place: number): value is ReviewItem {
  const { ref, weeklyUnits, stock, suggestedPacks, packSize } = (value ??
    {}) as Partial<ReviewItem>;
  return (
    ref === place &&
    Array.isArray(weeklyUnits) &&
    weeklyUnits.length > 0 &&
    weeklyUnits.length <= mostWeeks &&
    allFinite(stock, ...weeklyUnits) &&
    isCount(suggestedPacks) &&
    Number.isInteger(suggestedPacks) &&
    isCount(packSize) &&
    packSize > 0
  );
}

/** Why there is no answer, as the server and the device name it. */
export type ReviewFailure = keyof typeof reviewErrorMessages;

export const reviewErrorMessages = {
  BAD_REQUEST: "No hay datos suficientes para revisar este pedido.",
  RATE_LIMIT: "Demasiadas consultas seguidas. Espera un minuto.",
  AI_NOT_CONFIGURED: "La revisión con IA no está disponible todavía.",
  AI_UNAVAILABLE: "La IA no respondió. Intenta de nuevo en un momento.",
  OFFLINE: "Sin conexión. Conéctate a internet para revisar con IA.",
  BAD_RESPONSE: "La respuesta no se entendió. Intenta de nuevo.",
} as const;
