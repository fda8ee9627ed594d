/*
 * Defines the trade lists of the base catalogue and the rules for their items. An item can be
 * copied into a store's product, matched with an existing product by code or name, or listed
 * through a search and filters. A barcode's verified flag runs through these rules: it decides
 * whether a product receives the code, and whether a suggested code is still open.
 */
import { productUnits } from "#catalog/productUnitRules";
import type { IsoTime, ProductId, TenantId } from "#core/db/records/ids";
import type { Product, ProductUnit } from "#core/db/records/product";
import { searchText } from "#core/searchText";

/** What one trade usually sells. The platform keeps these lists; every business may take its products from them. */
export interface CatalogPack {
  readonly id: CatalogPackId;
  readonly label: string;
  readonly description: string;
}

export type CatalogPackId =
  | "PE_RETAIL"
  | "PE_BAKERY"
  | "PE_LIQUOR"
  | "PE_HARDWARE"
  | "PE_PHARMACY"
  | "PE_TECH"
  | "PE_RESTAURANT"
  | "PE_CAFE"
  | "PE_BOOKSTORE"
  | "PE_AUTO"
  | "PE_GENERAL";

export const defaultCatalogPack: CatalogPackId = "PE_RETAIL";

/**
 * Each id of the type above has one entry, but the compiler doesn't demand it. A new id has to be
 * added here too, or whatever goes through this list passes over it.
 */
export const catalogPacks: readonly CatalogPack[] = [
  {
    id: "PE_RETAIL",
    label: "Bodega & Minimarket",
    description: "Gaseosas, abarrotes, lacteos, snacks, limpieza y frescos",
  },
  {
    id: "PE_BAKERY",
    label: "Panaderia & Pasteleria",
    description: "Panes, bocaditos, tortas y postres",
  },
  {
    id: "PE_LIQUOR",
    label: "Licoreria",
    description: "Cervezas, licores, vinos y piqueos",
  },
  {
    id: "PE_HARDWARE",
    label: "Ferreteria",
    description: "Herramientas, gasfiteria, electricidad y construccion",
  },
  {
    id: "PE_PHARMACY",
    label: "Farmacia",
    description: "Medicamentos de venta libre y cuidado personal",
  },
  {
    id: "PE_TECH",
    label: "Tecnologia",
    description: "Accesorios de celular y computo, audio y almacenamiento",
  },
  {
    id: "PE_RESTAURANT",
    label: "Restaurante",
    description: "Entradas, platos de fondo, bebidas y postres",
  },
  {
    id: "PE_CAFE",
    label: "Cafeteria",
    description: "Cafes, bebidas, sandwiches y pasteleria",
  },
  {
    id: "PE_BOOKSTORE",
    label: "Libreria",
    description: "Utiles escolares, papeleria y oficina",
  },
  {
    id: "PE_AUTO",
    label: "Mecanica & Autopartes",
    description: "Lubricantes, filtros, frenos, baterias, encendido y accesorios automotrices",
  },
  {
    id: "PE_GENERAL",
    label: "Seguridad & Multirubro",
    description: "Camaras de seguridad CCTV y WiFi, grabadores, alarmas y articulos generales",
  },
];

/** One typical product of a trade, as the backend's table `catalog_pack_items` holds it. */
export interface CatalogPackItem {
  readonly id: string;
  /**
   * A plain string, so the compiler doesn't guarantee that it is one of the ids above.
   */
  readonly pack: string;
  readonly name: string;
  readonly category: string;
  /**
   * Free text: packItemUnit turns it into a unit that a product can have.
   */
  readonly unit: string;
  readonly price: number;
  readonly costPrice: number;
  /** To be trusted only when it is verified. */
  readonly barcode: string | null;
  /**
   * While this is false the code stays out of new products, but searches and the lookup of
   * duplicates still use it.
   */
  readonly barcodeVerified: boolean;
  readonly barcodeSource: string | null;
  /** A code that was found for this product and waits for somebody to confirm it, with where and how. */
  readonly suggestedBarcode: string | null;
  readonly suggestedName: string | null;
  readonly suggestedSource: string | null;
  readonly suggestedMatch: string | null;
  /** A data URL. */
  readonly image: string | null;
  /** The backend says so: lists come without the pictures. */
  readonly hasImage: boolean;
  readonly imageSource: string | null;
  readonly sunatProductCode: string | null;
  readonly isProducedInHouse: boolean;
}

/**
 * Makes a store's new product from an item, with no stock and with `now` as both of its times. The
 * caller supplies the id. A code that is unverified or empty becomes null, while a missing picture
 * or SUNAT code leaves its field out altogether. The item must come with its picture, which the
 * listed form lacks.
 */
export function packItemToProduct(
  item: CatalogPackItem,
  tenantId: TenantId,
  id: ProductId,
  now: IsoTime,
): Product {
  const { name, category, price, costPrice, image, sunatProductCode, isProducedInHouse } = item;
  return {
    id,
    tenantId,
    name,
    category,
    price,
    costPrice,
    currentStock: 0,
    barcode: (item.barcodeVerified && item.barcode) || null,
    ...(image && { imageUrl: image }),
    ...(sunatProductCode && { sunatProductCode }),
    isProducedInHouse,
    unit: packItemUnit(item.unit),
    currency: "PEN",
    createdAt: now,
    updatedAt: now,
  };
}

/** The lists write units freely. */
export const packItemUnit = (unit: string): ProductUnit =>
  productUnits.find((known) => known === unit) ?? "UND";

/**
 * The pattern covers the whole text, so blanks around a code make it invalid: trim before calling.
 */
export const isValidPackBarcode = (code: string): boolean => /^\d{4,14}$/.test(code);

/** The items that stand for a product: those with its code, else those with its name. */
export function findPackDuplicates<Item extends Pick<CatalogPackItem, "name" | "barcode">>(
  items: readonly Item[],
  { name, barcode }: { readonly name: string; readonly barcode: string | null },
): Item[] {
  const code = barcode?.trim();
  // Only the code looked for is trimmed. The items' codes are compared exactly as they are held,
  // verified or not.
  const sameCode = code ? items.filter((item) => item.barcode === code) : [];
  // One match by code is enough to leave names aside: items with the same name but another code,
  // or none, aren't added.
  if (sameCode.length > 0) return sameCode;
  const wanted = searchText(name);
  // Without this check, a blank name would match items whose own name is blank.
  return wanted ? items.filter((item) => searchText(item.name) === wanted) : [];
}

/** What a list holds of an item. */
export type ListedPackItem = Omit<CatalogPackItem, "image">;

export type PackFilter = "ALL" | "NO_IMAGE" | "NO_CODE" | "SUGGESTED";

export const packFilters: readonly { readonly id: PackFilter; readonly label: string }[] = [
  { id: "ALL", label: "Todos" },
  { id: "SUGGESTED", label: "Codigo sugerido" },
  { id: "NO_CODE", label: "Sin codigo verificado" },
  { id: "NO_IMAGE", label: "Sin foto" },
];

/**
 * An item has to pass the category, the filter and the search together. An empty category
 * restricts nothing, and neither does an empty search, since every text contains the empty one.
 * The search may match any part of the name or of either code, so "775" finds both 7751 and a
 * suggested 7752.
 */
export function filterPackItems<Item extends ListedPackItem>(
  items: readonly Item[],
  query: { readonly search: string; readonly category?: string; readonly filter: PackFilter },
): Item[] {
  const wanted = searchText(query.search);
  return items.filter(
    (item) =>
      (!query.category || item.category === query.category) &&
      passesFilter[query.filter](item) &&
      [searchText(item.name), item.barcode, item.suggestedBarcode].some((text) =>
        (text ?? "").includes(wanted),
      ),
  );
}

/**
 * The Record type makes the compiler ask for a test here whenever a filter is added to PackFilter.
 */
const passesFilter: Record<PackFilter, (item: ListedPackItem) => boolean> = {
  ALL: () => true,
  NO_IMAGE: ({ hasImage }) => !hasImage,
  NO_CODE: ({ barcodeVerified }) => !barcodeVerified,
  // The arrow function puts off the reading of isSuggestionOpen, a const declared further down.
  // Naming it directly would fail while the module loads.
  SUGGESTED: (item) => isSuggestionOpen(item),
};

/**
 * Verifying an item's code closes its suggestion, even if the suggested code is still there.
 */
export const isSuggestionOpen = ({ barcodeVerified, suggestedBarcode }: ListedPackItem): boolean =>
  !barcodeVerified && Boolean(suggestedBarcode);

/**
 * No item counts both as verified and as pending, but the two needn't add up to the total: an item
 * with neither a verified code nor a suggestion is in neither count.
 */
export const catalogPackStats = (items: readonly ListedPackItem[]) => ({
  total: items.length,
  withImage: items.filter(({ hasImage }) => hasImage).length,
  verified: items.filter(({ barcodeVerified }) => barcodeVerified).length,
  pendingSuggestions: items.filter(isSuggestionOpen).length,
});
