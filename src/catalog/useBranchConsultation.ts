import { useState } from "react";
import { storeGroupOf } from "#admin/stores/storeScopeRules";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { TenantId } from "#core/db/records/ids";
import type { Product, RawMaterial } from "#core/db/records/product";
import { compareByName } from "./nameRules";

interface StoreItems {
  readonly products: readonly Product[];
  readonly rawMaterials: readonly RawMaterial[];
}

/** The store whose catalogue is shown: the one somebody works in, or another one of the business, only to look at. */
export function useBranchConsultation(ownItems: StoreItems) {
  const { storeId, stores } = useSession();
  const chainStores = storeGroupOf(storeId, stores);
  const [chosenId, setChosenId] = useState(storeId);
  const shownStore = chainStores.find(({ id }) => id === chosenId);
  const shownId = shownStore?.id ?? storeId;
  const isOtherStore = shownId !== storeId;

  const answer = useLiveQuery(
    async () => (isOtherStore ? readStore(shownId) : null),
    [shownId, isOtherStore],
  );
  // An answer about the store before is none: its prices would stand under another name.
  const otherItems = answer?.storeId === shownId ? answer : null;

  return {
    /** What there is to choose from, one's own store included. */
    chainStores,
    shownId,
    shownStore: shownStore ?? null,
    showStore: (id: TenantId) => setChosenId(id),
    isOtherStore,
    isLoading: isOtherStore && !otherItems,
    hasFailed: isOtherStore && otherItems?.hasFailed === true,
    ...(isOtherStore ? itemsOf(otherItems) : itemsOf(ownItems)),
  };
}

const noItems: StoreItems = { products: [], rawMaterials: [] };

const itemsOf = (items: StoreItems | null): StoreItems => {
  const { products, rawMaterials } = items ?? noItems;
  return { products, rawMaterials };
};

async function readStore(storeId: TenantId) {
  const { inventory } = serviceRegistry;
  try {
    const products = (await inventory.getProducts(storeId)).sort(compareByName);
    const rawMaterials = (await inventory.getRawMaterials(storeId)).sort(compareByName);
    return { storeId, products, rawMaterials, hasFailed: false };
  } catch (error) {
    console.error("Error cargando catalogo de sucursal:", error);
    return { storeId, ...noItems, hasFailed: true };
  }
}
