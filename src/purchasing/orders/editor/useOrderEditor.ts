import { useEffect, useMemo, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { errorMessage } from "#app/widgets/errorMessage";
import { useAction } from "#app/widgets/useAction";
import type { ProductId, SupplierId, TenantId } from "#core/db/records/ids";
import type { PurchaseOrder, PurchaseStatus } from "#core/db/records/purchase";
import type { Supplier } from "#core/db/records/supplier";
import {
  isReceiptFromSupplier,
  lastSupplierPrices,
} from "#purchasing/suppliers/detail/supplierPriceRules";
import { minimumOrderShortfall, purchaseOrderTotals } from "../orderCostRules";
import { readOrderedPacks, withOrderContent } from "../orderInputRules";
import { linePackCount } from "../orderLineRules";
import { isEditablePurchaseStatus, purchaseStatusLabels } from "../orderStatusRules";
import type { ReorderData } from "../purchaseOrderService";
import { buildOrderLines, buildReorderRows, type ReorderRow } from "../suggestion/reorderRowRules";
import { type ReorderSettings, reorderSettings } from "../suggestion/reorderSuggestionRules";
import {
  computeSalesVelocity,
  defaultSalesWeeks,
  type Period,
  reorderPeriod,
  type VelocityByProduct,
  weeklySalesByProduct,
} from "../suggestion/salesVelocityRules";

/** What a suggestion goes by, and for which store and time it was read. */
export interface LoadedStore {
  readonly storeId: TenantId;
  readonly period: Period;
  readonly data: ReorderData;
  readonly velocity: VelocityByProduct;
}

export interface EditedOrder {
  readonly businessId: TenantId;
  /** Missing while a new one is begun. */
  readonly order: PurchaseOrder | undefined;
  readonly firstStoreId: TenantId;
  readonly suppliers: readonly Supplier[];
  readonly isSessionReadOnly: boolean;
  /** Outlives the editor: after a change of status the products stay on the screen. */
  readonly loaded: LoadedStore | null;
  readonly onLoad: (loaded: LoadedStore) => void;
  /** Shows the order as it was stored. */
  readonly onStored: (order: PurchaseOrder) => void;
}

/** Five years of sales are enough to say what sells, and all that a device can hold at once. */
const mostWeeks = 260;
const noRows: readonly ReorderRow[] = [];

/** An order while somebody works on it: what is needed, what is ordered, and what that costs. */
export function useOrderEditor(edited: EditedOrder) {
  const { businessId, order, suppliers, loaded, onLoad, onStored } = edited;
  const [storeId, setStoreId] = useState(order?.storeId ?? edited.firstStoreId);
  const [supplierId, setSupplierId] = useState<SupplierId>(order?.supplierId ?? "");
  const [weeks, setWeeks] = useState(defaultSalesWeeks);
  const [typedSettings, setTypedSettings] = useState<Partial<ReorderSettings>>({});
  const [typedPacks, setTypedPacks] = useState(() => packsOfOrder(order));
  const [expectedDate, setExpectedDate] = useState(order?.expectedDate ?? "");
  const [notes, setNotes] = useState(order?.notes ?? "");
  const isReadOnly =
    edited.isSessionReadOnly || (order !== undefined && !isEditablePurchaseStatus(order.status));

  const wanted = `${storeId} ${weeks}`;
  const [read, setRead] = useState({ wanted: "", error: null as string | null });
  // biome-ignore lint/correctness/useExhaustiveDependencies: read again only for another store or time
  useEffect(() => {
    let isWanted = true;
    const period = reorderPeriod(new Date(), weeks);
    serviceRegistry.purchaseOrders.loadReorderData(businessId, storeId, period).then(
      (data) => {
        if (!isWanted) return;
        onLoad({ storeId, period, data, velocity: computeSalesVelocity(data, period) });
        setRead({ wanted, error: null });
      },
      (cause: unknown) => {
        console.error("[pedidos]", cause);
        if (!isWanted) return;
        setRead({ wanted, error: "No se pudieron leer los datos de la tienda." });
      },
    );
    return () => {
      isWanted = false;
    };
  }, [businessId, storeId, weeks]);

  const supplier = suppliers.find(({ id }) => id === supplierId);
  const known = loaded?.storeId === storeId ? loaded : null;
  const lastPrices = useMemo(() => {
    const receipts = supplier ? (known?.data.receipts ?? []) : [];
    return lastSupplierPrices(
      receipts.filter((receipt) => supplier && isReceiptFromSupplier(receipt, supplier)),
    );
  }, [known, supplier]);
  const settings = useMemo(
    () => reorderSettings(supplier, typedSettings),
    [supplier, typedSettings],
  );
  const rows = useMemo(() => {
    if (!known || !supplier) return noRows;
    const { products, orders } = known.data;
    const { velocity } = known;
    const source = { products, orders, supplier, velocity, lastPrices, settings };
    return buildReorderRows({ ...source, editedOrder: order });
  }, [known, supplier, lastPrices, settings, order]);

  /** Of a new order what is suggested, of another what it holds; and then what was typed. */
  const packFields = useMemo(
    () =>
      new Map(
        rows.map((row) => {
          const text = typedPacks.get(row.productId) ?? String(order ? 0 : row.suggestedPacks);
          return [row.productId, { text, ...readOrderedPacks(text, row) }];
        }),
      ),
    [rows, typedPacks, order],
  );
  const packs = useMemo(
    () => new Map([...packFields].map(([id, field]) => [id, field.packs])),
    [packFields],
  );
  const mistyped = rows.find(({ productId }) => packFields.get(productId)?.error);
  const lines = useMemo(() => {
    if (order && isReadOnly) return order.lines;
    // What the store doesn't carry any more stays as it was agreed on.
    const others = order?.lines.filter(({ productId }) => !packs.has(productId)) ?? [];
    return [...buildOrderLines(rows, packs), ...others];
  }, [rows, packs, order, isReadOnly]);
  const totals = useMemo(() => purchaseOrderTotals(lines), [lines]);
  const storedPacks = useMemo(() => packsOfOrder(order), [order]);
  const isChanged =
    !isReadOnly &&
    (notes.trim() !== (order?.notes ?? "") ||
      expectedDate !== (order?.expectedDate ?? "") ||
      [...typedPacks].some(([id, text]) => !order || text !== (storedPacks.get(id) ?? "0")));

  const content = {
    lines,
    expectedDate: expectedDate || undefined,
    notes: notes.trim() || undefined,
  };

  async function store(): Promise<PurchaseOrder> {
    if (mistyped) {
      throw new Error(`${mistyped.name}: ${packFields.get(mistyped.productId)?.error}`);
    }
    const stored = await serviceRegistry.purchaseOrders
      .save(businessId, { storeId, supplierId, ...content }, order?.id)
      .catch((cause: unknown) => {
        throw new Error(errorMessage(cause, "No se pudo guardar el pedido."));
      });
    onStored(stored);
    return stored;
  }

  const saving = useAction(async (then?: (stored: PurchaseOrder) => void) => {
    moving.clearError();
    const stored = await store();
    then?.(stored);
  });
  const moving = useAction(async (status: PurchaseStatus) => {
    if (!order) return;
    saving.clearError();
    // What can't be stored doesn't keep anybody from giving it up.
    const isGivenUp = status === "CANCELLED" && (lines.length === 0 || mistyped !== undefined);
    if (!isReadOnly && !isGivenUp) await store();
    const moved = await serviceRegistry.purchaseOrders
      .setStatus(businessId, order.id, status)
      .catch((cause: unknown) => {
        const general = `No se pudo pasar a ${purchaseStatusLabels[status]}.`;
        throw new Error(errorMessage(cause, general));
      });
    onStored(moved);
  });

  return {
    isReadOnly,
    /** Something would be lost with the page. */
    isChanged,
    /** As it is on the screen. */
    shownOrder: order && !isReadOnly ? withOrderContent(order, content) : order,
    storeId,
    changeStore(id: TenantId): void {
      setStoreId(id);
      setTypedPacks(new Map());
    },
    supplierId,
    supplier,
    changeSupplier(id: SupplierId): void {
      setSupplierId(id);
      setTypedSettings({});
      setTypedPacks(new Map());
    },
    weeks,
    setWeeks: (count: number) => setWeeks(Math.min(Math.max(1, Math.round(count)), mostWeeks)),
    settings,
    changeSetting: (name: keyof ReorderSettings, value: number) =>
      setTypedSettings((current) => ({ ...current, [name]: value })),
    rows,
    packs,
    packFields,
    setPacks: (productId: ProductId, typed: string | number) =>
      setTypedPacks((current) => new Map(current).set(productId, String(typed))),
    useSuggested: () =>
      setTypedPacks(
        new Map(rows.map(({ productId, suggestedPacks }) => [productId, String(suggestedPacks)])),
      ),
    expectedDate,
    setExpectedDate,
    notes,
    setNotes,
    lines,
    totals,
    shortfall: minimumOrderShortfall(totals.base, supplier?.minimumOrderCents),
    lastPrices,
    salesByWeek: () => (known ? weeklySalesByProduct(known.data, known.period) : new Map()),
    isLoading: read.wanted !== wanted,
    isSaving: saving.isRunning || moving.isRunning,
    error: moving.error ?? saving.error ?? read.error,
    save: () => saving.run(),
    changeStatus: moving.run,
    /** The order for its document, stored as it is shown; nothing when that failed. */
    async prepare(): Promise<PurchaseOrder | undefined> {
      if (isReadOnly) return order;
      let stored: PurchaseOrder | undefined;
      await saving.run((saved) => {
        stored = saved;
      });
      return stored;
    },
  };
}

export type OrderEditing = ReturnType<typeof useOrderEditor>;

/** As its fields hold them. */
const packsOfOrder = (order: PurchaseOrder | undefined): ReadonlyMap<ProductId, string> =>
  new Map(order?.lines.map((line) => [line.productId, String(linePackCount(line))]));
