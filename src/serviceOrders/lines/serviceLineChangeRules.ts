import { assertCents, type Cents } from "#core/db/money/cents";
import type { DeviceId, IsoTime, UserId } from "#core/db/records/ids";
import type {
  PartPurchase,
  ServiceLineId,
  ServiceOrder,
  ServiceOrderLine,
} from "#core/db/records/serviceOrder";
import { groupBy } from "#core/groupByRules";
import { lineCostCents } from "./partCostRules";
import {
  approvedAmountCents,
  discountableLines,
  discountReason,
  isLineActive,
  lineNetCents,
  newServiceLine,
  type ServiceLineInput,
  voidServiceLine,
} from "./serviceLineRules";

// A line is never edited: another one comes in its place and names it. Two devices can do that at once.

export interface ReplacedServiceLine {
  readonly voided: ServiceOrderLine;
  readonly line: ServiceOrderLine;
}

export function replaceServiceLine(
  order: ServiceOrder,
  before: ServiceOrderLine,
  input: ServiceLineInput,
  reason = "Editada",
): ReplacedServiceLine {
  if (before.orderId !== order.id) throw new Error("La linea no es de esta orden");
  if (before.kind !== input.kind) throw new Error("Al editar una linea no cambia su tipo");
  const by = { by: input.createdBy, at: input.now, reason };
  const { takenOff: _staysOnTheBill, ...voided } = voidServiceLine(before, by);
  const line = newServiceLine(order, input);
  const partPurchase = before.partPurchase
    ? repricePartPurchase(before.partPurchase, before, line)
    : line.partPurchase;
  return {
    voided,
    line: {
      ...line,
      ...(partPurchase && { partPurchase }),
      replacesLineId: before.id,
      ...approvalAfter(before, line),
    },
  };
}

/** Money of somebody's own follows the new cost. What a drawer paid was paid. */
export function repricePartPurchase(
  purchase: PartPurchase,
  before: ServiceOrderLine,
  after: ServiceOrderLine,
): PartPurchase {
  const isOwnMoney = purchase.paidWith === "DIGITAL" || purchase.paidWith === "OWN_MONEY";
  const isSame = before.unitCostCents === after.unitCostCents && before.quantity === after.quantity;
  return isOwnMoney && !isSame ? { ...purchase, amountCents: lineCostCents(after) } : purchase;
}

/** A lower price needs no new yes; of a higher one the part that was approved is remembered. */
function approvalAfter(
  before: ServiceOrderLine,
  after: ServiceOrderLine,
): Partial<ServiceOrderLine> {
  const net = lineNetCents(after);
  if (before.status === "APROBADA" && net <= lineNetCents(before)) return { status: "APROBADA" };
  const approved = approvedAmountCents(before);
  return approved === undefined ? {} : { approvedFloorCents: Math.min(net, approved) };
}

export type LineDiscounts = ReadonlyMap<ServiceLineId, Cents>;

export interface DiscountActor {
  readonly actorId: UserId;
  readonly deviceId: DeviceId;
  readonly now: IsoTime;
}

/** The lines that a discount changes, each with the one that comes in its place. 0 takes a discount back. */
export function planServiceLineDiscounts(
  order: ServiceOrder,
  lines: readonly ServiceOrderLine[],
  discounts: LineDiscounts,
  { actorId, deviceId, now }: DiscountActor,
  newId: () => string,
): ReplacedServiceLine[] {
  if ([...discounts.keys()].some((id) => !lines.some((line) => line.id === id))) {
    throw new Error("La linea no es de esta orden");
  }
  const open = new Set(discountableLines(lines));
  return lines.flatMap((line) => {
    const discountCents = assertCents(discounts.get(line.id) ?? line.discountCents ?? 0);
    if (discountCents === (line.discountCents ?? 0)) return [];
    if (!open.has(line)) throw new Error(`"${line.description}" ya no admite descuento`);
    const { kind, productId, description, quantity, unitPriceCents, unitCostCents } = line;
    const input: ServiceLineInput = {
      id: newId(),
      kind,
      productId,
      description,
      quantity,
      unitPriceCents,
      unitCostCents,
      discountCents,
      createdBy: actorId,
      deviceId,
      now,
    };
    const replaced = replaceServiceLine(order, line, input, discountReason);
    return [{ ...replaced, line: { ...replaced.line, createdAt: line.createdAt } }];
  });
}

/** The first line of each chain of replacements, as far as it is among the given ones. */
export function chainRoots(
  lines: readonly ServiceOrderLine[],
): ReadonlyMap<ServiceLineId, ServiceLineId> {
  const byId = new Map(lines.map((line) => [line.id, line]));
  const rootOf = ({ id }: ServiceOrderLine): ServiceLineId => {
    const seen = new Set<ServiceLineId>([id]);
    let root = id;
    for (;;) {
      const earlier = byId.get(root)?.replacesLineId;
      if (!earlier || seen.has(earlier)) return root;
      seen.add(earlier);
      root = earlier;
    }
  };
  return new Map(lines.map((line) => [line.id, rootOf(line)]));
}

/** A replacement stands where the replaced line stood. */
export function sortServiceLines(lines: readonly ServiceOrderLine[]): ServiceOrderLine[] {
  const roots = chainRoots(lines);
  const keyOf = (line: ServiceOrderLine) => `${line.createdAt}|${roots.get(line.id)}|${line.id}`;
  const keys = new Map(lines.map((line) => [line, keyOf(line)]));
  return [...lines].sort((a, b) => ((keys.get(a) ?? "") < (keys.get(b) ?? "") ? -1 : 1));
}

/**
 * Lines as every device must see them: of several that came in the place of one, on devices that were out of touch, only
 * the charged one counts, or else the latest. Where somebody took one of them off the bill, only what was charged does.
 */
export function reconcileServiceLines(lines: readonly ServiceOrderLine[]): ServiceOrderLine[] {
  const roots = chainRoots(lines);
  const replaced = new Set(lines.map(({ replacesLineId }) => replacesLineId));
  const isTakenOff = (line: ServiceOrderLine) =>
    line.takenOff || (!isLineActive(line) && !replaced.has(line.id));
  const changes = new Map<ServiceOrderLine, Partial<ServiceOrderLine>>();
  for (const chain of groupBy(lines, ({ id }) => roots.get(id)).values()) {
    if (chain.length < 2) continue;
    const active = chain.filter(isLineActive);
    const { counting, voidReason } = settleChain(active, chain.some(isTakenOff));
    const bought = chain.find(isBoughtPart)?.partPurchase;
    for (const line of active) {
      if (!counting.includes(line)) {
        changes.set(line, { status: "ANULADA", voidReason });
      } else if (bought && line.partPurchase?.paidWith === "PENDING") {
        changes.set(line, { partPurchase: bought }); // another device paid what this one corrected
      }
    }
  }
  return lines.map((line) => {
    const change = changes.get(line);
    return change ? { ...line, ...change } : line;
  });
}

/** Which lines of a chain count, and why the others don't. */
function settleChain(active: readonly ServiceOrderLine[], isTakenOff: boolean) {
  const charged = active.filter(({ saleId }) => saleId);
  if (charged.length > 0) {
    return { counting: charged, voidReason: "Corregía una línea que ya se cobró en otro equipo" };
  }
  if (isTakenOff) {
    return { counting: [], voidReason: "Corregía una línea que se anuló en otro equipo" };
  }
  const latest = active.filter((line) => !active.some((other) => isLater(other, line)));
  return { counting: latest, voidReason: "Otro equipo cambió esta línea después" };
}

const isBoughtPart = ({ partPurchase }: ServiceOrderLine): boolean =>
  partPurchase !== undefined && partPurchase.paidWith !== "PENDING" && !partPurchase.refund;

const isLater = (a: ServiceOrderLine, b: ServiceOrderLine): boolean =>
  a.updatedAt === b.updatedAt ? a.id > b.id : a.updatedAt > b.updatedAt;
