import { PackagePlus } from "lucide-react";
import { barcodeInputMarker } from "#app/scanner/useKeyboardWedgeScanner";
import { ActionButton } from "#app/widgets/ActionButton";
import { FieldGrid } from "#app/widgets/Field";
import { MobileSegmented } from "#app/widgets/MobileSegmented";
import { Notice } from "#app/widgets/Notice";
import { TextField } from "#app/widgets/TextField";
import { DocumentDateField } from "./DocumentDateField";
import { PriceKindField } from "./PriceKindField";
import styles from "./ReceptionScreen.module.css";
import { SupplierPicker } from "./SupplierPicker";
import type { Reception } from "./useReception";

interface ReceptionInvoiceHeaderProps {
  reception: Reception;
  onNewProduct: () => void;
  onNewMaterial: () => void;
}

/** Whose document it is, and what became of the last one. */
export function ReceptionInvoiceHeader(props: ReceptionInvoiceHeaderProps) {
  const { reception, onNewProduct, onNewMaterial } = props;
  const { successMessage, errorMessage, activeMode } = reception;
  const isProduct = activeMode === "PRODUCT";
  return (
    <section className={styles.part}>
      <div className={styles.heading}>
        <h2>Factura / guía</h2>
        {reception.isBakery && (
          <MobileSegmented
            label="Qué se recibe"
            options={[
              { value: "RAW_MATERIAL", label: "Insumos & Materias Primas" },
              { value: "PRODUCT", label: "Productos Terminados / Reventa" },
            ]}
            value={reception.receptionType}
            onChange={reception.setReceptionType}
          />
        )}
        <ActionButton
          label={isProduct ? "Nuevo producto" : "Nuevo insumo"}
          icon={PackagePlus}
          variant="secondary"
          size="sm"
          onClick={isProduct ? onNewProduct : onNewMaterial}
        />
      </div>
      {successMessage && (
        <div className={styles.success}>
          <Notice variant="success">{successMessage}</Notice>
        </div>
      )}
      {errorMessage && <Notice variant="danger">{errorMessage}</Notice>}
      <FieldGrid>
        <SupplierPicker value={reception.supplierChoice} onChange={reception.setSupplierChoice} />
        <TextField
          label="N.° de factura / guía de remisión *"
          placeholder="Ej.: F001-000104, GR-00123..."
          value={reception.invoiceNumber}
          onChange={reception.setInvoiceNumber}
          {...{ [barcodeInputMarker]: true }}
        />
        <DocumentDateField value={reception.invoiceDate} onChange={reception.setInvoiceDate} />
        <PriceKindField reception={reception} />
      </FieldGrid>
    </section>
  );
}
