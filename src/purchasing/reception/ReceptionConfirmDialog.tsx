import { PackageCheck } from "lucide-react";
import { useId, useState } from "react";
import { chainRootId } from "#admin/stores/storeScopeRules";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { ModalShell } from "#app/widgets/ModalShell";
import { Notice } from "#app/widgets/Notice";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import { displayDate, limaDate } from "#core/calendar";
import { moneyText } from "#core/db/money/soles";
import type { Product, RawMaterial } from "#core/db/records/product";
import type { PurchaseReceipt } from "#core/db/records/purchase";
import { findOrderOfGoods } from "../orders/orderReceptionRules";
import { addedIgvText } from "../purchaseTaxRules";
import { unusualCostText } from "../usualCostRules";
import { CreditNoteNotice } from "./CreditNoteNotice";
import { DeliveredBeforeDialog } from "./DeliveredBeforeDialog";
import styles from "./ReceiptDialogs.module.css";
import { receivedQuantityLabel } from "./receivedQuantityLabel";
import { enteredCostText, lineName, type PurchaseReceiptLine } from "./receptionLineRules";
import { SameDocumentNotice } from "./SameDocumentNotice";
import { findDeliveriesWithoutInvoice, findSameDocument } from "./sameDocumentRules";
import type { Reception } from "./useReception";

interface ReceptionConfirmDialogProps {
  reception: Reception;
  products: readonly Product[];
  rawMaterials: readonly RawMaterial[];
  /** What came in before. */
  receipts: readonly PurchaseReceipt[];
}

/** The last look before the goods are in stock. It stays until they are, and says why when they aren't. */
export function ReceptionConfirmDialog(props: ReceptionConfirmDialogProps) {
  const { reception, products, rawMaterials, receipts } = props;
  const { knownSupplier, invoiceNumber, currentItems, pricesWithoutIgv, register } = reception;
  const titleId = useId();
  const [areNewGoods, setAreNewGoods] = useState(false);
  const document = [receipts, knownSupplier, invoiceNumber] as const;
  const earlier = findSameDocument(...document);
  const deliveries = findDeliveriesWithoutInvoice(...document, currentItems, limaDate(Date.now()));
  const { storeId, stores } = useSession();
  const businessId = chainRootId(storeId, stores);
  const orders = useLiveQuery(
    () => serviceRegistry.purchaseOrders.list(businessId).catch(() => []),
    [businessId],
  );
  const order = findOrderOfGoods(orders ?? [], storeId, knownSupplier.supplierId, currentItems);
  if (deliveries.length > 0 && !earlier && !areNewGoods) {
    return (
      <DeliveredBeforeDialog
        invoiceNumber={invoiceNumber}
        deliveries={deliveries}
        items={currentItems}
        action={reception.joinDelivery}
        onNewGoods={() => setAreNewGoods(true)}
        onClose={reception.closeConfirmModal}
      />
    );
  }

  function doubtOf(line: PurchaseReceiptLine) {
    const { productId, rawMaterialId } = line;
    const usualCost =
      products.find(({ id }) => id === productId)?.costPrice ??
      rawMaterials.find(({ id }) => id === rawMaterialId)?.costPerUnit;
    const text = unusualCostText(line, usualCost, pricesWithoutIgv);
    return text && <small className={styles.doubt}>{text}</small>;
  }

  return (
    <ModalShell
      id={titleId}
      title="¿Estás seguro de cargar esta factura?"
      icon={PackageCheck}
      onClose={reception.closeConfirmModal}
      isBusy={register.isRunning}
      ignoresClicksBeside
      footer={
        <>
          {register.error && <Notice variant="danger">{register.error}</Notice>}
          <ActionButton
            label="Volver a Revisar"
            variant="secondary"
            onClick={reception.closeConfirmModal}
            isBusy={register.isRunning}
          />
          <ActionButton
            label={register.isRunning ? "Guardando..." : "Sí, Cargar Factura al Inventario"}
            onClick={() => register.run()}
            isBusy={register.isRunning}
            data-starts-focused
          />
        </>
      }
    >
      <div className={styles.content}>
        <CreditNoteNotice number={invoiceNumber} />
        <SameDocumentNotice earlier={earlier} />
        {order && !earlier && (
          <Notice variant="warning">
            El pedido {order.orderNumber} espera estos productos. Si llegaron con él, vuelve y
            regístralos en Pedidos con «Recibir pedido»: cargados aquí, seguirían «en camino».
          </Notice>
        )}
        <p>Verifica todos los montos y precios antes de ingresar la mercadería al inventario.</p>
        <dl className={styles.facts}>
          <div>
            <dt>Proveedor</dt>
            <dd>{reception.supplierChoice.name}</dd>
          </div>
          <div>
            <dt>N° Factura / Guía</dt>
            <dd>{invoiceNumber.toUpperCase()}</dd>
          </div>
          <div>
            <dt>Fecha</dt>
            <dd>{displayDate(reception.invoiceDate)}</dd>
          </div>
        </dl>
        <h3>Artículos a ingresar ({currentItems.length})</h3>
        <ul className={styles.lines}>
          {currentItems.map((line) => (
            <li key={line.id}>
              <span>
                <strong>{lineName(line)}</strong>
                <small>{receivedQuantityLabel(line)}</small>
                {doubtOf(line)}
              </span>
              <span>
                <strong>{moneyText(line.subtotal)}</strong>
                <small>{enteredCostText(line)} c/u</small>
              </span>
            </li>
          ))}
        </ul>
        <p className={styles.total}>
          Monto Total de la Factura: <strong>{moneyText(reception.invoiceTotal)}</strong>
        </p>
        {pricesWithoutIgv && <p>{addedIgvText}</p>}
      </div>
    </ModalShell>
  );
}
