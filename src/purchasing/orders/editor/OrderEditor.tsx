import { PackageSearch, Truck } from "lucide-react";
import { useEffect, useEffectEvent, useMemo, useRef, useState } from "react";
import { isBakery } from "#admin/stores/businessTypeRules";
import { storeGroupOf } from "#admin/stores/storeScopeRules";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { useBackClose } from "#app/widgets/backClose";
import { storeDisplayName } from "#app/widgets/displayNameRules";
import { EmptyState } from "#app/widgets/EmptyState";
import { FieldGrid } from "#app/widgets/Field";
import { Notice } from "#app/widgets/Notice";
import { PageContainer } from "#app/widgets/PageContainer";
import { PageHeader } from "#app/widgets/PageHeader";
import { SectionCard } from "#app/widgets/SectionCard";
import { SelectField } from "#app/widgets/SelectField";
import { TextareaField } from "#app/widgets/TextareaField";
import { TextField } from "#app/widgets/TextField";
import type { PurchaseOrder } from "#core/db/records/purchase";
import { supplierDisplayName } from "#purchasing/suppliers/supplierMatchRules";
import { SendToSupplierPanel } from "../document/SendToSupplierPanel";
import { OrderStatusBadge } from "../OrderStatusBadge";
import { canReceiveOrder } from "../orderReceptionRules";
import { ReceiveOrderDialog } from "../receiving/ReceiveOrderDialog";
import { ReorderReviewPanel } from "../review/ReorderReviewPanel";
import { OrderActions } from "./OrderActions";
import styles from "./OrderEditor.module.css";
import { OrderTotalsBox } from "./OrderTotalsBox";
import { ReorderSettingsPanel } from "./ReorderSettingsPanel";
import { ReorderTable } from "./ReorderTable";
import { type EditedOrder, useOrderEditor } from "./useOrderEditor";

interface OrderEditorProps extends Omit<EditedOrder, "firstStoreId" | "isSessionReadOnly"> {
  onChangedChange: (isChanged: boolean) => void;
  onBack: () => void;
  /** Goods of the order came in: it is another one now. */
  onReceived: (order: PurchaseOrder) => void;
}

/** One order: from what will run out to the goods that arrive. */
export function OrderEditor(props: OrderEditorProps) {
  const { order, suppliers, onBack, onReceived } = props;
  const { user, storeId, stores, isReadOnly: isSessionReadOnly } = useSession();
  const editing = useOrderEditor({ ...props, firstStoreId: storeId, isSessionReadOnly });
  const { rows, packs, supplier, isReadOnly, shownOrder, isChanged } = editing;
  const tellChanged = useEffectEvent(props.onChangedChange);
  useEffect(() => {
    tellChanged(isChanged);
    return () => tellChanged(false);
  }, [isChanged]);
  const [isReceiving, setIsReceiving] = useState(false);
  useBackClose(true, onBack);
  const problem = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // The buttons stand below a long list of products.
    if (editing.error) problem.current?.scrollIntoView({ block: "center" });
  }, [editing.error]);
  const products = useMemo(() => new Map(rows.map((row) => [row.productId, row])), [rows]);

  const group = storeGroupOf(storeId, stores);
  const store = group.find(({ id }) => id === editing.storeId);
  const storeName = storeDisplayName(store, "Tienda");
  const entries = rows.flatMap((row) => {
    const count = packs.get(row.productId) ?? 0;
    return count > 0 ? [{ row, packs: count, storeName }] : [];
  });
  const canReceive = order !== undefined && canReceiveOrder(order, user, storeId);
  const offered = suppliers.filter(({ id, active }) => active || id === order?.supplierId);

  return (
    <PageContainer>
      <PageHeader
        title={order?.orderNumber ?? "Nuevo pedido"}
        backLabel="Pedidos"
        onBack={onBack}
        isReadOnly={isSessionReadOnly}
        actions={
          canReceive && (
            <ActionButton
              label="Recibir pedido"
              disabled={rows.length === 0}
              onClick={() => setIsReceiving(true)}
            />
          )
        }
      />
      <SectionCard>
        <FieldGrid>
          <SelectField
            label="Tienda"
            options={group.map((one) => ({
              value: one.id,
              label: storeDisplayName(one, "Tienda"),
            }))}
            value={editing.storeId}
            disabled={isReadOnly || order !== undefined}
            onChange={editing.changeStore}
          />
          <SelectField
            label="Proveedor"
            placeholder="Elige un proveedor"
            options={offered.map((one) => ({ value: one.id, label: supplierDisplayName(one) }))}
            value={editing.supplierId}
            disabled={isReadOnly || order !== undefined}
            onChange={editing.changeSupplier}
          />
          <TextField
            label="Fecha prevista"
            type="date"
            value={editing.expectedDate}
            disabled={isReadOnly}
            onChange={editing.setExpectedDate}
          />
          {order && (
            <div className={styles.status}>
              <span className={styles.statusLabel}>Estado</span>
              <OrderStatusBadge status={order.status} />
            </div>
          )}
        </FieldGrid>
      </SectionCard>
      {supplier && !isReadOnly && <ReorderSettingsPanel editing={editing} />}
      <div ref={problem} className={styles.problem}>
        {editing.error && <Notice variant="danger">{editing.error}</Notice>}
      </div>
      {rows.length > 0 ? (
        <ReorderTable
          rows={rows}
          fields={editing.packFields}
          storeName={storeName}
          isReadOnly={isReadOnly}
          onChangePacks={editing.setPacks}
        />
      ) : (
        <SectionCard>
          <NoProducts
            hasSupplier={supplier !== undefined}
            isLoading={editing.isLoading}
            usesMaterials={isBakery(store?.businessType)}
          />
        </SectionCard>
      )}
      {!isReadOnly && rows.length > 0 && <ReorderReviewPanel editing={editing} />}
      <SectionCard>
        <div className={styles.end}>
          <TextareaField
            label="Notas"
            value={editing.notes}
            disabled={isReadOnly}
            onChange={editing.setNotes}
          />
          <OrderTotalsBox editing={editing} />
        </div>
      </SectionCard>
      <OrderActions
        order={order}
        editing={editing}
        store={store}
        entries={entries}
        isSessionReadOnly={isSessionReadOnly}
      />
      {shownOrder && supplier && shownOrder.lines.length > 0 && (
        <SendToSupplierPanel
          order={shownOrder}
          supplier={supplier}
          products={products}
          onPrepare={editing.prepare}
        />
      )}
      {isReceiving && order && supplier && (
        <ReceiveOrderDialog
          order={order}
          supplier={supplier}
          products={products}
          lastPrices={editing.lastPrices}
          onClose={() => setIsReceiving(false)}
          onReceived={() => {
            setIsReceiving(false);
            onReceived(order);
          }}
        />
      )}
    </PageContainer>
  );
}

interface NoProductsProps {
  hasSupplier: boolean;
  isLoading: boolean;
  /** Which nobody can order here: the supplier may bring nothing else. */
  usesMaterials: boolean;
}

function NoProducts({ hasSupplier, isLoading, usesMaterials }: NoProductsProps) {
  if (!hasSupplier) {
    return (
      <EmptyState
        icon={Truck}
        title="Elige un proveedor"
        description="Salen todos sus productos con el sugerido."
      />
    );
  }
  return isLoading ? (
    <EmptyState icon={PackageSearch} title="Calculando el sugerido..." />
  ) : (
    <EmptyState
      icon={PackageSearch}
      title="Sin productos de este proveedor"
      description={
        usesMaterials
          ? "Aquí se piden productos para la venta: si te los trae, asígnales este proveedor en Productos. Los insumos no llevan pedido: regístralos en Recepción cuando lleguen."
          : "Asígnale el proveedor a sus productos en Productos o registra una recepción."
      }
    />
  );
}
