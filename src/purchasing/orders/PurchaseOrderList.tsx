/*
 * Shows purchase orders as columns or as phone rows, through one RecordList. It keeps no state:
 * the caller passes the orders already filtered, finds the names, and decides what opening one
 * does. Both layouts use the same name functions and the same total, so an order reads alike in
 * each.
 */
import { ClipboardList } from "lucide-react";
import { EmptyState } from "#app/widgets/EmptyState";
import { type Column, RecordList } from "#app/widgets/RecordList";
import { formatMoney } from "#core/db/money/cents";
import type { PurchaseOrder } from "#core/db/records/purchase";
import { OrderStatusBadge } from "./OrderStatusBadge";
import { purchaseOrderTotals } from "./orderCostRules";
import { formatOrderDate } from "./orderFormat";

interface PurchaseOrderListProps {
  orders: readonly PurchaseOrder[];
  /**
   * Chooses the text for an empty list, so that orders still being read aren't reported as none.
   */
  isLoading: boolean;
  /** The filter behind the list. */
  listKey: string;
  /**
   * The caller looks the name up, since it holds the suppliers; storeName works the same way for
   * stores.
   */
  supplierName: (order: PurchaseOrder) => string;
  storeName: (order: PurchaseOrder) => string;
  onOpen: (order: PurchaseOrder) => void;
}

export function PurchaseOrderList(props: PurchaseOrderListProps) {
  const { orders, isLoading, listKey, supplierName, storeName, onOpen } = props;
  // Built inside the component because two of the cells are the caller's own functions.
  const columns: readonly Column<PurchaseOrder>[] = [
    { title: "Pedido", cell: ({ orderNumber }) => <strong>{orderNumber}</strong> },
    { title: "Proveedor", cell: supplierName },
    { title: "Tienda", cell: storeName },
    { title: "Fecha prevista", cell: ({ expectedDate }) => formatOrderDate(expectedDate) },
    { title: "Total", isNumeric: true, cell: totalText },
    { title: "Estado", cell: ({ status }) => <OrderStatusBadge status={status} /> },
  ];
  return (
    <RecordList
      label="Pedidos"
      items={orders}
      keyOf={({ id }) => id}
      columns={columns}
      listKey={listKey}
      onOpen={onOpen}
      isFaded={({ status }) => status === "CANCELLED"}
      phoneRow={(order) => ({
        title: supplierName(order),
        subtitle: `${order.orderNumber} · ${storeName(order)}`,
        more: (
          <>
            <OrderStatusBadge status={order.status} />
            {order.expectedDate && formatOrderDate(order.expectedDate)}
          </>
        ),
        trailing: totalText(order),
      })}
      empty={
        isLoading ? (
          <EmptyState icon={ClipboardList} title="Cargando pedidos..." />
        ) : (
          <EmptyState
            icon={ClipboardList}
            title="Sin pedidos"
            description="Elige una tienda y un proveedor para ver qué conviene pedir."
          />
        )
      }
    />
  );
}

/**
 * Worked out from the lines each time it is shown, so it follows them; the phone row and the
 * column share it.
 */
const totalText = ({ lines }: PurchaseOrder): string =>
  formatMoney(purchaseOrderTotals(lines).total);
