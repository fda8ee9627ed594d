/*
 * Puts a read invoice on the screen for correction and hands the result on as a reception.
 * useInvoiceReview keeps the lines, the header and the totals, while this component keeps only
 * what is open: the search for a line, the chosen type and the question on leaving. Picking and
 * creating both end in chooseFor, which sets the item and closes the search. Goods are passed on
 * through receive alone.
 */
import { TriangleAlert, X } from "lucide-react";
import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { IconButton } from "#app/widgets/IconButton";
import { Notice } from "#app/widgets/Notice";
import { Overlay } from "#app/widgets/Overlay";
import { ProductFormModal } from "#catalog/productForm/ProductFormModal";
import { RawMaterialFormModal } from "#catalog/rawMaterialForm/RawMaterialFormModal";
import { moneyText } from "#core/db/money/soles";
import type { ReviewEdits } from "#core/db/records/invoiceScan";
import type { Product, RawMaterial } from "#core/db/records/product";
import { ReceptionSheet } from "#purchasing/reception/phone/ReceptionSheet";
import { type CatalogItem, productItem, rawMaterialItem } from "../matching/catalogItemRules";
import type { ScanReview } from "../scanReviewRules";
import { InvoiceHeaderCard } from "./InvoiceHeaderCard";
import { InvoiceItemPicker } from "./InvoiceItemPicker";
import styles from "./InvoiceReview.module.css";
import { ReviewLineCard } from "./ReviewLineCard";
import type { ReviewedInvoice } from "./reviewRules";
import { useInvoiceReview } from "./useInvoiceReview";

interface InvoiceReviewProps {
  review: ScanReview;
  products: readonly Product[];
  rawMaterials: readonly RawMaterial[];
  /**
   * Decides whether raw materials and products are told apart. Without it the picker gets a type
   * of null, and whatever is created is a product.
   */
  isBakery: boolean;
  /** Resolves once the lists hold what was stored. */
  onRefresh: () => Promise<void>;
  /**
   * Gets what buildReception made, and is not called when that gave nothing.
   */
  onReceive: (invoice: ReviewedInvoice) => void;
  /** Keeps the corrections with the draft. */
  onEdit: (edits: ReviewEdits) => Promise<void>;
  /**
   * Called straight from the leaving sheet. Nothing is saved at that moment, so the corrections
   * have to reach the draft through onEdit.
   */
  onLeave: () => void;
  onDiscard: () => Promise<void>;
}

/** A line whose product is being looked for, or made. */
interface Search {
  /**
   * The index, not the line itself: the line is looked up again on each render, so the picker
   * shows its present state.
   */
  readonly lineIndex: number;
  /**
   * "PICKER" opens the list and the other two open the form of that type. As it is one value, no
   * two of them are open together.
   */
  readonly step: "PICKER" | CatalogItem["itemType"];
}

/** What was read, beside what the store knows: somebody puts it right before the goods come in. */
export function InvoiceReview(props: InvoiceReviewProps) {
  const { review, products, isBakery, onRefresh, onReceive } = props;
  const { scan } = review;
  // The hook gets all the props, onEdit among them. No other place in this component hands over
  // edits.
  const reviewing = useInvoiceReview(props);
  // blocker is null when the invoice can be received. Otherwise it is the text above the button,
  // which is disabled meanwhile.
  const { lines, toReview, blocker, activeCount, total } = reviewing;
  const [search, setSearch] = useState<Search | null>(null);
  // Kept apart from the search, so the type chosen for one line is still set when the next line is
  // opened.
  const [itemType, setItemType] = useState<CatalogItem["itemType"]>("RAW_MATERIAL");
  const [isLeaving, setIsLeaving] = useState(false);
  // Undefined without a search, and also when no line has that index. The picker and both forms
  // ask for it, so then none of them opens.
  const searched = lines.find(({ lineIndex }) => lineIndex === search?.lineIndex);
  const endSearch = () => setSearch(null);

  // Serves the picker and both forms. A created record is handed in directly, so the choice does
  // not have to wait until the refreshed lists hold it.
  function chooseFor(lineIndex: number, item: CatalogItem) {
    reviewing.chooseItem(lineIndex, item);
    endSearch();
  }

  // buildReception may give nothing even though the button could be pressed, hence the check
  // before handing on.
  function receive() {
    const reception = reviewing.buildReception();
    if (reception) onReceive(reception);
  }

  // Closing the overlay and the X both only open the leaving sheet, so no single press ends the
  // review. From a line, "create" leads a bakery to the picker first, because the type is chosen
  // there; elsewhere it opens the product form at once. Each card gets the messages of the issues
  // that carry its lineIndex. The button counts activeCount: 1 gives "Recibir 1 producto", 3 gives
  // "Recibir 3 productos".
  return (
    <Overlay
      label="Revisar factura"
      onClose={() => setIsLeaving(true)}
      ignoresClicksBeside
      className={styles.review}
    >
      <div className={styles.layout}>
        <header className={styles.bar}>
          <h2>Revisar factura</h2>
          <IconButton icon={X} label="Salir de la revisión" onClick={() => setIsLeaving(true)} />
        </header>
        <div className={styles.content}>
          <div className={styles.head}>
            <Notice variant="warning">
              Pemi leyó esta factura. Puede equivocarse: revisa cada línea antes de recibir.
            </Notice>
            <p role="status" className={toReview > 0 ? styles.open : styles.done}>
              {toReview > 0
                ? `${toReview} de ${scan.lines.length} líneas por revisar`
                : "Todas las líneas revisadas"}
            </p>
            <InvoiceHeaderCard scan={scan} reviewing={reviewing} />
          </div>
          <ul aria-label="Líneas de la factura" className={styles.lines}>
            {lines.map((line) => (
              <ReviewLineCard
                key={line.lineIndex}
                line={line}
                warnings={scan.issues
                  .filter((issue) => issue.lineIndex === line.lineIndex)
                  .map(({ message }) => message)}
                reviewing={reviewing}
                onSearch={() => setSearch({ lineIndex: line.lineIndex, step: "PICKER" })}
                onCreate={() =>
                  setSearch({ lineIndex: line.lineIndex, step: isBakery ? "PICKER" : "PRODUCT" })
                }
              />
            ))}
          </ul>
        </div>
        <footer className={styles.footer}>
          {blocker && (
            <p className={styles.blocker}>
              <TriangleAlert size={16} />
              {blocker}
            </p>
          )}
          <ActionButton
            label={`Recibir ${activeCount} ${activeCount === 1 ? "producto" : "productos"} · ${moneyText(total)}`}
            size="lg"
            disabled={blocker !== null}
            onClick={receive}
          />
        </footer>
      </div>

      {searched && search?.step === "PICKER" && (
        <InvoiceItemPicker
          line={searched}
          items={reviewing.items}
          itemType={isBakery ? itemType : null}
          onItemTypeChange={setItemType}
          onPick={(item) => chooseFor(searched.lineIndex, item)}
          onCreate={() => setSearch({ ...search, step: isBakery ? itemType : "PRODUCT" })}
          onClose={endSearch}
        />
      )}
      {searched && search?.step === "PRODUCT" && (
        <ProductFormModal
          isOpen
          isReceived
          products={products}
          productToEdit={null}
          onClose={endSearch}
          onSaved={onRefresh}
          onCreated={(product) => chooseFor(searched.lineIndex, productItem(product))}
        />
      )}
      {searched && search?.step === "RAW_MATERIAL" && (
        <RawMaterialFormModal
          materialToEdit={null}
          onClose={endSearch}
          onSaved={onRefresh}
          onCreated={(material) => chooseFor(searched.lineIndex, rawMaterialItem(material))}
        />
      )}
      <ReceptionSheet
        isOpen={isLeaving}
        onClose={() => setIsLeaving(false)}
        title="¿Salir de la revisión?"
      >
        <p>El borrador se guarda 7 días en este equipo. Descartar no deja nada guardado.</p>
        <ActionButton label="Guardar borrador y salir" onClick={props.onLeave} />
        <ActionButton
          label="Seguir revisando"
          variant="secondary"
          onClick={() => setIsLeaving(false)}
        />
        <ActionButton
          label="Descartar factura"
          variant="danger"
          onClick={() => void props.onDiscard()}
        />
      </ReceptionSheet>
    </Overlay>
  );
}
