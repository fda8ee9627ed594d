import { useEffect, useEffectEvent, useRef, useState } from "react";
import { useSession } from "#app/session";
import type { Product } from "#core/db/records/product";
import type { SmartBundleRecommendation } from "./bundleTextRules";
import { fetchSmartBundles } from "./fetchSmartBundles";

/** The packs proposed for this store. Belongs in a component that another store makes anew. */
export function useSmartBundles(products: readonly Product[]) {
  const { store, storeId } = useSession();
  const [bundles, setBundles] = useState<readonly SmartBundleRecommendation[]>([]);
  const [isLoading, setIsLoading] = useState(true);
  const lastLoad = useRef(0);

  async function load(forceRefresh: boolean) {
    const number = ++lastLoad.current;
    setIsLoading(true);
    const request = { tenantId: storeId, inventory: products, forceRefresh };
    const found = await fetchSmartBundles({
      ...request,
      businessType: store?.businessType,
    }).catch((cause: unknown) => {
      console.error("[combos] No se pudieron buscar recomendaciones", cause);
      return [];
    });
    if (number !== lastLoad.current) return; // another one was asked for meanwhile
    setBundles(found);
    setIsLoading(false);
  }

  const loadAgain = useEffectEvent(() => load(false));
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new or deleted product may allow other packs
  useEffect(() => {
    loadAgain();
  }, [products.length]);

  return { bundles, isLoading, regenerate: () => load(true) };
}
