import { PackageCheck } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { classNames } from "#app/widgets/classNames";
import { keepFieldsAbove } from "#app/widgets/fieldInSight";
import { ProductFormModal } from "#catalog/productForm/ProductFormModal";
import type { QuickDraft } from "#catalog/productForm/productFormRules";
import { RawMaterialFormModal } from "#catalog/rawMaterialForm/RawMaterialFormModal";
import type { Product, RawMaterial } from "#core/db/records/product";
import type { PurchaseReceipt } from "#core/db/records/purchase";
import { looksLikeCode } from "./lineEntryRules";
import { ProductLineForm } from "./lineForm/ProductLineForm";
import { RawMaterialLineForm } from "./lineForm/RawMaterialLineForm";
import { AddAsPackagingDialog } from "./packagingFromScan/AddAsPackagingDialog";
import { ReceptionConfirmDialog } from "./ReceptionConfirmDialog";
import { ReceptionInvoiceHeader } from "./ReceptionInvoiceHeader";
import { ReceptionLinesTable } from "./ReceptionLinesTable";
import styles from "./ReceptionScreen.module.css";
import { useItemChoice } from "./useItemChoice";
import type { Reception } from "./useReception";

export interface ReceptionCardProps {
  reception: Reception;
  products: readonly Product[];
  rawMaterials: readonly RawMaterial[];
  /** What came in before. */
  receipts: readonly PurchaseReceipt[];
  /** Resolves once the lists hold what was stored. */
  onRefresh: () => Promise<void>;
}

/** What somebody is making that the store didn't have yet. */
type NewThing =
  { readonly product: QuickDraft } | "RAW_MATERIAL" | { readonly packagingCode: string };

/** The document on its way into the stock: whose it is, what it brings, and the button that takes it in. */
export function ReceptionCard(props: ReceptionCardProps) {
  const { reception, products, rawMaterials, receipts, onRefresh } = props;
  const { activeMode, currentItems, register, successMessage, receivableProducts } = reception;
  const [making, setMaking] = useState<NewThing | null>(null);
  const card = useRef<HTMLDivElement>(null);
  const choice = useItemChoice(reception, receivableProducts, card);
  useEffect(() => {
    if (successMessage) showTop(card.current); // where the next document begins
  }, [successMessage]);
  const stopMaking = () => setMaking(null);
  const makeProduct = (searched = "") =>
    setMaking({ product: looksLikeCode(searched) ? { barcode: searched } : { name: searched } });
  const makeMaterial = () => setMaking("RAW_MATERIAL");
  const isProduct = activeMode === "PRODUCT";

  return (
    <div ref={card} className={styles.card}>
      <ReceptionInvoiceHeader
        reception={reception}
        onNewProduct={() => makeProduct()}
        onNewMaterial={makeMaterial}
      />
      <section className={styles.part}>
        <h2>Agregar {isProduct ? "producto" : "insumo"} a esta factura</h2>
        {isProduct ? (
          <ProductLineForm
            reception={reception}
            choice={choice}
            products={receivableProducts}
            onNewProduct={makeProduct}
            onNewPackaging={(packagingCode) => setMaking({ packagingCode })}
          />
        ) : (
          <RawMaterialLineForm
            reception={reception}
            choice={choice}
            rawMaterials={rawMaterials}
            onNewMaterial={makeMaterial}
          />
        )}
      </section>
      <ReceptionLinesTable reception={reception} />
      <footer
        ref={keepFieldsAbove}
        className={classNames(styles.footer, currentItems.length > 0 && styles.inReach)}
      >
        <span>* Campos obligatorios</span>
        <ActionButton
          label={register.isRunning ? "Registrando..." : "Registrar recepción"}
          icon={PackageCheck}
          size="lg"
          disabled={reception.hasNoLine}
          isBusy={register.isRunning}
          onClick={() => {
            if (!reception.handleInitiateRegister()) showTop(card.current);
          }}
        />
      </footer>

      {making !== null && typeof making === "object" && "product" in making && (
        <ProductFormModal
          isOpen
          isReceived
          products={products}
          productToEdit={null}
          initialDraft={making.product}
          onClose={stopMaking}
          onSaved={onRefresh}
          onCreated={choice.chooseProduct}
        />
      )}
      {making === "RAW_MATERIAL" && (
        <RawMaterialFormModal
          materialToEdit={null}
          onClose={stopMaking}
          onSaved={onRefresh}
          onCreated={choice.chooseMaterial}
        />
      )}
      {making !== null && typeof making === "object" && "packagingCode" in making && (
        <AddAsPackagingDialog
          code={making.packagingCode}
          products={receivableProducts}
          onClose={stopMaking}
          onAdded={async (product, packagingId) => {
            await onRefresh();
            choice.chooseProduct(product, packagingId);
          }}
        />
      )}
      {reception.showConfirmModal && (
        <ReceptionConfirmDialog
          reception={reception}
          products={products}
          rawMaterials={rawMaterials}
          receipts={receipts}
        />
      )}
    </div>
  );
}

/** There stands what is missing, or that the goods are in. */
const showTop = (card: HTMLElement | null) => card?.scrollIntoView({ block: "start" });
