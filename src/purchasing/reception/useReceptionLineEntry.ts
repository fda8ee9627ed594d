import { useDeferredValue, useMemo, useState } from "react";
import { useKeptState } from "#app/widgets/keptState";
import { buildBarcodeIndex, lookupBarcode } from "#catalog/barcodeIndexRules";
import { finiteOrZero, parseNumberInput } from "#core/db/money/numbers";
import { parseQuantityInput } from "#core/db/money/soles";
import type { Product, RawMaterial } from "#core/db/records/product";
import { withoutIgv } from "../purchaseTaxRules";
import { entryUnitFactor, isSoldByPiece, packagingEntryUnit, unitOf } from "./entryUnitRules";
import {
  comboCodeText,
  emptyLineEntry,
  entryOfMaterial,
  entryOfProduct,
  isReceivable,
  knownProductCost,
  type LineEntry,
  lineEntryErrors,
  type ReceptionType,
  searchMaterials,
  searchProducts,
  switchEntryMode,
} from "./lineEntryRules";
import { rawMaterialPackageInfo } from "./rawMaterialPackageRules";
import type { EntryMode } from "./receptionLineRules";

/** What came, in which unit and at which cost: the line that somebody is about to add. */
export function useReceptionLineEntry(
  activeMode: ReceptionType,
  products: readonly Product[],
  rawMaterials: readonly RawMaterial[],
  pricesWithoutIgv: boolean,
) {
  const [entry, setEntry] = useKeptState("reception.line", emptyLineEntry);
  const [searchProduct, setSearchProduct] = useState("");
  const [searchMaterial, setSearchMaterial] = useState("");
  const [showsErrors, setShowsErrors] = useState(false);
  const change = (changes: Partial<LineEntry>) =>
    setEntry((current) => ({ ...current, ...changes }));

  // Nothing, until somebody chooses: whoever is in a hurry would receive the first of the list.
  const selectedProduct = products.find(({ id }) => id === entry.selectedProductId);
  const selectedMaterial = rawMaterials.find(({ id }) => id === entry.selectedMaterialId);
  const isProduct = activeMode === "PRODUCT";
  const isChosen = (isProduct ? selectedProduct : selectedMaterial) !== undefined;

  const { productEntryUnit, unitsPerPack, entryMode } = entry;
  /** What is filled in for the chosen item, in its unit. */
  function filledCost(isWithoutIgv: boolean, units = unitsPerPack): string {
    if (isProduct && selectedProduct) {
      const product = asPrinted(selectedProduct, isWithoutIgv);
      return knownProductCost(product, productEntryUnit, units);
    }
    if (isProduct || !selectedMaterial) return "";
    const filled = entryOfMaterial(asPrinted(selectedMaterial, isWithoutIgv));
    return switchEntryMode(filled, entryMode, selectedMaterial).lineCost;
  }
  const isCostFilledIn = entry.lineCost === filledCost(pricesWithoutIgv);
  const entryUnit = entryUnitFactor(selectedProduct, productEntryUnit, unitsPerPack);
  const packageInfo = rawMaterialPackageInfo(selectedMaterial);
  const isByPackage = entryMode === "UNIDADES";
  const materialUnit = isByPackage ? packageInfo.packageUnit : packageInfo.baseUnit;
  const lineUnit = isProduct ? productEntryUnit : materialUnit;
  const errors = lineEntryErrors(
    entry,
    activeMode,
    lineUnit,
    isProduct && isSoldByPiece(selectedProduct) ? entryUnit.factor : undefined,
    unitOf(selectedProduct),
  );

  const isLineBegun =
    isChosen && entry.lineQuantity.trim() !== "" && parseNumberInput(entry.lineQuantity) !== 0;

  const receivableProducts = useMemo(() => products.filter(isReceivable), [products]);
  // A long list may follow a little later than the field that somebody types into.
  const wantedProduct = useDeferredValue(searchProduct);
  const wantedMaterial = useDeferredValue(searchMaterial);

  function startLine(chosen: Partial<LineEntry> = {}) {
    setEntry({ ...emptyLineEntry, ...chosen });
    setShowsErrors(false);
  }

  /** Whoever looks for something else takes back the choice. With its quantity it stays, and joins the document. */
  function searchAnew(text: string): void {
    if (text && !isLineBegun) startLine();
  }

  return {
    ...entry,
    setLineQuantity: (lineQuantity: string) => change({ lineQuantity }),
    /** In what the quantity is typed, and how many of it there are by now. */
    lineUnit,
    countedQuantity: finiteOrZero(parseQuantityInput(entry.lineQuantity, lineUnit)),
    setLineCost: (lineCost: string) => change({ lineCost }),

    searchProduct,
    setSearchProduct(text: string): void {
      searchAnew(text);
      setSearchProduct(text);
    },
    filteredProducts: useMemo(
      () => searchProducts(receivableProducts, wantedProduct),
      [receivableProducts, wantedProduct],
    ),
    receivableProducts,
    /** Why the code of a product brings nothing in, or nothing. */
    comboTextOf: (code: string) => comboCodeText(products, code),
    selectedProduct,
    /** `packagingId` says in which packaging it came. Else a code in the search field may say so. */
    handleSelectProduct(product: Product, packagingId?: string): void {
      const searched = lookupBarcode(buildBarcodeIndex([product]), searchProduct);
      const id = packagingId ?? searched?.packaging?.id;
      const unit = id ? packagingEntryUnit({ id }) : unitOf(product);
      startLine(entryOfProduct(asPrinted(product, pricesWithoutIgv), unit));
      setSearchProduct("");
    },
    entryUnit,
    setProductEntryUnit(unit: string): void {
      if (!selectedProduct) return;
      const product = asPrinted(selectedProduct, pricesWithoutIgv);
      const lineCost = knownProductCost(product, unit, unitsPerPack);
      change({ productEntryUnit: unit, lineCost });
    },
    setUnitsPerPack(units: string): void {
      const lineCost = isCostFilledIn ? filledCost(pricesWithoutIgv, units) : entry.lineCost;
      change({ unitsPerPack: units, lineCost });
    },

    searchMaterial,
    setSearchMaterial(text: string): void {
      searchAnew(text);
      setSearchMaterial(text);
    },
    filteredMaterials: useMemo(
      () => searchMaterials(rawMaterials, wantedMaterial),
      [rawMaterials, wantedMaterial],
    ),
    selectedMaterial,
    handleSelectMaterial(material: RawMaterial): void {
      startLine(entryOfMaterial(asPrinted(material, pricesWithoutIgv)));
      setSearchMaterial("");
    },
    handleSwitchMode: (mode: EntryMode) =>
      setEntry((current) => ({ ...current, ...switchEntryMode(current, mode, selectedMaterial) })),
    packageInfo,
    /** The document's prices are of the other kind: the cost that was filled in follows, a typed one stays. */
    refillCost(isWithoutIgv: boolean): void {
      if (isCostFilledIn) change({ lineCost: filledCost(isWithoutIgv) });
    },

    /** Shown once somebody has tried to add the line. */
    lineErrors: showsErrors ? errors : {},
    /** Somebody said how much came, and hasn't added it yet. */
    isLineBegun,
    isLineReady: isChosen && Object.keys(errors).length === 0,
    showLineErrors: () => setShowsErrors(true),
    startLine,
  };
}

/** The item with its cost as the document would print it. */
function asPrinted<Item extends Product | RawMaterial>(
  item: Item,
  pricesWithoutIgv: boolean,
): Item {
  if (!pricesWithoutIgv) return item;
  return "costPerUnit" in item
    ? { ...item, costPerUnit: withoutIgv(item.costPerUnit ?? 0) }
    : { ...item, costPrice: withoutIgv(item.costPrice ?? 0) };
}
