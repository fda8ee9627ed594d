/*
 * Holds the state of one reception and registers it. Only what the user enters is state; rows,
 * errors, alerts, items and totals are worked out from it on every render, so they can't drift
 * apart. Registering sends exactly these values, together with the units per product for the
 * order.
 */
import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { useAction } from "#app/widgets/useAction";
import { limaDate } from "#core/calendar";
import type { ProductId } from "#core/db/records/ids";
import type { PurchaseOrder } from "#core/db/records/purchase";
import type { Supplier } from "#core/db/records/supplier";
import { documentTotal, withoutIgv } from "#purchasing/purchaseTaxRules";
import type { LastPrice } from "#purchasing/suppliers/detail/supplierPriceRules";
import { unitsOfPacks } from "../orderLineRules";
import { buildReceptionLine } from "../orderReceptionRules";
import { priceJumpAlerts, priceRiseAlertPercent } from "../priceJumpRules";
import {
  expectedDrafts,
  type OrderedProduct,
  pendingLines,
  type ReceivingDraft,
  readReceivedRows,
  refillPrices,
} from "./receivingRules";

export interface Reception {
  readonly order: PurchaseOrder;
  readonly supplier: Supplier;
  readonly products: ReadonlyMap<ProductId, OrderedProduct>;
  readonly lastPrices: ReadonlyMap<ProductId, LastPrice>;
  /** The goods are in stock. */
  readonly onReceived: () => void;
}

/** The goods of an order as they come off the truck, counted in packs. */
export function useReceiveOrder({ order, supplier, products, lastPrices, onReceived }: Reception) {
  const { user } = useSession();
  // Taken once, when the form opens. If the order changes meanwhile, the lines under the user's
  // hands stay, and the drafts keep matching them.
  const [pending] = useState(() => pendingLines(order));
  const [drafts, setDrafts] = useState(() => expectedDrafts(pending));
  // Has to start as true, because expectedDrafts fills in prices without IGV.
  const [pricesWithoutIgv, setPricesWithoutIgv] = useState(true);
  const [invoiceNumber, setInvoiceNumber] = useState("");
  const [invoiceDate, setInvoiceDate] = useState(() => limaDate(Date.now()));
  const [limit, setLimit] = useState(priceRiseAlertPercent);
  const { rows, errors } = readReceivedRows(pending, drafts, products, lastPrices);
  const isInvalid = errors.size > 0;
  const alerts = priceJumpAlerts(rows, limit, pricesWithoutIgv);
  // Built from the valid rows only, so a line with an error is missing from the items and the
  // totals until it is put right.
  const currentItems = rows.map((row) =>
    buildReceptionLine(row, products.get(row.line.productId)?.unit ?? "UND"),
  );
  const invoiceTotal = documentTotal(currentItems, pricesWithoutIgv);

  // Everything is checked before anything is stored, and a failed check throws. onReceived runs
  // only once the receipt is registered.
  const register = useAction(async () => {
    if (!invoiceNumber.trim()) throw new Error("Escribe el número de factura o guía.");
    if (isInvalid) {
      throw new Error("Revisa las cantidades: no pueden pasar lo que falta llegar.");
    }
    // Zeros in all lines are no error, but leave no rows.
    if (rows.length === 0) throw new Error("No hay nada que recibir.");
    // The order is counted in units, the form in packs: 1.5 packs of 12 go out as 18 units.
    await serviceRegistry.inventory.registerPurchaseReceipt({
      effectiveTenantId: order.storeId,
      supplierName: supplier.legalName,
      supplierId: supplier.id,
      supplierRuc: supplier.ruc,
      invoiceNumber,
      invoiceDate,
      currentItems,
      pricesWithoutIgv,
      invoiceTotal,
      currentUser: user,
      purchaseOrder: {
        id: order.id,
        unitsByProduct: new Map(
          rows.map(({ line, packs }) => [line.productId, unitsOfPacks(line, packs)]),
        ),
        priceAlerts: alerts,
      },
    });
    onReceived();
  }, "No se pudo registrar la recepción.");

  return {
    pending,
    drafts,
    // Builds on the current drafts and copies the map, so that React sees a new value and changes
    // in quick succession don't undo each other.
    change(productId: ProductId, changes: Partial<ReceivingDraft>): void {
      setDrafts((current) => {
        const draft = current.get(productId) ?? { packs: "", price: "" };
        return new Map(current).set(productId, { ...draft, ...changes });
      });
    },
    pricesWithoutIgv,
    // To be called when the kind really changes: refillPrices recognises a filled-in price by
    // comparing it with the expected price of the other kind. Drafts and kind have to change
    // together, or prices would be read as the wrong kind.
    changePriceKind(isWithoutIgv: boolean): void {
      setDrafts((current) => refillPrices(current, pending, isWithoutIgv));
      setPricesWithoutIgv(isWithoutIgv);
    },
    invoiceNumber,
    setInvoiceNumber,
    invoiceDate,
    setInvoiceDate,
    limit,
    setLimit,
    alerts,
    errors,
    currentItems,
    /** Without IGV, as orders are agreed on. */
    total: pricesWithoutIgv ? documentTotal(currentItems, false) : withoutIgv(invoiceTotal),
    /** What the document says in all. */
    invoiceTotal,
    isInvalid,
    register,
  };
}

export type OrderReception = ReturnType<typeof useReceiveOrder>;
