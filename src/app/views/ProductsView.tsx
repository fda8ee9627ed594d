import type { StoreCatalog } from "#catalog/catalogScreen/CatalogDialogs";
import { ProductsCatalogScreen } from "#catalog/catalogScreen/ProductsCatalogScreen";
import { ProductsPhoneScreen } from "#catalog/catalogScreen/ProductsPhoneScreen";
import type { ViewContext } from "./viewContext";

export const ProductsView = ({ context }: { context: ViewContext }) => (
  <ProductsCatalogScreen {...catalogOf(context)} onBack={context.onBackToApps} />
);

export const ProductsPhoneView = ({ context }: { context: ViewContext }) => (
  <ProductsPhoneScreen {...catalogOf(context)} />
);

const catalogOf = (context: ViewContext): StoreCatalog => ({
  products: context.products,
  rawMaterials: context.rawMaterials,
  onRefreshProducts: context.reloadProducts,
  onRefreshInventory: context.reloadInventory,
});
