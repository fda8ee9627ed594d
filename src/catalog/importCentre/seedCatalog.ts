import { autoPartsDemoCatalog, autoPartsDemoRows } from "#admin/demo/autoPartsDemoCatalog";
import { generalStoreDemoCatalog, generalStoreDemoRows } from "#admin/demo/generalStoreDemoCatalog";
import { itemLimitError } from "#catalog/itemLimitRules";
import { nameKey } from "#catalog/nameRules";
import { packItemToProduct } from "#catalog/packs/catalogPackRules";
import type { CatalogPackService } from "#catalog/packs/catalogPackService";
import type { TenantId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import { isNetworkFailure } from "#core/device/networkFailure";
import { generateUuid } from "#core/uuid";
import { bakerySeedProducts } from "./bakerySeedProducts";
import { type CatalogType, seedCatalogs } from "./seedCatalogRules";

/** The products with which a store of this line of business can begin, all without stock. */
export async function readSeedProducts(
  packs: Pick<CatalogPackService, "listItems">,
  type: CatalogType,
  storeId: TenantId,
): Promise<readonly Product[]> {
  const { pack } = seedCatalogs[type];
  if (!pack) return bakerySeedProducts(storeId, 0);

  const items = await packs.listItems(pack).catch((cause: Error) => {
    throw isOffline(cause) ? new Error(offlineText, { cause }) : cause;
  });
  if (items.length === 0 && type === "AUTO") return autoPartsDemoCatalog(storeId);
  if (items.length === 0 && type === "GENERAL") return generalStoreDemoCatalog(storeId);
  const now = new Date().toISOString();
  const products = items.map((item): Product => {
    const brand = knownBrands.get(nameKey(item.name));
    return { ...packItemToProduct(item, storeId, generateUuid(), now), ...(brand && { brand }) };
  });
  return products.filter((product) => !itemLimitError(product));
}

const offlineText = "El catalogo base necesita internet. Conecte el equipo y pulse Reintentar.";

const isOffline = ({ message }: Error): boolean =>
  navigator.onLine === false || isNetworkFailure(message) || /fetch|conexion/i.test(message);

/** The packs don't tell brands; these lists do. */
const knownBrands = new Map(
  [...autoPartsDemoRows, ...generalStoreDemoRows].map(({ name, brand }) => [nameKey(name), brand]),
);
