import { buildBarcodeIndex, lookupBarcode } from "#catalog/barcodeIndexRules";
import { allCategories, filterRawMaterials } from "#catalog/catalogListRules";
import { costInput } from "#catalog/unitCostRules";
import { formatFixed, multiplyRounded } from "#core/db/money/numbers";
import { commaQuantityError, parseQuantityInput } from "#core/db/money/soles";
import type { ProductId, RawMaterialId } from "#core/db/records/ids";
import type { Product, RawMaterial } from "#core/db/records/product";
import type { PurchaseReceiptItem } from "#core/db/records/purchase";
import { searchText } from "#core/searchText";
import { invoicePriceError, readInvoicePrice } from "../invoicePriceRules";
import { entryUnitFactor, isFreePack, unitOf } from "./entryUnitRules";
import { rawMaterialPackageInfo } from "./rawMaterialPackageRules";
import { receivedQuantityError } from "./receivedDocumentRules";
import type { EntryMode } from "./receptionLineRules";

export type ReceptionType = PurchaseReceiptItem["itemType"];

/** The next line of the document, as it is typed. */
export interface LineEntry {
  readonly selectedProductId: ProductId | "";
  readonly productEntryUnit: string;
  readonly unitsPerPack: string;
  readonly selectedMaterialId: RawMaterialId | "";
  readonly entryMode: EntryMode;
  readonly lineQuantity: string;
  /** Of one entered unit. */
  readonly lineCost: string;
}

export const emptyLineEntry: LineEntry = {
  selectedProductId: "",
  productEntryUnit: "UND",
  unitsPerPack: "",
  selectedMaterialId: "",
  entryMode: "UNIDADES",
  lineQuantity: "",
  lineCost: "",
};

/** What is known of a product's next line: unit and cost always go together. */
export const entryOfProduct = (product: Product, unit = unitOf(product)) => ({
  selectedProductId: product.id,
  productEntryUnit: unit,
  lineCost: knownProductCost(product, unit),
});

/** What the product cost until now in this unit; nothing for a pack until somebody says how much is in it. */
export function knownProductCost(product: Product, unit: string, unitsPerPack = ""): string {
  const { factor, isFreePack } = entryUnitFactor(product, unit, unitsPerPack);
  if (isFreePack && !(parseQuantityInput(unitsPerPack) > 0)) return "";
  const cost = product.costPrice ?? 0;
  return factor === 1 ? costInput(cost) : formatFixed(multiplyRounded(cost, factor, 2), 2);
}

export function entryOfMaterial(material: RawMaterial) {
  const { isPackaged, packageSize } = rawMaterialPackageInfo(material);
  const entryMode: EntryMode = isPackaged ? "UNIDADES" : "KILOS";
  return {
    selectedMaterialId: material.id,
    entryMode,
    lineCost: costText(material.costPerUnit ?? 0, isPackaged ? packageSize : 1),
  };
}

/** The same cost for the other way of entering a raw material. */
export function switchEntryMode(
  { entryMode, lineCost }: Pick<LineEntry, "entryMode" | "lineCost">,
  mode: EntryMode,
  material: RawMaterial | undefined,
): Pick<LineEntry, "entryMode" | "lineCost"> {
  const { packageSize } = rawMaterialPackageInfo(material);
  const cost = readInvoicePrice(lineCost);
  if (mode === entryMode || !(packageSize > 1 && cost > 0)) return { entryMode: mode, lineCost };
  const isToPackage = mode === "UNIDADES";
  const converted = isToPackage ? costText(cost, packageSize) : costInput(cost / packageSize);
  return { entryMode: mode, lineCost: converted };
}

const costText = (cost: number, factor: number): string =>
  factor > 1 ? formatFixed(multiplyRounded(cost, factor, 2), 2) : costInput(cost);

export type LineEntryErrors = Readonly<
  Partial<Record<"lineQuantity" | "lineCost" | "unitsPerPack", string>>
>;

/**
 * What has to be put right before the line can be added, by field. `piecesPerUnit` is for what is sold by the piece:
 * half a box may come, half a bottle not. `ownUnit` is what the product is counted in.
 */
export function lineEntryErrors(
  entry: LineEntry,
  mode: ReceptionType,
  unit: string,
  piecesPerUnit?: number,
  ownUnit?: string,
): LineEntryErrors {
  const quantity = parseQuantityInput(entry.lineQuantity, unit);
  const unitsPerPack = parseQuantityInput(entry.unitsPerPack);
  const isInParts =
    piecesPerUnit !== undefined && !Number.isInteger(multiplyRounded(quantity, piecesPerUnit, 4));
  const lineQuantity =
    commaQuantityError(entry.lineQuantity, unit) ||
    receivedQuantityError(quantity, unit) ||
    (quantity < 0.01 && "La cantidad mínima es 0.01.") ||
    (isInParts && "Este producto va en unidades enteras.");
  const lineCost = invoicePriceError(entry.lineCost, unit);
  return {
    ...(lineQuantity && { lineQuantity }),
    ...(lineCost && { lineCost }),
    ...(mode === "PRODUCT" &&
      isFreePack(entry.productEntryUnit, ownUnit) &&
      !(Number.isInteger(unitsPerPack) && unitsPerPack >= 1) && {
        unitsPerPack: "Escribe cuántas unidades trae, en número entero.",
      }),
  };
}

/** Looks in names, categories and every barcode. */
export function searchProducts(products: readonly Product[], search: string): readonly Product[] {
  const wanted = searchText(search);
  if (!wanted) return products;
  return products.filter(({ name, category, barcode, packagings = [] }) =>
    [name, category, barcode, ...packagings.map((packaging) => packaging.barcode)].some((text) =>
      searchText(text).includes(wanted),
    ),
  );
}

/** A combo that is put together when it is sold has no stock of its own: what came are its products. */
export const isReceivable = ({ combo }: Product): boolean => combo?.type !== "VIRTUAL";

/** What to tell whoever reads the code of such a combo. */
export function comboCodeText(products: readonly Product[], code: string): string | undefined {
  const combos = buildBarcodeIndex(products.filter((product) => !isReceivable(product)));
  const combo = lookupBarcode(combos, code)?.product;
  return combo && `${combo.name} es un combo: recibe sus productos`;
}

export const searchMaterials = (
  materials: readonly RawMaterial[],
  search: string,
): readonly RawMaterial[] => filterRawMaterials(materials, search, allCategories);

/** A barcode rather than a name: at least 4 letters, digits or hyphens, one of them a digit. */
export const looksLikeCode = (text: string): boolean =>
  /^[A-Za-z0-9-]{4,}$/.test(text) && /\d/.test(text);
