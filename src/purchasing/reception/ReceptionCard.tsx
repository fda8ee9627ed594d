import { PackageCheck } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { classNames } from "#app/widgets/classNames";
import { ProductFormModal } from "#catalog/productForm/ProductFormModal";
import { RawMaterialFormModal } from "#catalog/rawMaterialForm/RawMaterialFormModal";
import type { Product, RawMaterial } from "#core/db/records/product";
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
  /** Resolves once the lists hold what was stored. */
  onRefresh: () => Promise<void>;
}

/** What somebody is making that the store didn't have yet. */
type NewThing = "PRODUCT" | "RAW_MATERIAL" | { readonly packagingCode: string };

/** The document on its way into the stock: whose it is, what it brings, and the button that takes it in. */
export function ReceptionCard(props: ReceptionCardProps) {
  const { reception, products, rawMaterials, onRefresh } = props;
  const { activeMode, currentItems, register, successMessage } = reception;
  const [making, setMaking] = useState<NewThing | null>(null);
  const card = useRef<HTMLDivElement>(null);
  const choice = useItemChoice(reception, products, card);
  useEffect(() => {
    if (successMessage) showTop(card.current); // where the next document begins
  }, [successMessage]);
  const stopMaking = () => setMaking(null);
  const makeProduct = () => setMaking("PRODUCT");
  const makeMaterial = () => setMaking("RAW_MATERIAL");
  const isProduct = activeMode === "PRODUCT";

  return (
    <div ref={card} className={styles.card}>
      <ReceptionInvoiceHeader
        reception={reception}
        onNewProduct={makeProduct}
        onNewMaterial={makeMaterial}
      />
      <section className={styles.part}>
        <h2>Agregar {isProduct ? "producto" : "insumo"} a esta factura</h2>
        {isProduct ? (
          <ProductLineForm
            reception={reception}
            choice={choice}
            products={products}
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
      <footer className={classNames(styles.footer, currentItems.length > 0 && styles.inReach)}>
        <span>* Campos obligatorios</span>
        <ActionButton
          label={register.isRunning ? "Registrando..." : "Registrar recepción"}
          icon={PackageCheck}
          size="lg"
          disabled={currentItems.length === 0}
          isBusy={register.isRunning}
          onClick={() => {
            if (!reception.handleInitiateRegister()) showTop(card.current);
          }}
        />
      </footer>

      <ProductFormModal
        isOpen={making === "PRODUCT"}
        products={products}
        productToEdit={null}
        isPriceEditable={false}
        onClose={stopMaking}
        onSaved={onRefresh}
      />
      {making === "RAW_MATERIAL" && (
        <RawMaterialFormModal materialToEdit={null} onClose={stopMaking} onSaved={onRefresh} />
      )}
      {making !== null && typeof making === "object" && (
        <AddAsPackagingDialog
          code={making.packagingCode}
          products={products}
          onClose={stopMaking}
          onAdded={async (product, packagingId) => {
            await onRefresh();
            choice.chooseProduct(product, packagingId);
          }}
        />
      )}
      {reception.showConfirmModal && (
        <ReceptionConfirmDialog
          supplierName={reception.supplierChoice.name}
          invoiceNumber={reception.invoiceNumber}
          currentItems={currentItems}
          invoiceTotal={reception.invoiceTotal}
          action={register}
          onClose={reception.closeConfirmModal}
        />
      )}
    </div>
  );
}

/** There stands what is missing, or that the goods are in. */
const showTop = (card: HTMLElement | null) => card?.scrollIntoView({ block: "start" });
