import { PackageCheck, Plus, ReceiptText, Trash2 } from "lucide-react";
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
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import { moneyText } from "#core/db/money/soles";
import type { Product, RawMaterial } from "#core/db/records/product";
import type { PurchaseReceipt } from "#core/db/records/purchase";
import { InvoiceScanLauncher } from "#purchasing/scan/InvoiceScanLauncher";
import { DocumentDateField } from "../DocumentDateField";
import { PriceKindField } from "../PriceKindField";
import { ReceiptDetailDialog } from "../ReceiptDetailDialog";
import { ReceptionConfirmDialog } from "../ReceptionConfirmDialog";
import { formatLineQuantity } from "../receivedQuantityLabel";
import { lineName } from "../receptionLineRules";
import { SupplierPicker } from "../SupplierPicker";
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

const sections = [
  { value: "NEW", label: "Nueva factura" },
  { value: "HISTORY", label: "Historial" },
] as const;

/** The truck is at the door, and the phone at hand. */
export function ReceptionPhoneScreen(props: ReceptionPhoneScreenProps) {
  const { products, rawMaterials, onRefresh } = props;
  const { storeId, isReadOnly } = useSession();
  const reception = useReception({ products, rawMaterials, onPurchaseRegistered: onRefresh });
  const { isBegun, viewingReceipt, setViewingReceipt } = reception;
  const tellBegun = useEffectEvent(props.onBegunChange);
  useEffect(() => tellBegun(isBegun), [isBegun]);
  const [section, setSection] = useState<(typeof sections)[number]["value"]>("NEW");
  const receipts = useLiveQuery(
    () => serviceRegistry.inventory.getPurchaseReceipts(storeId),
    [storeId],
  );

  return (
    <PageContainer>
      {!isReadOnly && (
        <MobileSegmented label="Sección" options={sections} value={section} onChange={setSection} />
      )}
      {section === "NEW" && !isReadOnly ? (
        <NewInvoice {...props} reception={reception} receipts={receipts ?? []} />
      ) : (
        receipts && <ReceptionHistoryList receipts={receipts} onView={setViewingReceipt} />
      )}
      {viewingReceipt && (
        <ReceiptDetailDialog receipt={viewingReceipt} onClose={() => setViewingReceipt(null)} />
      )}
    </PageContainer>
  );
}

interface NewInvoiceProps extends ReceptionPhoneScreenProps {
  reception: Reception;
  receipts: readonly PurchaseReceipt[];
}

function NewInvoice({ reception, receipts, products, rawMaterials, onRefresh }: NewInvoiceProps) {
  const { isBakery, activeMode, currentItems, register, supplierChoice, invoiceNumber } = reception;
  const [isAdding, setIsAdding] = useState(false);
  const kind = activeMode === "PRODUCT" ? "producto" : "insumo";
  const hasLines = currentItems.length > 0;

  return (
    <>
      {reception.successMessage && <Notice variant="success">{reception.successMessage}</Notice>}
      {reception.errorMessage && !isAdding && (
        <Notice variant="danger">{reception.errorMessage}</Notice>
      )}
      <InvoiceScanLauncher
        products={products}
        rawMaterials={rawMaterials}
        isBakery={isBakery}
        onRefresh={onRefresh}
        onReceive={reception.applyScannedLines}
        onDiscard={reception.dropScannedLines}
      />
      {isBakery && (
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
      <SupplierPicker
        label="Proveedor"
        value={supplierChoice}
        onChange={reception.setSupplierChoice}
      />
      <ReceptionTextField
        label="N.° de factura o guía"
        placeholder="F001-000104"
        autoCapitalize="characters"
        enterKeyHint="done"
        value={invoiceNumber}
        onChange={reception.setInvoiceNumber}
      />
      <DocumentDateField value={reception.invoiceDate} onChange={reception.setInvoiceDate} />
      <PriceKindField reception={reception} />
      {hasLines ? (
        <PhoneListGroup label="Líneas de la factura">
          {currentItems.map((line) => (
            <PhoneListRow
              key={line.id}
              title={lineName(line) || "Artículo"}
              subtitle={`${formatLineQuantity(line.enteredQuantity)} ${line.enteredUnit} · ${moneyText(line.subtotal)}`}
              actions={
                <IconButton
                  icon={Trash2}
                  label={`Quitar ${lineName(line) || "artículo"}`}
                  onClick={() => reception.handleRemoveLine(line.id)}
                />
              }
            />
          ))}
        </PhoneListGroup>
      ) : (
        <PhoneEmptyState
          icon={<ReceiptText size={24} />}
          title="Factura vacía"
          message={`Agrega el primer ${kind} que llegó.`}
        />
      )}
      <ActionButton
        label={`Agregar ${kind}`}
        icon={Plus}
        variant="secondary"
        size="lg"
        onClick={() => setIsAdding(true)}
      />
      <StickyActionBar>
        <ActionButton
          label={`Registrar compra${hasLines ? ` · ${moneyText(reception.invoiceTotal)}` : ""}`}
          icon={PackageCheck}
          size="lg"
          isBusy={register.isRunning}
          onClick={() => reception.handleInitiateRegister()}
        />
      </StickyActionBar>
      {isAdding && <ReceptionLineSheet reception={reception} onClose={() => setIsAdding(false)} />}
      {reception.showConfirmModal && (
        <ReceptionConfirmDialog
          reception={reception}
          products={products}
          rawMaterials={rawMaterials}
          receipts={receipts}
        />
      )}
    </>
  );
}
