/*
 * Shows a store's stock in a products tab and, if the store has materials, a raw materials tab,
 * with one export button that follows the tab on show. `useInventory` turns the props into
 * filters, rights and lists; this component adds only which tab, which catalog dialog and which
 * stock card is open. The tabs never open a catalog dialog or stock card themselves: they call the
 * setters handed to them, and the dialogs are drawn here beside them. Rights are passed on by
 * leaving a callback undefined.
 */
import { Plus } from "lucide-react";
import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { PageContainer } from "#app/widgets/PageContainer";
import { PageHeader } from "#app/widgets/PageHeader";
import { TabBar } from "#app/widgets/TabBar";
import { type CatalogDialog, CatalogDialogs } from "#catalog/catalogScreen/CatalogDialogs";
import { QuickAddLauncher } from "#catalog/quickEntry/launcher/QuickAddLauncher";
import type { Product } from "#core/db/records/product";
import { ExportExcelButton } from "#documents/excelExport/ExportExcelButton";
import { KardexDialog } from "../stockCard/KardexDialog";
import { InventoryProductsTab } from "./InventoryProductsTab";
import { inventoryExportDefinition, withSupplierNames } from "./inventoryExport";
import { RawMaterialsTab } from "./RawMaterialsTab";
import { rawMaterialsExport } from "./rawMaterialsExport";
import { type StoreInventory, useInventory } from "./useInventory";

/** What is there, what is missing, and what it is worth. */
export function InventoryScreen(props: StoreInventory & { onBack: () => void }) {
  const { rawMaterials } = props;
  const { storeId } = useSession();
  const inventory = useInventory(props);
  const { products, filters, isAdmin, isReadOnly, hasMaterials } = inventory;
  const [tab, setTab] = useState<"PRODUCTS" | "RAW_MATERIALS">("PRODUCTS");
  // The chosen tab counts only while there are materials. If `hasMaterials` turns false with
  // "RAW_MATERIALS" still in state, the products and their export appear, since the tab bar that
  // could switch back is gone too.
  const showsMaterials = hasMaterials && tab === "RAW_MATERIALS";
  // Null means closed. An open dialog with `item: null` begins a new product, so the two nulls
  // must not be confused.
  const [dialog, setDialog] = useState<CatalogDialog | null>(null);
  const [kardexProduct, setKardexProduct] = useState<Product | null>(null);

  // The receipts are asked for only when this runs, not on each render. The products are those
  // that pass the current filters, so the sheet matches the list on screen; the raw materials
  // export instead takes every material, whatever is searched for in its tab.
  async function loadExport() {
    const receipts = await serviceRegistry.inventory.getPurchaseReceipts(storeId);
    // `withSupplierNames` lets the first receipt naming a product win, so the receipts go in
    // exactly as the service orders them, and that order has to be newest first.
    return withSupplierNames(filters.filteredProducts, filters.brandSupplier.suppliers, receipts);
  }

  return (
    <PageContainer>
      <PageHeader
        title="Control de inventario"
        subtitle="Control de existencias físicas, stock en tienda y valorización"
        onBack={props.onBack}
        actions={
          <>
            {showsMaterials ? (
              <ExportExcelButton
                definition={rawMaterialsExport(isAdmin)}
                load={async () => rawMaterials}
              />
            ) : (
              <ExportExcelButton definition={inventoryExportDefinition} load={loadExport} />
            )}
            {isAdmin && (
              <>
                <QuickAddLauncher
                  products={props.products}
                  onRefresh={props.onRefreshProducts}
                  onOpenProduct={(item) => setDialog({ kind: "PRODUCT", item })}
                />
                <ActionButton
                  label="Nuevo producto"
                  icon={Plus}
                  onClick={() => setDialog({ kind: "PRODUCT", item: null })}
                />
              </>
            )}
          </>
        }
      />
      {hasMaterials && (
        <TabBar
          tabs={[
            { id: "PRODUCTS", label: "Catálogo de Productos", count: products.length },
            { id: "RAW_MATERIALS", label: "Materias Primas", count: rawMaterials.length },
          ]}
          activeTab={tab}
          onTabChange={setTab}
        />
      )}
      {showsMaterials ? (
        <RawMaterialsTab
          materials={rawMaterials}
          onEdit={isAdmin ? (item) => setDialog({ kind: "MATERIAL", item }) : undefined}
          onPurchase={props.onPurchase}
          onCounted={inventory.onCounted}
        />
      ) : (
        <InventoryProductsTab
          inventory={inventory}
          onOpenKardex={setKardexProduct}
          onChange={isReadOnly ? undefined : setDialog}
        />
      )}
      <CatalogDialogs dialog={dialog} store={props} onClose={() => setDialog(null)} />
      {kardexProduct && (
        <KardexDialog product={kardexProduct} onClose={() => setKardexProduct(null)} />
      )}
    </PageContainer>
  );
}
