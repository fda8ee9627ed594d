import { PackageCheck } from "lucide-react";
import { useId } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { ModalShell } from "#app/widgets/ModalShell";
import { Notice } from "#app/widgets/Notice";
import type { Action } from "#app/widgets/useAction";
import { moneyText } from "#core/db/money/soles";
import type { PurchaseReceipt } from "#core/db/records/purchase";
import { addedIgvText } from "../purchaseTaxRules";
import styles from "./ReceiptDialogs.module.css";
import { receivedQuantityLabel } from "./receivedQuantityLabel";
import { enteredUnitCost, lineName, type PurchaseReceiptLine } from "./receptionLineRules";
import { SameDocumentNotice } from "./SameDocumentNotice";

interface ReceptionConfirmDialogProps {
  supplierName: string;
  invoiceNumber: string;
  /** The same document seems to be in stock already. */
  earlier: PurchaseReceipt | undefined;
  currentItems: readonly PurchaseReceiptLine[];
  pricesWithoutIgv: boolean;
  invoiceTotal: number;
  action: Action;
  onClose: () => void;
}

/** The last look before the goods are in stock. It stays until they are, and says why when they aren't. */
export function ReceptionConfirmDialog(props: ReceptionConfirmDialogProps) {
  const { supplierName, invoiceNumber, earlier, currentItems, invoiceTotal, action, onClose } =
    props;
  return (
    <ModalShell
      id={useId()}
      title="¿Estás seguro de cargar esta factura?"
      icon={PackageCheck}
      onClose={onClose}
      isBusy={action.isRunning}
      ignoresClicksBeside
      footer={
        <>
          {action.error && <Notice variant="danger">{action.error}</Notice>}
          <ActionButton
            label="Volver a Revisar"
            variant="secondary"
            onClick={onClose}
            isBusy={action.isRunning}
          />
          <ActionButton
            label={action.isRunning ? "Guardando..." : "Sí, Cargar Factura al Inventario"}
            onClick={() => action.run()}
            isBusy={action.isRunning}
            data-starts-focused
          />
        </>
      }
    >
      <div className={styles.content}>
        <SameDocumentNotice earlier={earlier} />
        <p>Verifica todos los montos y precios antes de ingresar la mercadería al inventario.</p>
        <dl className={styles.facts}>
          <div>
            <dt>Proveedor</dt>
            <dd>{supplierName}</dd>
          </div>
          <div>
            <dt>N° Factura / Guía</dt>
            <dd>{invoiceNumber.toUpperCase()}</dd>
          </div>
        </dl>
        <h3>Artículos a ingresar ({currentItems.length})</h3>
        <ul className={styles.lines}>
          {currentItems.map((line) => (
            <li key={line.id}>
              <span>
                <strong>{lineName(line)}</strong>
                <small>{receivedQuantityLabel(line)}</small>
              </span>
              <span>
                <strong>{moneyText(line.subtotal)}</strong>
                <small>{moneyText(enteredUnitCost(line))} c/u</small>
              </span>
            </li>
          ))}
        </ul>
        <p className={styles.total}>
          Monto Total de la Factura: <strong>{moneyText(invoiceTotal)}</strong>
        </p>
        {props.pricesWithoutIgv && <p>{addedIgvText}</p>}
      </div>
    </ModalShell>
  );
}
