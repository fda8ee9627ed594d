import { compareTexts } from "#catalog/nameRules";
import type { SupplierId, TenantId } from "#core/db/records/ids";
import type { Supplier } from "#core/db/records/supplier";
import type { Tenant } from "#core/db/records/tenant";
import { searchText } from "#core/searchText";
import { isValidRuc } from "#einvoice/customerDocumentRules";

export const stripNonDigits = (text: string | undefined): string =>
  (text ?? "").replace(/[^0-9]/g, "");

/** The digits of the RUC, if it is one. */
export function validRuc(ruc: string | undefined): string | undefined {
  const digits = stripNonDigits(ruc);
  return isValidRuc(digits) ? digits : undefined;
}

/** A factura has two RUCs, and people mix them up: a store buys nothing from itself. */
export const isRucOf = (store: Pick<Tenant, "taxId"> | null | undefined, ruc = ""): boolean =>
  validRuc(ruc) !== undefined && validRuc(ruc) === validRuc(store?.taxId);

/** The name without accents, punctuation and company form: "Comercial López S.A.C." is "comercial lopez". */
export const normalizeSupplierName = (name: string | undefined): string =>
  searchText(name)
    .replace(/[^a-z0-9]+/g, " ")
    .trim()
    .replace(/( s ?a ?c| s ?a ?a| s ?a| e ?i ?r ?l| s ?r ?l| s ?c ?r ?l)+$/, "");

/** What denotes a supplier: the RUC if there is a valid one, else the name. */
export function supplierMatchKey(name: string, ruc: string | undefined): string {
  const digits = validRuc(ruc);
  return digits ? `ruc:${digits}` : `name:${normalizeSupplierName(name)}`;
}

/** Two devices that create the same supplier give it the same id. Stored records carry it: it must never change. */
export const supplierIdFor = (businessId: TenantId, matchKey: string): SupplierId =>
  `sup-${hashText(`${businessId}\n${matchKey}`)}`;

/** 64 bits of FNV-1a over whole characters, as 16 hexadecimal digits. Ids are made of it: it must never change. */
export function hashText(text: string): string {
  let hash = 0xcbf29ce484222325n;
  for (const character of text) {
    const codePoint = BigInt(character.codePointAt(0) ?? 0);
    hash = BigInt.asUintN(64, (hash ^ codePoint) * 0x100000001b3n);
  }
  return hash.toString(16).padStart(16, "0");
}

/** The supplier that a name and a RUC denote. A RUC decides where both sides have a valid one. */
export function findMatchingSupplier(
  suppliers: readonly Supplier[],
  name: string,
  ruc: string | undefined,
  skippedId?: SupplierId,
): Supplier | undefined {
  const others = suppliers.filter(({ id }) => id !== skippedId);
  const digits = validRuc(ruc);
  const sameRuc = digits && others.find((supplier) => supplier.ruc === digits);
  if (sameRuc) return sameRuc;

  const key = normalizeSupplierName(name);
  if (!key) return undefined;
  return others.find(
    (supplier) =>
      (!supplier.ruc || !digits) &&
      (supplier.normalizedName === key || normalizeSupplierName(supplier.tradeName) === key),
  );
}

export const supplierDisplayName = ({
  tradeName,
  legalName,
}: Pick<Supplier, "tradeName" | "legalName">): string => tradeName || legalName;

/** Looks in names and, from three digits on, in the RUC. The active ones first, by the name that is shown. */
export function searchSuppliers(suppliers: readonly Supplier[], text: string): Supplier[] {
  const key = normalizeSupplierName(text);
  const digits = stripNonDigits(text);
  const isFound = ({ normalizedName, tradeName, ruc }: Supplier) =>
    normalizedName.includes(key) ||
    normalizeSupplierName(tradeName).includes(key) ||
    (digits.length >= 3 && ruc?.includes(digits));
  return suppliers
    .filter(isFound)
    .sort(
      (a, b) =>
        Number(b.active) - Number(a.active) ||
        compareTexts(supplierDisplayName(a), supplierDisplayName(b)),
    );
}
