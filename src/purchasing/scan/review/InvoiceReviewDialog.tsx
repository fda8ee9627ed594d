/*
 * Shows a read invoice for correction, with sheets to pick an item, make a new one or leave. The
 * hook keeps the corrections; the dialog keeps which line an item is being picked or made for, and
 * learns from the session whether the store is a bakery. A chosen or newly made item goes back
 * into the review through chooseItem. The corrections are handed to onSaveEdits when the page is
 * hidden and when somebody leaves with the draft, but not on discarding.
 */
import { TriangleAlert, X } from "lucide-react";
import { useEffect, useEffectEvent, useId, useState } from "react";
import { isBakery } from "#admin/stores/businessTypeRules";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { classNames } from "#app/widgets/classNames";
import { IconButton } from "#app/widgets/IconButton";
import { Overlay } from "#app/widgets/Overlay";
import { ProductFormModal } from "#catalog/productForm/ProductFormModal";
import { RawMaterialFormModal } from "#catalog/rawMaterialForm/RawMaterialFormModal";
import { formatMoney } from "#core/db/money/cents";
import type { ReviewEdits } from "#core/db/records/invoiceScan";
import type { Product, RawMaterial } from "#core/db/records/product";
import { ReceptionSheet } from "#purchasing/reception/phone/ReceptionSheet";
import { type CatalogItem, productItem, rawMaterialItem } from "../matching/catalogItemRules";
import type { ScanReview } from "../scanReviewRules";
import { InvoiceHeaderCard } from "./InvoiceHeaderCard";
import { InvoiceItemPicker } from "./InvoiceItemPicker";
import styles from "./InvoiceReviewDialog.module.css";
import { ReviewLineCard } from "./ReviewLineCard";
import type { ReviewLine } from "./reviewLineRules";
import type { ReviewedInvoice } from "./reviewRules";
import { useInvoiceReview } from "./useInvoiceReview";

interface InvoiceReviewDialogProps {
  review: ScanReview;
  products: readonly Product[];
  rawMaterials: readonly RawMaterial[];
  /** Resolves once the lists hold what was stored. */
  onRefresh: () => Promise<void>;
  /**
   * Called from the footer button alone, which is disabled as long as there is a blocker.
   */
  onReceive: (invoice: ReviewedInvoice) => void;
  /**
   * May fail without holding anybody up: both callers swallow the error.
   */
  onSaveEdits: (edits: ReviewEdits) => Promise<void>;
  /** The draft stays. */
  onExit: () => void;
  /**
   * Called without saving the corrections first.
   */
  onDiscard: () => void;
}

type ItemType = CatalogItem["itemType"];

/** What was read of an invoice, line by line beside the store's own products. Nothing comes in from here by itself. */
export function InvoiceReviewDialog(props: InvoiceReviewDialogProps) {
  const { products, rawMaterials, onRefresh, onSaveEdits, onExit } = props;
  // From here on review is the working state of the hook, while props.review is the reading it
  // started from. The issues shown on the lines come from the latter.
  const review = useInvoiceReview(props.review, products, rawMaterials);
  const { edits, lines, toReview, blocker, activeCount, total } = review;
  const { store } = useSession();
  // Governs two things: whether the picker offers a choice of type, and whether "create" on a line
  // goes through the picker first. The store can be missing, hence the optional access.
  const isBakeryStore = isBakery(store?.businessType);
  // The line that the picker is open for; null keeps it closed. startMaking clears it when a form
  // takes over.
  const [pickingFor, setPickingFor] = useState<ReviewLine | null>(null);
  // Outlives the picker, so the next line starts with the type chosen last. It also decides which
  // form a bakery gets on "create".
  const [pickedType, setPickedType] = useState<ItemType>("RAW_MATERIAL");
  // Line and type are set together, so an open form has a line to give its item to. Closing the
  // form clears both.
  const [making, setMaking] = useState<{ line: ReviewLine; type: ItemType } | null>(null);
  const [isLeaving, setIsLeaving] = useState(false);
  // Ties the overlay's accessible name to the heading.
  const titleId = useId();

  // A phone ends a page that nobody looks at without asking.
  const keepEdits = useEffectEvent(() => {
    // The event also fires when the page comes back, so the state is checked. As an effect event
    // this reads the edits of the latest render; a plain closure in the effect below would keep
    // those of the first. The save is not awaited, and a failure is dropped.
    if (document.visibilityState === "hidden") void onSaveEdits(edits).catch(() => {});
  });
  // Subscribes once for the life of the dialog. Adding and removing need the same function, which
  // is why keep has a name.
  useEffect(() => {
    const keep = () => keepEdits();
    document.addEventListener("visibilitychange", keep);
    return () => document.removeEventListener("visibilitychange", keep);
  }, []);

  // Closes the picker in the same step, so that it does not stay open beside the form. The line
  // comes as an argument because pickingFor is emptied here.
  function startMaking(line: ReviewLine, type: ItemType) {
    setPickingFor(null);
    setMaking({ line, type });
  }

  // Gives the new item to the line the form was opened for. It leaves making as it is; the form's
  // onClose clears that.
  function receiveMade(item: CatalogItem) {
    if (making) review.chooseItem(making.line, item);
  }

  // The overlay's close and the X only open the leaving sheet. "Guardar borrador y salir" waits
  // for the save, turns a failure into nothing and then calls onExit, so a failed save does not
  // lock anybody in. The product form starts with the printed description as its name, while the
  // raw material form starts without a draft.
  return (
    <Overlay labelledBy={titleId} onClose={() => setIsLeaving(true)} ignoresClicksBeside>
      <div className={styles.screen}>
        <header className={styles.bar}>
          <h2 id={titleId}>Revisar factura</h2>
          <IconButton icon={X} label="Salir de la revisión" onClick={() => setIsLeaving(true)} />
        </header>
        <div className={styles.content}>
          <div className={styles.head}>
            <p className={styles.note}>
              <TriangleAlert size={20} />
              Pemi leyó esta factura. Puede equivocarse: revisa cada línea antes de recibir.
            </p>
            <p role="status" className={classNames(styles.state, toReview === 0 && styles.done)}>
              {toReview === 0
                ? "Todas las líneas revisadas"
                : `${toReview} de ${lines.length} líneas por revisar`}
            </p>
            <InvoiceHeaderCard
              scan={props.review.scan}
              header={review.header}
              total={total}
              onChange={review.changeHeader}
            />
          </div>
          <ul aria-label="Líneas de la factura" className={styles.lines}>
            {lines.map((line) => (
              <ReviewLineCard
                key={line.lineIndex}
                line={line}
                issues={props.review.scan.issues}
                review={review}
                onPick={() => setPickingFor(line)}
                onCreate={() => {
                  // A bakery has two kinds of items, and the switch between them is in the picker,
                  // whose own "create" then starts the form. Elsewhere the type is settled, so the
                  // picker is skipped.
                  if (isBakeryStore) setPickingFor(line);
                  else startMaking(line, "PRODUCT");
                }}
              />
            ))}
          </ul>
        </div>
        <footer className={styles.footer}>
          {blocker && <p role="status">{blocker}</p>}
          <ActionButton
            label={`Recibir ${activeCount} ${activeCount === 1 ? "producto" : "productos"} · ${formatMoney(total)}`}
            size="lg"
            disabled={blocker !== null}
            onClick={() => props.onReceive(review.buildReception())}
          />
        </footer>
      </div>

      {pickingFor && (
        <InvoiceItemPicker
          line={pickingFor}
          items={review.items}
          itemType={isBakeryStore ? pickedType : null}
          onChangeType={setPickedType}
          onPick={(item) => {
            // Sets the item on the line and then closes the picker, which does not close by itself
            // after a pick.
            review.chooseItem(pickingFor, item);
            setPickingFor(null);
          }}
          onCreate={() => startMaking(pickingFor, isBakeryStore ? pickedType : "PRODUCT")}
          onClose={() => setPickingFor(null)}
        />
      )}
      {making?.type === "PRODUCT" && (
        <ProductFormModal
          isOpen
          isReceived
          products={products}
          productToEdit={null}
          initialDraft={{ name: making.line.printed.description }}
          onClose={() => setMaking(null)}
          onSaved={onRefresh}
          onCreated={(product) => receiveMade(productItem(product))}
        />
      )}
      {making?.type === "RAW_MATERIAL" && (
        <RawMaterialFormModal
          materialToEdit={null}
          onClose={() => setMaking(null)}
          onSaved={onRefresh}
          onCreated={(material) => receiveMade(rawMaterialItem(material))}
        />
      )}
      <ReceptionSheet
        isOpen={isLeaving}
        title="¿Salir de la revisión?"
        onClose={() => setIsLeaving(false)}
      >
        <p>El borrador se guarda 7 días en este equipo. Descartar no deja nada guardado.</p>
        <ActionButton
          label="Guardar borrador y salir"
          size="lg"
          onClick={() =>
            void onSaveEdits(edits)
              .catch(() => {})
              .then(onExit)
          }
        />
        <ActionButton
          label="Seguir revisando"
          variant="secondary"
          size="lg"
          onClick={() => setIsLeaving(false)}
        />
        <ActionButton
          label="Descartar factura"
          variant="danger"
          size="lg"
          onClick={props.onDiscard}
        />
      </ReceptionSheet>
    </Overlay>
  );
}
