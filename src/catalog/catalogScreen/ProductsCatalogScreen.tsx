/*
 * Puts the catalogue page together: header with its actions, key figures, tabs, one of two panels
 * and the dialogs. useProductsCatalog takes the products and raw materials from the props and
 * gives back the store on display, the totals and the filtered lists, which the panels receive
 * whole as catalog. New, edit and delete just set dialog, and import sets isImporting; what is
 * drawn at the end follows from that state. Where isReadOnly holds, importing, adding and the bulk
 * bar are left out and the panels get no changes, while the export stays.
 */
import { Plus, Upload, X } from "lucide-react";
import { useState } from "react";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { ConsultationNotice } from "#app/widgets/ConsultationNotice";
import { storeDisplayName } from "#app/widgets/displayNameRules";
import { IconButton } from "#app/widgets/IconButton";
import { KpiBand, KpiCard } from "#app/widgets/KpiCard";
import { Notice } from "#app/widgets/Notice";
import { PageContainer } from "#app/widgets/PageContainer";
import { PageHeader } from "#app/widgets/PageHeader";
import { SelectField } from "#app/widgets/SelectField";
import { TabBar } from "#app/widgets/TabBar";
import { groupedAmount } from "#core/db/money/groupedNumbers";
import { ExportExcelButton } from "#documents/excelExport/ExportExcelButton";
import { ProductImportDialog } from "../importCentre/ProductImportDialog";
import { QuickAddLauncher } from "../quickEntry/launcher/QuickAddLauncher";
import { useProductsCatalog } from "../useProductsCatalog";
import { BulkAssignBar } from "./BulkAssignBar";
import { type CatalogDialog, CatalogDialogs, type StoreCatalog } from "./CatalogDialogs";
import { ProductPanel } from "./ProductPanel";
import { productsExport } from "./productsExport";
import { RawMaterialPanel } from "./RawMaterialPanel";
import { useProductSelection } from "./useProductSelection";

/** What the store sells, and in a bakery what it bakes with. Another store of the business is there to look at. */
export function ProductsCatalogScreen(props: StoreCatalog & { onBack: () => void }) {
  // The bulk bar, quick entry and import work with this products; the tabs count branch.products,
  // the list of the store on display.
  const { products, rawMaterials, onRefreshProducts } = props;
  const { storeId } = useSession();
  const catalog = useProductsCatalog(products, rawMaterials);
  const { branch, totals, isReadOnly } = catalog;
  // The tab outlives a change of store, so it can still say RAW_MATERIALS where no tab bar is
  // drawn; showsProducts settles what is seen.
  const [tab, setTab] = useState<"PRODUCTS" | "RAW_MATERIALS">("PRODUCTS");
  // null means no dialog. One value holds both the kind and the record, so two of these dialogs
  // can't be open at once.
  const [dialog, setDialog] = useState<CatalogDialog | null>(null);
  // Importing has its own flag and doesn't go through openDialog, so its button has to clear the
  // last result itself.
  const [isImporting, setIsImporting] = useState(false);
  const [importResult, setImportResult] = useState<string | null>(null);
  function openDialog(next: CatalogDialog) {
    setImportResult(null); // whoever goes on has read it
    setDialog(next);
  }
  // Kept here and not in the table because two parts share it: the rows of the table mark
  // products, and BulkAssignBar works with the same choice.
  const selection = useProductSelection(branch.shownId);
  // Outside a bakery this is true whatever tab says: with RAW_MATERIALS and isBakery false, false
  // || true gives products, so nobody is stuck on a panel without a tab bar to leave it. It also
  // decides whether export and quick entry appear, and whether the new button makes a PRODUCT or a
  // MATERIAL.
  const showsProducts = tab === "PRODUCTS" || !catalog.isBakery;

  return (
    <PageContainer>
      <PageHeader
        title="Productos & Precios"
        subtitle="Catálogo de venta, precios y costos"
        onBack={props.onBack}
        actions={
          <>
            {branch.chainStores.length > 1 && (
              <SelectField
                label="Tienda"
                isLabelHidden
                options={branch.chainStores.map((shop) => ({
                  value: shop.id,
                  label: `${storeDisplayName(shop)}${shop.id === storeId ? " (Sede Actual)" : " (Consulta)"}`,
                }))}
                value={branch.shownId}
                onChange={branch.showStore}
              />
            )}
            {showsProducts && (
              <ExportExcelButton
                definition={productsExport}
                load={async () => catalog.productList.found}
                storeOnScreen={branch.shownStore}
              />
            )}
            {!isReadOnly && (
              <ActionButton
                label="Importar Catálogo"
                icon={Upload}
                variant="secondary"
                onClick={() => {
                  // Otherwise the notice of the previous import would stay on the page and could
                  // be taken for the result of this one.
                  setImportResult(null);
                  setIsImporting(true);
                }}
              />
            )}
            {showsProducts && !isReadOnly && (
              <QuickAddLauncher
                products={products}
                onRefresh={onRefreshProducts}
                onOpenProduct={(item) => openDialog({ kind: "PRODUCT", item })}
              />
            )}
            {!isReadOnly && (
              <ActionButton
                label={showsProducts ? "Nuevo Producto" : "Nuevo Insumo"}
                icon={Plus}
                onClick={() =>
                  openDialog({ kind: showsProducts ? "PRODUCT" : "MATERIAL", item: null })
                }
              />
            )}
          </>
        }
      />
      {branch.isOtherStore && (
        <ConsultationNotice
          store={storeDisplayName(branch.shownStore, "Otra Sede")}
          onBack={() => branch.showStore(storeId)}
        />
      )}
      {importResult && (
        <Notice
          variant="success"
          action={
            <IconButton icon={X} label="Cerrar aviso" onClick={() => setImportResult(null)} />
          }
        >
          {importResult}
        </Notice>
      )}
      <KpiBand>
        <KpiCard label="Productos en el catálogo" value={totals.productCount} variant="brand" />
        <KpiCard
          label="Valor de inventario"
          value={`S/\u00a0${groupedAmount(totals.inventoryValue)}`}
        />
        <KpiCard label="Margen promedio" value={`${totals.averageMarginPct}%`} />
      </KpiBand>
      {catalog.isBakery && (
        <TabBar
          tabs={[
            { id: "PRODUCTS", label: "Productos de Venta", count: branch.products.length },
            {
              id: "RAW_MATERIALS",
              label: "Insumos & Materias Primas",
              count: branch.rawMaterials.length,
            },
          ]}
          activeTab={tab}
          onTabChange={setTab}
        />
      )}
      {showsProducts ? (
        <>
          {!isReadOnly && (
            <BulkAssignBar
              selection={selection}
              products={products}
              onAssigned={onRefreshProducts}
            />
          )}
          <ProductPanel
            catalog={catalog}
            changes={
              isReadOnly
                ? undefined
                : {
                    selection,
                    // A record as item means editing it; the "Nuevo Producto" button sends the
                    // same kind with null.
                    onEdit: (item) => openDialog({ kind: "PRODUCT", item }),
                    onDelete: (item) => openDialog({ kind: "DELETE_PRODUCT", item }),
                  }
            }
          />
        </>
      ) : (
        <RawMaterialPanel
          catalog={catalog}
          changes={
            isReadOnly
              ? undefined
              : {
                  onEdit: (item) => openDialog({ kind: "MATERIAL", item }),
                  onDelete: (item) => openDialog({ kind: "DELETE_MATERIAL", item }),
                }
          }
        />
      )}
      <CatalogDialogs dialog={dialog} store={props} onClose={() => setDialog(null)} />
      {isImporting && (
        <ProductImportDialog
          products={products}
          onClose={() => setIsImporting(false)}
          onImported={async (result) => {
            // The refresh comes first, so the success notice doesn't appear over the old list. If
            // it rejects, the next line isn't reached and no notice is set.
            await onRefreshProducts();
            setImportResult(result);
          }}
        />
      )}
    </PageContainer>
  );
}
