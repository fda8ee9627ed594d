import { formatCents } from "#core/db/money/cents";
import { parseNumberInput } from "#core/db/money/numbers";
import type { ChosenItem, ReviewEdits, SavedReviewLine } from "#core/db/records/invoiceScan";
import type { Product, RawMaterial } from "#core/db/records/product";
import { rawMaterialPackageInfo } from "#purchasing/reception/rawMaterialPackageRules";
import {
  addProductLine,
  addRawMaterialLine,
  type PurchaseReceiptLine,
  type ScannedReception,
} from "#purchasing/reception/receptionLineRules";
import { catalogItemKey } from "../matching/catalogItemRules";
import type { LineMatch, MatchCandidate } from "../matching/matchLineRules";
import type { ConfirmedLine } from "../matching/supplierAliasRules";
import type { ScanReview } from "../scanReviewRules";
import { type Catalog, isValidCost, isValidQuantity, type ReviewLine } from "./reviewLineRules";

/** What the review starts with: what was read, under what somebody has put right before. */
export function openedEdits(
  { scan, match, draft: { edits } }: ScanReview,
  catalog: Catalog,
): ReviewEdits {
  const { supplier, document } = scan;
  const { series, number } = document;
  const savedByLine = new Map(edits?.lines.map((line) => [line.lineIndex, line]));
  return {
    header: edits?.header ?? {
      supplierName: supplier.name,
      invoiceNumber: series && number ? `${series}-${number}` : "",
    },
    lines: scan.lines.map((printed, place) => {
      const saved = savedByLine.get(printed.index);
      if (saved && isInCatalog(saved, catalog)) return saved;
      return freshLine(printed.index, printed.quantity, match.lines[place]);
    }),
  };
}

const isInCatalog = ({ chosen }: SavedReviewLine, catalog: Catalog): boolean =>
  !chosen || catalog.has(catalogItemKey({ ...chosen, id: chosen.itemId }));

function freshLine(
  lineIndex: number,
  quantity: string | null,
  match: LineMatch | undefined,
): SavedReviewLine {
  const cost = match?.cost.entryCostCents ?? null;
  return {
    lineIndex,
    removed: false,
    reviewed: false,
    quantity: quantity ?? "",
    entryCost: cost === null ? "" : formatCents(cost),
    chosen: match?.selected ? chosenItem(match.selected) : null,
  };
}

export const chosenItem = ({
  item,
  presentation,
}: Pick<MatchCandidate, "item" | "presentation">): ChosenItem => ({
  itemType: item.itemType,
  itemId: item.id,
  entryUnit: presentation.entryUnit,
  unitsPerPack: presentation.unitsPerPack,
});

/** Why the goods can't come in yet; null when they can. */
export function reviewBlocker(
  { supplierName, invoiceNumber }: ReviewEdits["header"],
  lines: readonly ReviewLine[],
): string | null {
  const left = lines.filter(({ removed }) => !removed);
  const withoutItem = left.filter(({ item }) => !item).length;
  if (!supplierName.trim()) return "Falta el nombre del proveedor.";
  if (!invoiceNumber.trim()) return "Falta el número de factura o guía.";
  if (left.length === 0) return "No queda ninguna línea para recibir.";
  if (withoutItem > 0) {
    const counted = withoutItem === 1 ? "línea sin producto" : "líneas sin producto";
    return `${withoutItem} ${counted}: elige uno o quita la línea.`;
  }
  if (left.some(({ quantity }) => !isValidQuantity(quantity))) {
    return "Hay una línea con cantidad no válida.";
  }
  return left.some(({ entryCost }) => !isValidCost(entryCost))
    ? "Hay una línea con costo no válido."
    : null;
}

export interface ReviewedInvoice extends ScannedReception {
  /** What the next invoice of this supplier is read with. */
  readonly learned: {
    readonly supplierRuc: string;
    readonly lines: readonly ConfirmedLine[];
    readonly staleAliasIds: readonly string[];
  };
}

/** The reviewed lines as the reception takes them. */
export function buildScannedReception(
  { draft, scan, match }: ScanReview,
  { supplierName, invoiceNumber }: ReviewEdits["header"],
  lines: readonly ReviewLine[],
  products: readonly Product[],
  rawMaterials: readonly RawMaterial[],
): ReviewedInvoice {
  let items: readonly PurchaseReceiptLine[] = [];
  const confirmed: ConfirmedLine[] = [];
  for (const { removed, chosen, presentation, printed, quantity, entryCost } of lines) {
    if (removed || !chosen || !presentation) continue;
    const { entryUnit, unitsPerPack } = presentation;
    const { itemType, itemId } = chosen;
    const amounts = {
      lineId: `${draft.id}-${printed.index}`,
      quantity: parseNumberInput(quantity),
      cost: parseNumberInput(entryCost),
    };
    const selectedProduct = products.find(({ id }) => id === itemId);
    const selectedMaterial = rawMaterials.find(({ id }) => id === itemId);
    if (itemType === "PRODUCT" && selectedProduct) {
      const entry = { productEntryUnit: entryUnit, unitsPerPack: String(unitsPerPack) };
      items = addProductLine(items, { ...amounts, ...entry, selectedProduct });
    }
    if (itemType === "RAW_MATERIAL" && selectedMaterial) {
      items = addRawMaterialLine(items, {
        ...amounts,
        selectedMaterial,
        entryMode: unitsPerPack > 1 ? "UNIDADES" : "KILOS",
        packageInfo: {
          ...rawMaterialPackageInfo(selectedMaterial),
          packageUnit: entryUnit,
          packageSize: unitsPerPack,
        },
      });
    }
    confirmed.push({
      printedText: printed.description,
      itemType,
      itemId,
      entryUnit,
      unitsPerPack,
    });
  }
  const supplierRuc = scan.supplier.ruc;
  return {
    id: draft.id,
    supplierName: supplierName.trim(),
    supplierRuc,
    invoiceNumber: invoiceNumber.trim(),
    items,
    learned: { supplierRuc, lines: confirmed, staleAliasIds: match.staleAliasIds },
  };
}
