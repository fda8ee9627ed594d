import { InventoryPhoneScreen } from "#stock/inventory/InventoryPhoneScreen";
import { InventoryScreen } from "#stock/inventory/InventoryScreen";
import type { StoreInventory } from "#stock/inventory/useInventory";
import { canOpenModule } from "../accessRules/viewRules";
import { useSession } from "../session";
import type { ViewContext } from "./viewContext";

export const InventoryView = ({ context }: { context: ViewContext }) => (
  <InventoryScreen {...useStoreInventory(context)} onBack={context.onBackToApps} />
);

export const InventoryPhoneView = ({ context }: { context: ViewContext }) => (
  <InventoryPhoneScreen {...useStoreInventory(context)} />
);

function useStoreInventory(context: ViewContext): StoreInventory {
  const { user } = useSession();
  const canReceive = canOpenModule(user, "RECEPTION");
  return {
    products: context.products,
    rawMaterials: context.rawMaterials,
    onRefreshProducts: context.reloadProducts,
    onRefreshInventory: context.reloadInventory,
    canCount: canOpenModule(user, "PHYSICAL_INVENTORY"),
    onPurchase: canReceive ? () => context.onNavigate("RECEPTION") : undefined,
  };
}
