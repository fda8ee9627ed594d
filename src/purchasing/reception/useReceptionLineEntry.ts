import { useDeferredValue, useMemo, useState } from "react";
import { buildBarcodeIndex, lookupBarcode } from "#catalog/barcodeIndexRules";
import { parseNumberInput } from "#core/db/money/numbers";
import type { Product, RawMaterial } from "#core/db/records/product";
import { withoutIgv } from "../purchaseTaxRules";
import { entryUnitFactor, isSoldByPiece, packagingEntryUnit, unitOf } from "./entryUnitRules";
import {
  emptyLineEntry,
  entryOfMaterial,
  entryOfProduct,
  knownProductCost,
  type LineEntry,
  lineEntryErrors,
  materialKey,
  productKey,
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
  const [entry, setEntry] = useState(emptyLineEntry);
  const [searchProduct, setSearchProduct] = useState("");
  const [searchMaterial, setSearchMaterial] = useState("");
  const [showsErrors, setShowsErrors] = useState(false);
  const change = (changes: Partial<LineEntry>) =>
    setEntry((current) => ({ ...current, ...changes }));

  // Another device may delete what is chosen: the first of the list takes its place.
  const selectedProduct = products.find(({ id }) => id === entry.selectedProductId) ?? products[0];
  const selectedMaterial =
    rawMaterials.find(({ id }) => id === entry.selectedMaterialId) ?? rawMaterials[0];
  const isProduct = activeMode === "PRODUCT";
  const shown = isProduct ? productKey(selectedProduct) : materialKey(selectedMaterial);
  if (entry.filledFor !== shown) {
    change(
      isProduct
        ? entryOfProduct(asPrinted(selectedProduct, pricesWithoutIgv))
        : entryOfMaterial(asPrinted(selectedMaterial, pricesWithoutIgv)),
    );
  }

  const { productEntryUnit, unitsPerPack, entryMode } = entry;
  /** What is filled in for the chosen item, in its unit. */
  function filledCost(isWithoutIgv: boolean): string | undefined {
    const product = asPrinted(selectedProduct, isWithoutIgv);
    if (isProduct) return product && knownProductCost(product, productEntryUnit);
    const filled = entryOfMaterial(asPrinted(selectedMaterial, isWithoutIgv));
    return switchEntryMode(filled, entryMode, selectedMaterial).lineCost;
  }
  const entryUnit = entryUnitFactor(selectedProduct, productEntryUnit, unitsPerPack);
  const packageInfo = rawMaterialPackageInfo(selectedMaterial);
  const isByPackage = entryMode === "UNIDADES";
  const materialUnit = isByPackage ? packageInfo.packageUnit : packageInfo.baseUnit;
  const errors = lineEntryErrors(
    entry,
    activeMode,
    isProduct ? productEntryUnit : materialUnit,
    isProduct && isSoldByPiece(selectedProduct) ? entryUnit.factor : undefined,
    unitOf(selectedProduct),
  );

  // A long list may follow a little later than the field that somebody types into.
  const wantedProduct = useDeferredValue(searchProduct);
  const wantedMaterial = useDeferredValue(searchMaterial);

  function startLine(changes: Partial<LineEntry>) {
    change({ ...changes, lineQuantity: "" });
    setShowsErrors(false);
  }

  return {
    ...entry,
    setLineQuantity: (lineQuantity: string) => change({ lineQuantity }),
    setLineCost: (lineCost: string) => change({ lineCost }),

    searchProduct,
    setSearchProduct,
    filteredProducts: useMemo(
      () => searchProducts(products, wantedProduct),
      [products, wantedProduct],
    ),
    selectedProduct,
    /** `packagingId` says in which packaging it came. Else a code in the search field may say so. */
    handleSelectProduct(product: Product, packagingId?: string): void {
      const searched = lookupBarcode(buildBarcodeIndex([product]), searchProduct);
      const id = packagingId ?? searched?.packaging?.id;
      const unit = id ? packagingEntryUnit({ id }) : unitOf(product);
      const filled = entryOfProduct(asPrinted(product, pricesWithoutIgv), unit);
      startLine({ ...filled, unitsPerPack: "" });
      setSearchProduct("");
    },
    entryUnit,
    setProductEntryUnit(unit: string): void {
      const product = asPrinted(selectedProduct, pricesWithoutIgv);
      const lineCost = product && knownProductCost(product, unit);
      change({ productEntryUnit: unit, ...(lineCost !== undefined && { lineCost }) });
    },
    setUnitsPerPack: (units: string) => change({ unitsPerPack: units }),

    searchMaterial,
    setSearchMaterial,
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
      const lineCost = filledCost(isWithoutIgv);
      if (lineCost !== undefined && entry.lineCost === filledCost(pricesWithoutIgv)) {
        change({ lineCost });
      }
    },

    /** Shown once somebody has tried to add the line. */
    lineErrors: showsErrors ? errors : {},
    /** Somebody said how much came, and hasn't added it yet. */
    isLineBegun: entry.lineQuantity.trim() !== "" && parseNumberInput(entry.lineQuantity) !== 0,
    isLineReady: Object.keys(errors).length === 0,
    showLineErrors: () => setShowsErrors(true),
    startLine,
  };
}

/** The item with its cost as the document would print it. */
function asPrinted<Item extends Product | RawMaterial>(
  item: Item | undefined,
  pricesWithoutIgv: boolean,
): Item | undefined {
  if (!item || !pricesWithoutIgv) return item;
  return "costPerUnit" in item
    ? { ...item, costPerUnit: withoutIgv(item.costPerUnit ?? 0) }
    : { ...item, costPrice: withoutIgv(item.costPrice ?? 0) };
}
