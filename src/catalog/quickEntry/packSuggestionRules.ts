import type { BusinessType } from "#core/db/records/tenant";
import { barcodeVariants } from "../barcodeIndexRules";
import type { CatalogPackId, CatalogPackItem } from "../packs/catalogPackRules";
import { withoutBlanks } from "../productCodeRules";

/** What is read of every item: enough to recognise a code and to fill in the fields. Its picture comes by itself. */
export const suggestionFields = [
  "id",
  "name",
  "category",
  "price",
  "costPrice",
  "barcode",
  "barcodeVerified",
] as const satisfies readonly (keyof CatalogPackItem)[];

export type PackSuggestion = Pick<CatalogPackItem, (typeof suggestionFields)[number]>;

/** The base catalogues in which a shop's articles are looked for. What is cooked or baked carries no code. */
export const catalogPacksForBusiness = (type: BusinessType | undefined): readonly CatalogPackId[] =>
  (type && packsByBusiness[type]) ?? ["PE_RETAIL", "PE_LIQUOR"];

const packsByBusiness: Readonly<Partial<Record<BusinessType, readonly CatalogPackId[]>>> = {
  FERRETERIA: ["PE_HARDWARE"],
  FARMACIA: ["PE_PHARMACY"],
  TECNOLOGIA: ["PE_TECH"],
  LIBRERIA: ["PE_BOOKSTORE"],
  MECANICA: ["PE_AUTO"],
  GENERAL: ["PE_GENERAL", "PE_RETAIL"],
  PANADERIA: [],
  CAFETERIA: [],
  RESTAURANTE: [],
};

export type VerifiedPackCodes = ReadonlyMap<string, PackSuggestion>;

/** Only codes that the platform has confirmed; the first item keeps a code. */
export function verifiedPackCodes(items: readonly PackSuggestion[]): VerifiedPackCodes {
  const byCode = new Map<string, PackSuggestion>();
  for (const item of items) {
    const code = item.barcode?.trim();
    if (item.barcodeVerified && code && !byCode.has(code)) byCode.set(code, item);
  }
  return byCode;
}

export const findPackSuggestion = (
  verified: VerifiedPackCodes,
  typedCode: string,
): PackSuggestion | undefined =>
  barcodeVariants(withoutBlanks(typedCode))
    .map((code) => verified.get(code))
    .find((item) => item !== undefined);
