import { useMemo, useState } from "react";
import { useSession } from "#app/session";
import { MobileSegmented } from "#app/widgets/MobileSegmented";
import { hasMenuItems, productsForMenuView } from "#catalog/menuItemRules";
import type { Product } from "#core/db/records/product";
import { PosProductGrid } from "#pos/counter/grid/PosProductGrid";
import type { SelectProduct } from "#pos/counter/grid/useProductSelection";
import { isNegativeStockAllowed } from "#stock/negativeStockRules";
import type { SoldOutKey } from "../soldOut/soldOutRules";
import styles from "./OrderCatalog.module.css";

interface OrderCatalogProps {
  /** What can be ordered now, with the prices of this minute. */
  products: readonly Product[];
  soldOutIds: ReadonlySet<SoldOutKey>;
  onSelectProduct: SelectProduct;
  onBack: () => void;
}

type MenuView = "DISHES" | "PRODUCTS";

const menuViews: readonly { value: MenuView; label: string }[] = [
  { value: "DISHES", label: "Platos" },
  { value: "PRODUCTS", label: "Productos" },
];

/** What the store serves: its dishes, or what it sells from the shelf. */
export function OrderCatalog(props: OrderCatalogProps) {
  const { products } = props;
  const { store } = useSession();
  const [view, setView] = useState<MenuView>("DISHES");
  const shown = useMemo(() => productsForMenuView(products, view), [products, view]);
  return (
    <div className={styles.catalog}>
      {hasMenuItems(products) && (
        <div className={styles.views}>
          <MobileSegmented
            label="Qué mostrar en el catálogo"
            options={menuViews}
            value={view}
            onChange={setView}
          />
        </div>
      )}
      <PosProductGrid
        key={view}
        products={shown}
        allProducts={products}
        soldOutIds={props.soldOutIds}
        onSelectProduct={props.onSelectProduct}
        onBack={props.onBack}
        allowNegativeStock={isNegativeStockAllowed(store)}
        sizesHandledOutside
      />
    </div>
  );
}
