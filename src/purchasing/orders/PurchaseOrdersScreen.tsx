/*
 * Switches between the list of orders and the editor of a single one. `opened` decides: null shows
 * the list, an empty object begins a new order, and one with an order edits it. The editor hands
 * back what it has stored, and after goods are received the order is read again, so the editor
 * goes on with the newest record. Going back passes through onLeaveOrder, which lets the caller
 * hold the closing back.
 */
import { Plus } from "lucide-react";
import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { storeDisplayName } from "#app/widgets/displayNameRules";
import { FilterChip } from "#app/widgets/FilterChip";
import { Notice } from "#app/widgets/Notice";
import { PageContainer } from "#app/widgets/PageContainer";
import { PageHeader } from "#app/widgets/PageHeader";
import { showTop } from "#app/widgets/showTop";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { PurchaseOrder, PurchaseStatus } from "#core/db/records/purchase";
import { supplierDisplayName } from "#purchasing/suppliers/supplierMatchRules";
import { useSupplierList } from "#purchasing/suppliers/useSupplierList";
import { OrderEditor } from "./editor/OrderEditor";
import type { LoadedStore } from "./editor/useOrderEditor";
import { PurchaseOrderList } from "./PurchaseOrderList";
import styles from "./PurchaseOrdersScreen.module.css";

/** Without statuses it shows all of them. */
const orderStatusFilters: readonly { label: string; statuses?: readonly PurchaseStatus[] }[] = [
  { label: "Todos" },
  { label: "Borrador", statuses: ["DRAFT"] },
  { label: "Solicitudes", statuses: ["RFQ", "RFQ_SENT"] },
  { label: "Órdenes de compra", statuses: ["ORDERED"] },
  { label: "Recibida parcial", statuses: ["PARTIAL"] },
  { label: "Recibida", statuses: ["RECEIVED"] },
  { label: "Cancelada", statuses: ["CANCELLED"] },
];

interface PurchaseOrdersScreenProps {
  /** Whether the opened order has something that isn't stored yet. */
  onChangedChange: (isChanged: boolean) => void;
  /** Closes the order, once nothing holds it back. */
  onLeaveOrder: (close: () => void) => void;
  onBackToApps: () => void;
}

/** What the business orders from its suppliers. */
export function PurchaseOrdersScreen(props: PurchaseOrdersScreenProps) {
  const { onChangedChange, onLeaveOrder, onBackToApps } = props;
  const { stores, isReadOnly } = useSession();
  const { businessId, suppliers, isLoading, loadError } = useSupplierList();
  // readOrders answers failures as a value too, so a missing result here means that nothing has
  // been read yet.
  const stored = useLiveQuery(() => readOrders(businessId), [businessId]);
  // Holds the filter object itself: the active chip is found by identity, which works because the
  // array is made once for the module.
  const [filter, setFilter] = useState(orderStatusFilters[0]);
  /** The editor is about no order while a new one is begun. */
  const [opened, setOpened] = useState<{ readonly order?: PurchaseOrder } | null>(null);
  // Kept here and not in the editor, which is mounted anew whenever its key changes and would lose
  // it at every step.
  const [loaded, setLoaded] = useState<LoadedStore | null>(null);

  async function showReceived({ id }: PurchaseOrder) {
    try {
      // Read again because the order in hand was taken before the reception. If it is no longer
      // there, the list comes back.
      const order = await serviceRegistry.purchaseOrders.get(businessId, id);
      setOpened(order ? { order } : null);
    } catch (cause) {
      // The goods are in. With the old order on the screen somebody might receive them again.
      console.error("[pedidos]", cause);
      setOpened(null);
    }
  }

  if (opened) {
    const { order } = opened;
    // Part of the editor's key. An order received in part twice keeps its id and the status
    // PARTIAL, but quantities going from 4 to 6 still change the key and give a fresh editor.
    // Lines without a received quantity add nothing.
    const received = order?.lines.flatMap(({ receivedQuantity }) => receivedQuantity ?? []);
    return (
      // Around the editor: that is another one after each step of the order, whose buttons stand at its end.
      <div ref={showTop}>
        <OrderEditor
          key={[order?.id, order?.status, received].join()}
          businessId={businessId}
          order={order}
          suppliers={suppliers}
          loaded={loaded}
          onLoad={setLoaded}
          onStored={(changed) => setOpened({ order: changed })}
          onReceived={showReceived}
          onChangedChange={onChangedChange}
          onBack={() =>
            onLeaveOrder(() => {
              // Runs when the caller lets the order go. Both are cleared together, so the next
              // order doesn't begin with this one's loaded store.
              setOpened(null);
              setLoaded(null);
            })
          }
        />
      </div>
    );
  }

  const visible = (stored?.orders ?? []).filter(
    ({ status }) => filter?.statuses?.includes(status) ?? true,
  );
  // Only one message fits: a failed reading of the orders goes before one of the suppliers.
  const error = stored?.error ?? loadError;
  return (
    <PageContainer>
      <PageHeader
        title="Pedidos"
        onBack={onBackToApps}
        isReadOnly={isReadOnly}
        actions={<ActionButton label="Nuevo pedido" icon={Plus} onClick={() => setOpened({})} />}
      />
      <div className={styles.filters}>
        {orderStatusFilters.map((one) => (
          <FilterChip
            key={one.label}
            label={one.label}
            isActive={one === filter}
            onClick={() => setFilter(one)}
          />
        ))}
      </div>
      {error && <Notice variant="danger">{error}</Notice>}
      <PurchaseOrderList
        orders={visible}
        isLoading={isLoading || !stored}
        listKey={filter?.label ?? ""}
        supplierName={({ supplierId }) => {
          // An order can outlast its supplier, so one that isn't found gets a text instead of an
          // empty cell.
          const supplier = suppliers.find(({ id }) => id === supplierId);
          return supplier ? supplierDisplayName(supplier) : "Proveedor borrado";
        }}
        storeName={({ storeId }) =>
          storeDisplayName(
            stores.find(({ id }) => id === storeId),
            "Tienda",
          )
        }
        onOpen={(order) => setOpened({ order })}
      />
    </PageContainer>
  );
}

/**
 * Both outcomes have the same shape, orders and error, so the screen reads a failure like any
 * other result. The cause goes to the console and the person gets a plain sentence.
 */
const readOrders = (businessId: string) =>
  serviceRegistry.purchaseOrders.list(businessId).then(
    (orders) => ({ orders, error: null }),
    (cause: unknown) => {
      console.error("[pedidos]", cause);
      return { orders: [], error: "No se pudo leer la lista de pedidos." };
    },
  );
