import type { TenantId } from "#core/db/records/ids";
import { readStoredJson, removeStored, writeStored } from "#core/device/browserStorage";
import {
  type CodepageId,
  type PaperWidth,
  type PrinterBrand,
  printerProfiles,
} from "./printerProfileRules";

/** The printer to which this device sends the tickets of one store. */
export interface DirectPrinterConfig {
  readonly printerId: string;
  readonly printerName: string;
  readonly brand: PrinterBrand;
  readonly paper: PaperWidth;
  readonly codepage: CodepageId;
  /** Opens the cash drawer when a cash sale is printed by itself. */
  readonly openDrawer: boolean;
}

const storageKey = (storeId: TenantId): string => `zelto.directPrinter.${storeId}`;

/** Null when no printer was chosen, or what is stored can't be read. */
export const loadDirectPrinterConfig = (storeId: TenantId): DirectPrinterConfig | null =>
  parseDirectPrinterConfig(readStoredJson(storageKey(storeId)));

export function saveDirectPrinterConfig(
  storeId: TenantId,
  config: DirectPrinterConfig | null,
): void {
  if (config) writeStored("localStorage", storageKey(storeId), JSON.stringify(config));
  else removeStored("localStorage", storageKey(storeId));
}

const codepageIds: readonly CodepageId[] = ["cp850", "cp858", "cp437"];

export function parseDirectPrinterConfig(stored: unknown): DirectPrinterConfig | null {
  const { printerId, printerName, brand, paper, codepage, openDrawer } = (stored ?? {}) as Record<
    string,
    unknown
  >;
  if (typeof printerId !== "string" || !printerId) return null;
  return {
    printerId,
    printerName: typeof printerName === "string" ? printerName : printerId,
    brand: printerProfiles.find((profile) => profile.brand === brand)?.brand ?? "generic",
    paper: paper === 58 ? 58 : 80,
    codepage: codepageIds.find((id) => id === codepage) ?? "cp850",
    openDrawer: openDrawer === true,
  };
}
