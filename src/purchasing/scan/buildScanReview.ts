import { limaDate } from "#core/calendar";
import type { InvoiceScanDraft, SupplierProductAlias } from "#core/db/records/invoiceScan";
import type { Product, RawMaterial } from "#core/db/records/product";
import { mapInTurns } from "#core/inTurns";
import { validateScannedInvoice } from "./checks/scannedInvoiceRules";
import { buildCatalogIndex, readCatalogItem } from "./matching/catalogIndexRules";
import { toCatalogItems } from "./matching/catalogItemRules";
import { matchInvoiceLine, sortAliases } from "./matching/matchLineRules";
import { mergeAllInvoiceScans } from "./reading/invoiceScanRules";
import type { ScanReview } from "./scanReviewRules";

interface StoreCatalog {
  readonly products: readonly Product[];
  readonly rawMaterials: readonly RawMaterial[];
}

/** Compares what was read with all that the store has. The screen answers meanwhile. */
export async function buildScanReview(
  draft: InvoiceScanDraft,
  { products, rawMaterials }: StoreCatalog,
  aliases: readonly SupplierProductAlias[],
  ownRuc?: string,
): Promise<ScanReview> {
  const merged = mergeAllInvoiceScans(draft.scans);
  if (!merged) throw new TypeError("A draft holds at least one page.");
  const scan = validateScannedInvoice(merged, limaDate(new Date()), draft.qr, ownRuc);
  const index = buildCatalogIndex(
    await mapInTurns(toCatalogItems(products, rawMaterials), readCatalogItem),
  );
  const { known, staleAliasIds } = sortAliases(aliases, index);
  const lines = await mapInTurns(scan.lines, (line) =>
    matchInvoiceLine(line, scan.supplier.ruc, index, known),
  );
  return { draft, scan, match: { lines, staleAliasIds } };
}
