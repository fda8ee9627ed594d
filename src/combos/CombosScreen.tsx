/*
 * Puts together the combos screen: key figures, recommendations, and a tab for either the combos
 * table or the store's events. The rows are derived from the product list, and the figures and the
 * table share them. Two pieces of state decide which dialog is open: the editor's form and the
 * package task. The dialogs and the table change stored data themselves and then call a refresh
 * from the props, which brings new products and so new rows.
 */
import { Plus } from "lucide-react";
import { use, useMemo, useState } from "react";
import { isAdminUser } from "#admin/staff/roleRules";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { KpiBand, KpiCard } from "#app/widgets/KpiCard";
import { PageContainer } from "#app/widgets/PageContainer";
import { PageHeader } from "#app/widgets/PageHeader";
import { ShellHeaderContext } from "#app/widgets/ShellHeaderContext";
import { TabBar } from "#app/widgets/TabBar";
import { limaDate } from "#core/calendar";
import { sumRounded } from "#core/db/money/numbers";
import type { Product } from "#core/db/records/product";
import { ComboStockDialog, type PackTask } from "./ComboStockDialog";
import { CombosTable } from "./CombosTable";
import { comboRows } from "./comboListRules";
import { ComboEditorDialog } from "./editor/ComboEditorDialog";
import {
  type ComboForm,
  comboFormFromProduct,
  newComboForm,
  nextComboSku,
} from "./editor/comboFormRules";
import { formOfRecommendation } from "./recommendations/activationRules";
import { SmartBundlesPanel } from "./recommendations/SmartBundlesPanel";
import { StoreEventsPanel } from "./StoreEventsPanel";

interface CombosScreenProps {
  /** All products of the store. */
  products: readonly Product[];
  /** Resolve once the lists hold what was stored. */
  onRefreshProducts: () => Promise<void>;
  /**
   * Events belong to the store's record and not to a product, so the events panel gets this
   * refresh instead of the one for products.
   */
  onRefreshStore: () => Promise<void>;
  onBack: () => void;
}

/** The packs that the store sells, what could become one, and the events they are for. */
export function CombosScreen(props: CombosScreenProps) {
  const { products, onRefreshProducts } = props;
  const { user, store, storeId, isReadOnly } = useSession();
  const shell = use(ShellHeaderContext); // names the module and leads back already
  // Gates the changes offered here. Without it the "Nuevo combo" button is absent, recommendations
  // get no activation handler, and the table and the events panel are told to leave out their
  // actions.
  const canEdit = !isReadOnly && isAdminUser(user);
  const [tab, setTab] = useState<"COMBOS" | "EVENTS">("COMBOS");
  // While null, the editor is closed. It is filled from a blank form, an existing combo or a
  // recommendation. For a blank form the next code is spread in last, so that it replaces the one
  // the form came with.
  const [form, setForm] = useState<ComboForm | null>(null);
  // While null, the stock dialog is closed. The table sets the combo and the direction together,
  // so the dialog never opens with just one of them.
  const [packTask, setPackTask] = useState<PackTask | null>(null);

  const rows = useMemo(() => comboRows(products, limaDate(new Date())), [products]);
  // A row whose availability is null counts as 0 in the sum of sellable units: rows with 3, null
  // and 2 give 5.
  const onSale = rows.filter(({ status }) => status === "VIGENTE");
  // Chosen by type and not by status, so the packages of a paused combo still count as assembled.
  const assembled = rows.filter(({ product }) => product.combo.type === "ARMADO");

  return (
    <PageContainer>
      <PageHeader
        title={shell?.title ?? "Packs y Combos"}
        onBack={props.onBack}
        isReadOnly={isReadOnly}
        actions={
          canEdit && (
            <ActionButton
              label="Nuevo combo"
              icon={Plus}
              onClick={() => setForm({ ...newComboForm(), sku: nextComboSku(products) })}
            />
          )
        }
      />
      <KpiBand>
        <KpiCard label="Combos vigentes" value={onSale.length} variant="brand" />
        <KpiCard
          label="Unidades vendibles hoy"
          value={sumRounded(
            onSale.map(({ available }) => available ?? 0),
            3,
          )}
        />
        <KpiCard
          label="Paquetes armados"
          value={sumRounded(
            assembled.map(({ product }) => product.currentStock),
            3,
          )}
        />
      </KpiBand>
      <SmartBundlesPanel
        key={storeId}
        products={products}
        onActivate={
          canEdit
            ? (bundle) => setForm(formOfRecommendation(bundle, nextComboSku(products)))
            : undefined
        }
      />
      <TabBar
        tabs={[
          { id: "COMBOS", label: "Combos", count: rows.length },
          { id: "EVENTS", label: "Eventos", count: store?.comboEvents?.length ?? 0 },
        ]}
        activeTab={tab}
        onTabChange={setTab}
      />
      {tab === "COMBOS" ? (
        <CombosTable
          rows={rows}
          canEdit={canEdit}
          onEdit={(product) => setForm(comboFormFromProduct(product))}
          onMovePacks={setPackTask}
          onChanged={onRefreshProducts}
        />
      ) : (
        <StoreEventsPanel canEdit={canEdit} onSaved={props.onRefreshStore} />
      )}
      {form && (
        <ComboEditorDialog
          opened={form}
          products={products}
          onSaved={onRefreshProducts}
          onClose={() => setForm(null)}
        />
      )}
      {packTask && (
        <ComboStockDialog
          {...packTask}
          products={products}
          onMoved={onRefreshProducts}
          onClose={() => setPackTask(null)}
        />
      )}
    </PageContainer>
  );
}
