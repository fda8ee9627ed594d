/*
 * Puts the recipes and the production runs on two tabs, with the figures of the day, a search, an
 * export and the two dialogs. Recipes and runs come from useWorkshop, products and raw materials
 * from the props. The screen itself holds only the tab, the search text and which dialog is open.
 * The header buttons and the recipe cards set that dialog; the dialogs store on their own, wait
 * for onStored and then call close.
 */
import { ChefHat, Plus } from "lucide-react";
import { use, useState } from "react";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { useFormFactor } from "#app/widgets/formFactor";
import { Loading } from "#app/widgets/Loading";
import { PageContainer } from "#app/widgets/PageContainer";
import { PageHeader } from "#app/widgets/PageHeader";
import { PhoneFilters } from "#app/widgets/PhoneFilters";
import { SearchInput } from "#app/widgets/SearchInput";
import { ShellHeaderContext } from "#app/widgets/ShellHeaderContext";
import { TabBar } from "#app/widgets/TabBar";
import type { Product, RawMaterial } from "#core/db/records/product";
import type { ProductionRun, Recipe } from "#core/db/records/production";
import { searchText } from "#core/searchText";
import { ExportExcelButton } from "#documents/excelExport/ExportExcelButton";
import { ProductionKpis } from "./ProductionKpis";
import { ProductionRunModal } from "./ProductionRunModal";
import styles from "./ProductionScreen.module.css";
import { loadRuns, productionExport } from "./productionExport";
import { RecipeCards } from "./RecipeCards";
import { RecipeFormModal } from "./RecipeFormModal";
import { RunHistory } from "./RunHistory";
import { useWorkshop } from "./useWorkshop";

interface ProductionScreenProps {
  products: readonly Product[];
  rawMaterials: readonly RawMaterial[];
  /** Resolves once the lists hold what was stored. */
  onStored: () => Promise<void>;
  onBackToApps: () => void;
}

/** The form is about no recipe when somebody writes a new one; a run about none lets him choose. */
type OpenDialog =
  | { readonly kind: "RECIPE"; readonly recipe: Recipe | null }
  | { readonly kind: "RUN"; readonly recipe: Recipe | null };

/** What the store makes itself: recipes, and the batches that were made of them. */
export function ProductionScreen(props: ProductionScreenProps) {
  const { products, rawMaterials, onStored, onBackToApps } = props;
  const { isReadOnly } = useSession();
  const shell = use(ShellHeaderContext); // names the module and leads back already
  // Without a value until the lists are read. Below, this and not an empty list decides whether to
  // show the loading sign, because a store without recipes has empty lists too.
  const workshop = useWorkshop();
  // The empty defaults let the code below count and filter before anything is loaded.
  const { recipes = [], runs = [] } = workshop ?? {};
  const [tab, setTab] = useState<"RECIPES" | "RUNS">("RECIPES");
  // One text serves both tabs: it stays when the tab changes and then filters the other list.
  const [search, setSearch] = useState("");
  // One value for both dialogs, so they can't be open together. Null means that none is open.
  const [dialog, setDialog] = useState<OpenDialog | null>(null);
  const close = () => setDialog(null);
  // Both sides pass through searchText, so the typed text and the names are compared in the same
  // form. Leaving it out on one side would lose matches.
  const isWanted = (text: string) => searchText(text).includes(searchText(search));
  // On a phone the figures and the export button move into the filter panel, and the header leaves
  // the button out so that it doesn't appear twice.
  const isPhone = useFormFactor().formFactor === "PHONE";
  const searchHint = tab === "RECIPES" ? "Buscar receta por producto..." : "Buscar hornada...";
  // Exports from the runs already in memory, narrowed by the chosen range. It gets the whole list,
  // so neither the search nor the open tab has an effect on it.
  const exportButton = (
    <ExportExcelButton
      definition={productionExport}
      load={async (_scope, range) => loadRuns(runs, range)}
    />
  );
  // Built once here and placed by the layout below, as are the tabs and the export button, so
  // phone and desktop show the same content. It counts all recipes, not those the search leaves.
  const figures = <ProductionKpis isUnread={!workshop} recipeCount={recipes.length} runs={runs} />;
  // The counts are those of the whole lists whatever the search says. While loading they are
  // undefined and not 0, which would claim that there is nothing.
  const tabs = (
    <TabBar
      tabs={[
        { id: "RECIPES", label: "Fichas Tecnicas", count: workshop?.recipes.length },
        { id: "RUNS", label: "Historial de Hornadas", count: workshop?.runs.length },
      ]}
      activeTab={tab}
      onTabChange={setTab}
    />
  );

  // A dialog is mounted only while it is open, so each opening starts with fresh state. The recipe
  // goes in at that moment: null from the header buttons, the card's own recipe from a card.
  return (
    <PageContainer>
      <PageHeader
        title={shell?.title ?? "Recetas & Producción"}
        onBack={onBackToApps}
        isReadOnly={isReadOnly}
        actions={
          <>
            {!isPhone && exportButton}
            <ActionButton
              label="Nueva receta"
              icon={Plus}
              variant="secondary"
              onClick={() => setDialog({ kind: "RECIPE", recipe: null })}
            />
            <ActionButton
              label="Lanzar hornada"
              icon={ChefHat}
              onClick={() => setDialog({ kind: "RUN", recipe: null })}
            />
          </>
        }
      />
      {isPhone ? (
        <>
          {tabs}
          <PhoneFilters searchHint={searchHint} search={search} onSearch={setSearch} inUse={0}>
            {figures}
            {exportButton}
          </PhoneFilters>
        </>
      ) : (
        <>
          {figures}
          <div className={styles.filters}>
            {tabs}
            <SearchInput value={search} onChange={setSearch} placeholder={searchHint} />
          </div>
        </>
      )}
      {!workshop && <Loading />}
      {workshop && tab === "RECIPES" && (
        <RecipeCards
          recipes={recipes.filter(({ productName }) => isWanted(productName))}
          products={products}
          isReadOnly={isReadOnly}
          onNew={() => setDialog({ kind: "RECIPE", recipe: null })}
          onEdit={(recipe) => setDialog({ kind: "RECIPE", recipe })}
          onBake={(recipe) => setDialog({ kind: "RUN", recipe })}
        />
      )}
      {workshop && tab === "RUNS" && (
        <RunHistory runs={runs.filter((run) => isWanted(textOf(run)))} listKey={search} />
      )}
      {dialog?.kind === "RECIPE" && (
        <RecipeFormModal
          recipeToEdit={dialog.recipe}
          products={products}
          rawMaterials={rawMaterials}
          onSaved={onStored}
          onClose={close}
        />
      )}
      {dialog?.kind === "RUN" && (
        <ProductionRunModal
          firstRecipe={dialog.recipe}
          recipes={recipes}
          runs={runs}
          products={products}
          rawMaterials={rawMaterials}
          onBaked={onStored}
          onClose={close}
        />
      )}
    </PageContainer>
  );
}

/**
 * Lets one search find a run by its product or by who made it. The line break keeps the two names
 * apart: "Pan" and "Ana" don't become "PanAna".
 */
const textOf = ({ productName, producedByName }: ProductionRun) =>
  `${productName}\n${producedByName}`;
