import { type FormEvent, useEffect, useRef, useState } from "react";
import { isBakery } from "#admin/stores/businessTypeRules";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { useAction } from "#app/widgets/useAction";
import { parseNumberInput } from "#core/db/money/numbers";
import type { Product, RawMaterial } from "#core/db/records/product";
import type { PurchaseReceipt } from "#core/db/records/purchase";
import { generateUuid } from "#core/uuid";
import { documentTotal } from "../purchaseTaxRules";
import type { ReceptionType } from "./lineEntryRules";
import { missingInDocument } from "./receivedDocumentRules";
import {
  addProductLine,
  addRawMaterialLine,
  type PurchaseReceiptLine,
  type ScannedReception,
} from "./receptionLineRules";
import { useReceptionLineEntry } from "./useReceptionLineEntry";
import { noSupplier, useSupplierChoice } from "./useSupplierChoice";

interface ReceptionOptions {
  /** The store's own. */
  readonly products: readonly Product[];
  readonly rawMaterials: readonly RawMaterial[];
  /** Resolves once the lists hold what came in. */
  readonly onPurchaseRegistered: () => Promise<void>;
}

/** A scanned document, as long as one of its lines is on the list. */
interface PendingScan {
  readonly id: string;
  readonly lineIds: ReadonlySet<string>;
  readonly whenRegistered: () => Promise<void>;
}

const successShownMs = 6000;

export const begunLineText =
  "Falta terminar la línea que estás escribiendo: corrige lo marcado o borra su cantidad.";

/** A supplier's document on its way into the stock. Nothing is stored before it is registered. */
export function useReception(options: ReceptionOptions) {
  const { products, rawMaterials, onPurchaseRegistered } = options;
  const { user, storeId, store } = useSession();
  const isBakeryStore = isBakery(store?.businessType);
  const [receptionType, setReceptionType] = useState<ReceptionType>(
    isBakeryStore ? "RAW_MATERIAL" : "PRODUCT",
  );
  const activeMode = isBakeryStore ? receptionType : "PRODUCT";
  const [pricesWithoutIgv, setPricesWithoutIgv] = useState(false);
  const entry = useReceptionLineEntry(activeMode, products, rawMaterials, pricesWithoutIgv);
  const { supplierChoice, setSupplierChoice, knownSupplier, resolveSupplier } = useSupplierChoice();
  const [invoiceNumber, setInvoiceNumber] = useState("");
  const [currentItems, setCurrentItems] = useState<readonly PurchaseReceiptLine[]>([]);
  const [showConfirmModal, setShowConfirmModal] = useState(false);
  const [successMessage, setSuccessMessage] = useState("");
  const [headerError, setHeaderError] = useState<string | null>(null);
  const [viewingReceipt, setViewingReceipt] = useState<PurchaseReceipt | null>(null);
  const scan = useRef<PendingScan | null>(null);
  /** Whose printed total holds as long as nobody changes its lines. */
  const [scanned, setScanned] = useState<ScannedReception | null>(null);
  const printedTotal = scanned?.items === currentItems ? scanned.printedTotal : null;
  const invoiceTotal = documentTotal(currentItems, pricesWithoutIgv, printedTotal);

  useEffect(() => {
    if (!successMessage) return;
    const timer = setTimeout(() => setSuccessMessage(""), successShownMs);
    return () => clearTimeout(timer);
  }, [successMessage]);

  const register = useAction(async () => {
    if (missingInHeader()) return;
    const pending = currentItems.some(({ id }) => scan.current?.lineIds.has(id))
      ? scan.current
      : null;
    const input = {
      id: pending?.id,
      ...(await resolveSupplier()),
      effectiveTenantId: storeId,
      invoiceNumber,
      currentItems,
      pricesWithoutIgv,
      invoiceTotal,
      currentUser: user,
    };
    const message = await serviceRegistry.inventory.registerPurchaseReceipt(input);
    setSuccessMessage(message);
    setCurrentItems([]);
    setInvoiceNumber("");
    setPricesWithoutIgv(false);
    setSupplierChoice(noSupplier);
    entry.startLine();
    setShowConfirmModal(false);
    // The goods are in: whatever fails from here on doesn't take them out again.
    scan.current = null;
    await pending?.whenRegistered().catch((cause) => console.error("[recepcion]", cause));
    await onPurchaseRegistered();
  }, "Error al registrar la compra en la base de datos local.");

  function changePriceKind(isWithoutIgv: boolean) {
    entry.refillCost(isWithoutIgv);
    setPricesWithoutIgv(isWithoutIgv);
  }

  /** Whatever was typed joins the document before something else takes its place. Else the fields say why not. */
  function addBegunLine(): boolean {
    if (!entry.isLineBegun) return true;
    if (entry.isLineReady) addLine();
    else entry.showLineErrors();
    return entry.isLineReady;
  }

  function addLine() {
    const { selectedProduct, selectedMaterial } = entry;
    const amounts = {
      lineId: generateUuid(),
      quantity: parseNumberInput(entry.lineQuantity),
      cost: parseNumberInput(entry.lineCost),
    };
    if (activeMode === "PRODUCT" && selectedProduct) {
      const added = { ...entry, ...amounts, selectedProduct };
      setCurrentItems((lines) => addProductLine(lines, added));
    }
    if (activeMode === "RAW_MATERIAL" && selectedMaterial) {
      const added = { ...entry, ...amounts, selectedMaterial };
      setCurrentItems((lines) => addRawMaterialLine(lines, added));
    }
    entry.startLine();
    setHeaderError(null);
  }

  const missingInHeader = () =>
    missingInDocument({ supplierName: supplierChoice.name, invoiceNumber }, !hasNoLine);

  const hasNoLine = currentItems.length === 0 && !entry.isLineBegun;

  function openConfirmation() {
    setHeaderError(null);
    register.clearError();
    setShowConfirmModal(true);
  }

  return {
    ...entry,
    isBakery: isBakeryStore,
    receptionType,
    /** These three answer whether the line before it was in order: only then the next one begins. */
    setReceptionType(type: ReceptionType): boolean {
      const canChange = type === receptionType || addBegunLine();
      if (canChange) setReceptionType(type);
      return canChange;
    },
    handleSelectProduct(product: Product, packagingId?: string): boolean {
      const canChange = addBegunLine();
      if (canChange) {
        setReceptionType("PRODUCT");
        entry.handleSelectProduct(product, packagingId);
      }
      return canChange;
    },
    handleSelectMaterial(material: RawMaterial): boolean {
      const canChange = addBegunLine();
      if (canChange) entry.handleSelectMaterial(material);
      return canChange;
    },
    /** These two take back what was typed of the line before: where somebody sees one line at a time. */
    changeLineProduct: entry.handleSelectProduct,
    changeLineMaterial: entry.handleSelectMaterial,
    activeMode,
    supplierChoice,
    setSupplierChoice,
    knownSupplier,
    invoiceNumber,
    setInvoiceNumber,
    currentItems,
    setCurrentItems,
    pricesWithoutIgv,
    changePriceKind,
    /** With IGV, whatever the lines are priced with. */
    invoiceTotal,
    hasNoLine,
    /** Something would be lost with the screen. */
    isBegun: !hasNoLine || supplierChoice.name.trim() !== "" || invoiceNumber.trim() !== "",

    handleAddLine(event: FormEvent): void {
      event.preventDefault();
      if (entry.isLineReady) addLine();
      else entry.showLineErrors();
    },
    handleRemoveLine: (lineId: string) =>
      setCurrentItems((lines) => lines.filter(({ id }) => id !== lineId)),

    /**
     * Takes the place of what was entered by hand. `whenRegistered` runs once a line of it is in stock, whichever button
     * brought it there.
     */
    applyScannedLines(scanned: ScannedReception, whenRegistered: () => Promise<void>): void {
      setSupplierChoice({ name: scanned.supplierName, ruc: scanned.supplierRuc });
      setInvoiceNumber(scanned.invoiceNumber);
      setCurrentItems(scanned.items);
      changePriceKind(scanned.pricesWithoutIgv);
      setScanned(scanned);
      const lineIds = new Set(scanned.items.map(({ id }) => id));
      scan.current = { id: scanned.id, lineIds, whenRegistered };
      openConfirmation();
    },

    /** Answers whether there is something to confirm. */
    handleInitiateRegister(): boolean {
      const missing = addBegunLine() ? missingInHeader() : begunLineText;
      if (missing) setHeaderError(missing);
      else openConfirmation();
      return !missing;
    },
    register,
    showConfirmModal,
    closeConfirmModal: () => setShowConfirmModal(false),
    successMessage,
    errorMessage: headerError ?? register.error,
    viewingReceipt,
    setViewingReceipt,
  };
}

export type Reception = ReturnType<typeof useReception>;
