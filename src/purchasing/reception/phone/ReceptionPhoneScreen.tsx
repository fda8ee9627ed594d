import { useLiveQuery } from "dexie-react-hooks";
import { PackageCheck, PackagePlus, ReceiptText, Trash2 } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { IconButton } from "#app/widgets/IconButton";
import { MobileSegmented } from "#app/widgets/MobileSegmented";
import { Notice } from "#app/widgets/Notice";
import { PageContainer } from "#app/widgets/PageContainer";
import { PhoneEmptyState } from "#app/widgets/PhoneEmptyState";
import { PhoneListGroup, PhoneListRow } from "#app/widgets/PhoneList";
import { StickyActionBar } from "#app/widgets/StickyActionBar";
import { moneyText } from "#core/db/money/soles";
import type { Product, RawMaterial } from "#core/db/records/product";
import type { PurchaseReceipt } from "#core/db/records/purchase";
import { InvoiceScanLauncher } from "#purchasing/scan/InvoiceScanLauncher";
import { ReceiptDetailDialog } from "../ReceiptDetailDialog";
import { ReceptionConfirmDialog } from "../ReceptionConfirmDialog";
import { formatLineQuantity } from "../receivedQuantityLabel";
import { lineName } from "../receptionLineRules";
import { SupplierPicker } from "../SupplierPicker";
import { findSameDocument } from "../sameDocumentRules";
import { type Reception, useReception } from "../useReception";
import { ReceptionHistoryList } from "./ReceptionHistoryList";
import { ReceptionLineSheet } from "./ReceptionLineSheet";
import { ReceptionTextField } from "./ReceptionTextField";

interface ReceptionPhoneScreenProps {
  products: readonly Product[];
  rawMaterials: readonly RawMaterial[];
  /** Resolves once the lists hold what was stored. */
  onRefresh: () => Promise<void>;
  /** Whether a document has been begun and isn't registered yet. */
  onBegunChange: (isBegun: boolean) => void;
}

/** Goods at the door, with a phone in the hand: by a photo of the invoice, or line by line. */
export function ReceptionPhoneScreen(props: ReceptionPhoneScreenProps) {
  const { products, rawMaterials, onRefresh, onBegunChange } = props;
  const { storeId, isReadOnly } = useSession();
  const reception = useReception({ products, rawMaterials, onPurchaseRegistered: onRefresh });
  const { isBegun, viewingReceipt, setViewingReceipt } = reception;
  const tellBegun = useEffectEvent(onBegunChange);
  useEffect(() => tellBegun(isBegun), [isBegun]);
  const [section, setSection] = useState<"NEW" | "HISTORY">("NEW");
  const receipts =
    useLiveQuery(() => serviceRegistry.inventory.getPurchaseReceipts(storeId), [storeId]) ?? [];

  return (
    <PageContainer>
      {!isReadOnly && (
        <MobileSegmented
          label="Sección"
          options={[
            { value: "NEW", label: "Nueva factura" },
            { value: "HISTORY", label: "Historial" },
          ]}
          value={section}
          onChange={setSection}
        />
      )}
      {section === "NEW" && !isReadOnly ? (
        <NewInvoice {...props} reception={reception} receipts={receipts} />
      ) : (
        <ReceptionHistoryList receipts={receipts} onView={setViewingReceipt} />
      )}
      {viewingReceipt && (
        <ReceiptDetailDialog receipt={viewingReceipt} onClose={() => setViewingReceipt(null)} />
      )}
    </PageContainer>
  );
}

interface NewInvoiceProps extends ReceptionPhoneScreenProps {
  reception: Reception;
  /** What came in before. */
  receipts: readonly PurchaseReceipt[];
}

function NewInvoice({ reception, receipts, ...store }: NewInvoiceProps) {
  const { activeMode, currentItems, register, supplierChoice, invoiceNumber } = reception;
  const { successMessage, errorMessage, invoiceTotal } = reception;
  const [isAddingLine, setIsAddingLine] = useState(false);
  const kind = activeMode === "PRODUCT" ? "producto" : "insumo";
  return (
    <>
      {successMessage && <Notice variant="success">{successMessage}</Notice>}
      {errorMessage && !isAddingLine && <Notice variant="danger">{errorMessage}</Notice>}
      <InvoiceScanLauncher {...store} onReceive={reception.applyScannedLines} />
      {reception.isBakery && (
        <MobileSegmented
          label="Tipo de recepción"
          options={[
            { value: "RAW_MATERIAL", label: "Insumos" },
            { value: "PRODUCT", label: "Productos" },
          ]}
          value={reception.receptionType}
          onChange={reception.setReceptionType}
        />
      )}
      <SupplierPicker value={supplierChoice} onChange={reception.setSupplierChoice} />
      <ReceptionTextField
        label="N.° de factura o guía"
        placeholder="F001-000104"
        autoCapitalize="characters"
        enterKeyHint="done"
        value={invoiceNumber}
        onChange={reception.setInvoiceNumber}
      />
      {currentItems.length === 0 ? (
        <PhoneEmptyState
          icon={<ReceiptText size={28} />}
          title="Factura vacía"
          message={`Agrega el primer ${kind} que llegó.`}
        />
      ) : (
        <PhoneListGroup label="Líneas de la factura">
          {currentItems.map((line) => (
            <PhoneListRow
              key={line.id}
              title={lineName(line)}
              subtitle={`${formatLineQuantity(line.enteredQuantity)} ${line.enteredUnit} · ${moneyText(line.subtotal)}`}
              actions={
                <IconButton
                  icon={Trash2}
                  label={`Quitar ${lineName(line)}`}
                  onClick={() => reception.handleRemoveLine(line.id)}
                />
              }
            />
          ))}
        </PhoneListGroup>
      )}
      <ActionButton
        label={`Agregar ${kind}`}
        icon={PackagePlus}
        variant="secondary"
        size="lg"
        onClick={() => setIsAddingLine(true)}
      />
      <StickyActionBar>
        <ActionButton
          label={`Registrar compra${currentItems.length > 0 ? ` · ${moneyText(invoiceTotal)}` : ""}`}
          icon={PackageCheck}
          variant={currentItems.length > 0 ? "primary" : "secondary"}
          size="lg"
          isBusy={register.isRunning}
          onClick={() => void reception.handleInitiateRegister()}
        />
      </StickyActionBar>
      <ReceptionLineSheet
        reception={reception}
        products={store.products}
        onRefresh={store.onRefresh}
        isOpen={isAddingLine}
        onClose={() => setIsAddingLine(false)}
      />
      {reception.showConfirmModal && (
        <ReceptionConfirmDialog
          supplierName={supplierChoice.name}
          invoiceNumber={invoiceNumber}
          earlier={findSameDocument(receipts, supplierChoice, invoiceNumber)}
          currentItems={currentItems}
          invoiceTotal={invoiceTotal}
          action={register}
          onClose={reception.closeConfirmModal}
        />
      )}
    </>
  );
}
