import { Plus, Wheat } from "lucide-react";
import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { MobileSegmented } from "#app/widgets/MobileSegmented";
import { PageContainer } from "#app/widgets/PageContainer";
import { PhoneEmptyState } from "#app/widgets/PhoneEmptyState";
import { PhoneSearchField } from "#app/widgets/PhoneSearchField";
import { PhoneRecordList } from "#app/widgets/RecordList";
import { unitCostText } from "#catalog/unitCostRules";
import { allCategories } from "../catalogListRules";
import { QuickAddLauncher } from "../quickEntry/launcher/QuickAddLauncher";
import { type ProductsCatalog, useProductsCatalog } from "../useProductsCatalog";
import { type CatalogDialog, CatalogDialogs, type StoreCatalog } from "./CatalogDialogs";
import { PhoneCategoryChips, PhoneKpiTiles, PhoneProductRows } from "./PhoneProductList";

const sections = [
  { value: "PRODUCTS", label: "Productos" },
  { value: "RAW_MATERIALS", label: "Insumos" },
] as const;

/** The catalogue of one's own store, to look something up or change it between the shelves. */
export function ProductsPhoneScreen(props: StoreCatalog) {
  const catalog = useProductsCatalog(props.products, props.rawMaterials);
  const [section, setSection] = useState<(typeof sections)[number]["value"]>("PRODUCTS");
  const [dialog, setDialog] = useState<CatalogDialog | null>(null);
  const open = catalog.isReadOnly ? undefined : setDialog;
  const Section =
    catalog.isBakery && section === "RAW_MATERIALS" ? MaterialSection : ProductSection;

  return (
    <PageContainer>
      {catalog.isBakery && (
        <MobileSegmented label="Sección" options={sections} value={section} onChange={setSection} />
      )}
      <Section catalog={catalog} onOpen={open} />
      {open && (
        <QuickAddLauncher
          products={props.products}
          onRefresh={props.onRefreshProducts}
          onOpenProduct={(item) => open({ kind: "PRODUCT", item })}
        />
      )}
      <CatalogDialogs dialog={dialog} store={props} onClose={() => setDialog(null)} />
    </PageContainer>
  );
}

interface SectionProps {
  catalog: ProductsCatalog;
  /** Missing where nothing can be changed. */
  onOpen: ((dialog: CatalogDialog) => void) | undefined;
}

function ProductSection({ catalog, onOpen }: SectionProps) {
  const { productList, totals } = catalog;
  const { search, category } = productList;
  return (
    <>
      <PhoneSearchField
        label="Buscar producto o código"
        value={search}
        onChange={productList.setSearch}
      />
      <PhoneKpiTiles
        items={[
          { label: "En el catálogo", value: totals.productCount },
          { label: "Margen promedio", value: `${totals.averageMarginPct}%` },
        ]}
      />
      {onOpen && (
        <ActionButton
          label="Nuevo producto"
          icon={Plus}
          onClick={() => onOpen({ kind: "PRODUCT", item: null })}
        />
      )}
      <PhoneCategoryChips
        categories={productList.categories}
        selected={category}
        onSelect={productList.setCategory}
      />
      <PhoneProductRows
        products={productList.found}
        listKey={`${category} ${search}`}
        onOpen={onOpen && ((item) => onOpen({ kind: "PRODUCT", item }))}
        onResetFilters={productList.reset}
      />
    </>
  );
}

function MaterialSection({ catalog, onOpen }: SectionProps) {
  const { materialList } = catalog;
  const { search, category } = materialList;
  return (
    <>
      <PhoneSearchField label="Buscar insumo" value={search} onChange={materialList.setSearch} />
      <PhoneCategoryChips
        categories={materialList.categories}
        selected={category}
        onSelect={materialList.setCategory}
      />
      {materialList.found.length === 0 ? (
        <PhoneEmptyState
          icon={<Wheat size={24} />}
          title="No se encontraron insumos"
          message="Registra materias primas para abastecer las recetas del taller."
          actionLabel="Quitar filtros"
          onAction={search || category !== allCategories ? materialList.reset : undefined}
        />
      ) : (
        <PhoneRecordList
          label="Insumos"
          items={materialList.found}
          keyOf={({ id }) => id}
          listKey={`${category} ${search}`}
          onOpen={onOpen && ((item) => onOpen({ kind: "MATERIAL", item }))}
          phoneRow={({ name, category, costPerUnit, currentStock, unitOfMeasure }) => {
            const unit = unitOfMeasure.toLowerCase();
            return {
              title: name,
              subtitle: `${category} · ${unitCostText(costPerUnit)} por ${unit}`,
              trailing: `${currentStock} ${unit}`,
            };
          }}
        />
      )}
    </>
  );
}
