/*
 * Lists the receipts of the store under a filter of period, day and search, with figures above the
 * list and the details of one receipt in a dialog. A live query brings all the receipts; the
 * filter narrows them, and the table and the figures are both worked out from that narrowed list,
 * so they agree. Phones and larger screens get the same parts in a different arrangement. Who may
 * only read gets neither the export nor the way to the reception of goods.
 */
import { Lock, PackageCheck } from "lucide-react";
import { use, useDeferredValue, useMemo, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { useFormFactor } from "#app/widgets/formFactor";
import { KpiBand, KpiCard } from "#app/widgets/KpiCard";
import { PageContainer } from "#app/widgets/PageContainer";
import { PageHeader } from "#app/widgets/PageHeader";
import { PhoneFilters } from "#app/widgets/PhoneFilters";
import { SearchAllButton } from "#app/widgets/SearchAllButton";
import { SearchInput } from "#app/widgets/SearchInput";
import { ShellHeaderContext } from "#app/widgets/ShellHeaderContext";
import { type Tab, TabBar } from "#app/widgets/TabBar";
import { TextField } from "#app/widgets/TextField";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import { limaDate, startOfDay } from "#core/calendar";
import { groupedAmount, groupedQuantity } from "#core/db/money/groupedNumbers";
import type { Product, RawMaterial } from "#core/db/records/product";
import { ExportExcelButton } from "#documents/excelExport/ExportExcelButton";
import { InvoiceDetailDialog } from "./InvoiceDetailDialog";
import styles from "./InvoicesScreen.module.css";
import {
  filterReceipts,
  type InvoiceFigures,
  type InvoiceFilters,
  type InvoicePeriod,
  invoiceFigures,
} from "./invoiceFilterRules";
import { NegativeStockPopover } from "./negativeStock/NegativeStockPopover";
import { ReceiptsTable } from "./ReceiptsTable";
import { loadReceiptsForExport, receptionExportDefinition } from "./receptionExport";

/**
 * The products and raw materials are only passed on to the popover about negative stock.
 */
interface InvoicesScreenProps {
  products: readonly Product[];
  rawMaterials: readonly RawMaterial[];
  onBackToApps: () => void;
  /** Missing for who may not receive goods. */
  onNavigateToReception?: (() => void) | undefined;
}

/**
 * The ids go straight into the filter as its period; CUSTOM_DATE also brings up the field for the
 * day.
 */
const invoicePeriodTabs: readonly Tab<InvoicePeriod>[] = [
  { id: "TODAY", label: "Hoy" },
  { id: "WEEK", label: "Esta semana" },
  { id: "MONTH", label: "Este mes" },
  { id: "ALL", label: "Todas" },
  { id: "CUSTOM_DATE", label: "Día específico" },
];

const searchHint = "Buscar por proveedor, número o producto...";

/** The documents of the suppliers whose goods the store received. */
export function InvoicesScreen(props: InvoicesScreenProps) {
  const { products, rawMaterials, onBackToApps, onNavigateToReception } = props;
  const { storeId, isReadOnly } = useSession();
  const shell = use(ShellHeaderContext); // names the module already
  // Undefined until the first read is done. Until then the table isn't drawn, so its message for
  // an empty list doesn't show too early, and the figures are marked as unread.
  const receipts = useLiveQuery(
    () => serviceRegistry.inventory.getPurchaseReceipts(storeId),
    [storeId],
  );
  // Worked out at each render, so a render after midnight in Lima filters by the new day. The day
  // in the filter below keeps the value it was first given until somebody changes it.
  const today = limaDate(new Date());
  const [filters, setFilters] = useState<InvoiceFilters>({
    period: "TODAY",
    day: today,
    search: "",
  });
  // Only the id is kept, and the receipt is looked up in the live list, so the open dialog shows a
  // factura as soon as it has been added. The search goes through all the receipts, not the
  // filtered ones, so a receipt outside the current filter stays open. If the receipt disappears,
  // so does the dialog.
  const [shownId, setShownId] = useState<string | null>(null);
  const shown = receipts?.find(({ id }) => id === shownId);
  // Takes only the fields that change: a new search leaves the period and the day as they are.
  const change = (changes: Partial<InvoiceFilters>) =>
    setFilters((current) => ({ ...current, ...changes }));

  // With years of invoices the list may follow a little later than the field that somebody types into.
  const applied = useDeferredValue(filters);
  // Before the receipts are read this filters an empty list, so the figures always have something
  // to be worked out from.
  const filtered = useMemo(
    () => filterReceipts(receipts ?? [], applied, startOfDay(today)),
    [receipts, applied, today],
  );
  // Depends on the filtered list alone, so typing doesn't recount until the deferred filters have
  // caught up.
  const figures = useMemo(() => invoiceFigures(filtered), [filtered]);
  const { formFactor, isKeyboardUp } = useFormFactor();
  const isPhone = formFactor === "PHONE";
  // Made once and placed in the header, or among the filters on a phone. The export loads its
  // receipts by a range of its own, so the search and period on the screen don't limit it.
  const exportButton = !isReadOnly && (
    <ExportExcelButton
      definition={receptionExportDefinition}
      load={(_scope, range) => loadReceiptsForExport(serviceRegistry.inventory, storeId, range)}
    />
  );
  // Gets the filters as they were just chosen, not the deferred ones, so the tabs and the day
  // field answer at once. A phone hides it while the keyboard is up.
  const period = <PeriodFilter filters={filters} onChange={change} />;

  // The key of the list is built from the deferred filters, because it has to change together with
  // the rows they select. The button that widens an empty search changes the period to ALL and
  // keeps the search.
  return (
    <PageContainer>
      <PageHeader
        title={shell?.title ?? "Facturas de proveedores"}
        onBack={onBackToApps}
        badge={
          isReadOnly && (
            <>
              <Lock size={14} />
              Solo lectura
            </>
          )
        }
        actions={
          <>
            <NegativeStockPopover
              products={products}
              rawMaterials={rawMaterials}
              onNavigateToReception={isReadOnly ? undefined : onNavigateToReception}
            />
            {!isPhone && exportButton}
            {!isReadOnly && onNavigateToReception && (
              <ActionButton
                label="Ingresar nueva mercadería"
                icon={PackageCheck}
                onClick={onNavigateToReception}
              />
            )}
          </>
        }
      />
      {isPhone ? (
        <>
          <PhoneFilters
            searchHint={searchHint}
            search={filters.search}
            onSearch={(search) => change({ search })}
            inUse={0}
          >
            <Figures isUnread={!receipts} figures={figures} />
            {exportButton}
          </PhoneFilters>
          {!isKeyboardUp && period}
        </>
      ) : (
        <>
          <Figures isUnread={!receipts} figures={figures} />
          <div className={styles.filters}>
            <SearchInput
              value={filters.search}
              onChange={(search) => change({ search })}
              placeholder={searchHint}
            />
            {period}
          </div>
        </>
      )}
      {receipts && (
        <ReceiptsTable
          receipts={filtered}
          listKey={`${applied.period} ${applied.day} ${applied.search}`}
          emptyAction={
            <SearchAllButton
              search={filters.search}
              isWhole={filters.period === "ALL"}
              onSearchAll={() => change({ period: "ALL" })}
            />
          }
          onOpen={({ id }) => setShownId(id)}
        />
      )}
      {shown && <InvoiceDetailDialog receipt={shown} onClose={() => setShownId(null)} />}
    </PageContainer>
  );
}

interface PeriodFilterProps {
  filters: InvoiceFilters;
  onChange: (changes: Partial<InvoiceFilters>) => void;
}

/**
 * Choosing a tab reports only the period, so a day picked earlier is still there on returning to
 * CUSTOM_DATE.
 */
const PeriodFilter = ({ filters, onChange }: PeriodFilterProps) => (
  <>
    <TabBar
      tabs={invoicePeriodTabs}
      activeTab={filters.period}
      onTabChange={(period) => onChange({ period })}
    />
    {filters.period === "CUSTOM_DATE" && (
      <TextField
        label="Día"
        isLabelHidden
        type="date"
        value={filters.day}
        onChange={(day) => onChange({ day })}
      />
    )}
  </>
);

interface FiguresProps {
  isUnread: boolean;
  figures: InvoiceFigures;
}

/**
 * The count and the amounts are those of the receipts left by the filter, not of the whole store.
 */
const Figures = ({ isUnread, figures: { total, count, units, average } }: FiguresProps) => (
  <KpiBand isUnread={isUnread}>
    <KpiCard
      label="Total Facturado en Compras"
      value={`S/ ${groupedAmount(total)}`}
      detail={`${count} factura(s) en este periodo`}
      variant="brand"
    />
    <KpiCard
      label="Facturas Registradas"
      value={count}
      detail="Comprobantes ingresados al inventario"
    />
    <KpiCard
      label="Articulos Recibidos"
      value={`${groupedQuantity(units)} un.`}
      detail="Total unidades de mercaderia sumadas"
    />
    <KpiCard
      label="Factura Promedio"
      value={`S/ ${groupedAmount(average)}`}
      detail="Ticket medio por recepcion de mercaderia"
    />
  </KpiBand>
);
