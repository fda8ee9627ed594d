import { useEffect, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { errorMessage } from "#app/widgets/errorMessage";
import type { TenantId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import { readSeedProducts } from "./seedCatalog";
import type { CatalogType } from "./seedCatalogRules";

const none: readonly Product[] = [];

/** The products ready for a line of business, read when they are first looked at. */
export function useSeedCatalog(type: CatalogType, storeId: TenantId, isShown: boolean) {
  const [read, setRead] = useState<Partial<Record<CatalogType, readonly Product[]>>>({});
  const [failure, setFailure] = useState<{ type: CatalogType; text: string } | null>(null);
  const products = read[type];
  const error = failure?.type === type ? failure.text : null;
  const isWanted = isShown && !products && !error;

  useEffect(() => {
    if (!isWanted) return;
    let isOver = false;
    readSeedProducts(serviceRegistry.catalogPack, type, storeId).then(
      (found) => setRead((before) => ({ ...before, [type]: found })),
      (cause: unknown) => {
        const text = errorMessage(cause, "No se pudo bajar el catalogo base.");
        if (!isOver) setFailure({ type, text });
      },
    );
    return () => {
      isOver = true;
    };
  }, [isWanted, type, storeId]);

  return { products: products ?? none, isLoading: isWanted, error, retry: () => setFailure(null) };
}
