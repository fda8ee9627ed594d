/*
 * Shows the catalogue on a phone as one of three sections, of which dishes and raw materials are
 * offered according to what useProductsCatalog says of the store. Products and dishes share
 * ProductSection, told apart by showsDishes; raw materials have a section of their own. Search
 * texts and categories live in the hook's lists, not here. Tapping a row or a new button passes a
 * CatalogDialog up through onOpen, which sets the state that CatalogDialogs draws from.
 */
import { Plus, Wheat } from "lucide-react";
import { useDeferredValue, useMemo, useState } from "react";
import { hasSalonModule } from "#admin/modules/storeModuleRules";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { MobileSegmented } from "#app/widgets/MobileSegmented";
import { PageContainer } from "#app/widgets/PageContainer";
import { PhoneEmptyState } from "#app/widgets/PhoneEmptyState";
import { PhoneSearchField } from "#app/widgets/PhoneSearchField";
import { PhoneRecordList } from "#app/widgets/RecordList";
import { unitCostText } from "#catalog/unitCostRules";
import { allCategories, filterCatalogProducts } from "../catalogListRules";
import { QuickAddLauncher } from "../quickEntry/launcher/QuickAddLauncher";
import { type ProductsCatalog, useProductsCatalog } from "../useProductsCatalog";
import { type CatalogDialog, CatalogDialogs, type StoreCatalog } from "./CatalogDialogs";
import { PhoneCategoryChips, PhoneKpiTiles, PhoneProductRows } from "./PhoneProductList";

type SectionId = "PRODUCTS" | "DISHES" | "RAW_MATERIALS";

/** The catalogue of one's own store, to look something up or change it between the shelves. */
export function ProductsPhoneScreen(props: StoreCatalog) {
  const catalog = useProductsCatalog(props.products, props.rawMaterials);
  const { hasDishes, isBakery } = catalog;
  const [wantsMaterials, setWantsMaterials] = useState(false);
  const [dialog, setDialog] = useState<CatalogDialog | null>(null);
  // One value carries the permission: undefined takes away quick entry, the new button and the tap
  // on a row in one go, so the sections don't have to ask isReadOnly.
  const open = catalog.isReadOnly ? undefined : setDialog;
  // wantsMaterials is just the last wish. Outside a bakery it has no effect, so the value can't
  // point to an option that isn't offered.
  const showsMaterials = isBakery && wantsMaterials;
  // Both are functions of the module, so the component type is the same from one render to the
  // next. One made in here would be mounted anew each time, and its search field would lose the
  // focus.
  const Section = showsMaterials ? MaterialSection : ProductSection;
  const shown = catalog.showsDishes ? "DISHES" : "PRODUCTS";

  // Two flags make up the three options. DISHES sets wantsMaterials to false and calls
  // showDishes(true); RAW_MATERIALS sets the first to true and leaves the second as it was.
  function choose(section: SectionId) {
    setWantsMaterials(section === "RAW_MATERIALS");
    if (section !== "RAW_MATERIALS") catalog.showDishes(section === "DISHES");
  }

  return (
    <PageContainer>
      {(hasDishes || isBakery) && (
        <MobileSegmented<SectionId>
          label="Sección"
          options={[
            { value: "PRODUCTS", label: "Productos" },
            ...(hasDishes ? [{ value: "DISHES", label: "Platos" } as const] : []),
            ...(isBakery ? [{ value: "RAW_MATERIALS", label: "Insumos" } as const] : []),
          ]}
          value={showsMaterials ? "RAW_MATERIALS" : shown}
          onChange={choose}
        />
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
  const { productList, totals, showsDishes } = catalog;
  const { search, category } = productList;
  // Undefined while there is no search across everything. An empty array is a result: ?? keeps it
  // and the category chips stay hidden, so no hits means no rows rather than a fall back to
  // productList.found.
  const foundAnywhere = useFoundAnywhere(catalog);
  const { store } = useSession();
  // While dishes are shown there is no new button, and a store with this module is told to go to
  // Salón instead. The session may have no store, hence the ?. on both fields.
  const hasSalon = hasSalonModule(store?.businessType, store?.activeModules);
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
      {onOpen && showsDishes && hasSalon && <p>Los platos nuevos se crean en Salón, Carta.</p>}
      {onOpen && !showsDishes && (
        <ActionButton
          label="Nuevo producto"
          icon={Plus}
          onClick={() => onOpen({ kind: "PRODUCT", item: null })}
        />
      )}
      {!foundAnywhere && (
        <PhoneCategoryChips
          categories={productList.categories}
          selected={category}
          onSelect={productList.setCategory}
        />
      )}
      <PhoneProductRows
        products={foundAnywhere ?? productList.found}
        hasAny={catalog.branch.products.length > 0}
        listKey={`${showsDishes} ${category} ${search}`}
        onOpen={onOpen && ((item) => onOpen({ kind: "PRODUCT", item }))}
        onResetFilters={productList.reset}
      />
    </>
  );
}

/**
 * Where there are dishes, a search looks through them and the products, in all categories: whoever is told that a dish
 * doesn't exist enters it again, as one that no kitchen hears of. Nothing while nobody looks for anything.
 */
function useFoundAnywhere({ hasDishes, branch, productList }: ProductsCatalog) {
  const { products } = branch;
  // While somebody types, React may first render with the previous text, so these results can lag
  // behind the field. The trim makes a search of blanks count as none.
  const search = useDeferredValue(productList.search).trim();
  return useMemo(
    () =>
      hasDishes && search ? filterCatalogProducts(products, search, allCategories) : undefined,
    [hasDishes, products, search],
  );
}

function MaterialSection({ catalog, onOpen }: SectionProps) {
  const { materialList } = catalog;
  // Both decide whether an empty list offers "Quitar filtros": without a search and with
  // allCategories there is nothing to remove, and the button gets no action. Blanks do count as a
  // search here.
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
            // A stock of 12.5 in KG reads "12.5 kg". It isn't rounded here, unlike in the table of
            // raw materials.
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
