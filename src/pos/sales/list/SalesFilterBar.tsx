import { FilterChip } from "#app/widgets/FilterChip";
import { type Tab, TabBar } from "#app/widgets/TabBar";
import { TextField } from "#app/widgets/TextField";
import styles from "./SalesFilterBar.module.css";
import type { DocumentFilter, SalesPeriod } from "./salesFilterRules";
import type { SalesDocuments } from "./useSalesDocuments";

const periods: readonly Tab<SalesPeriod>[] = [
  { id: "TODAY", label: "Hoy" },
  { id: "YESTERDAY", label: "Ayer" },
  { id: "WEEK", label: "Esta semana" },
  { id: "MONTH", label: "Este mes" },
  { id: "CUSTOM_MONTH", label: "Personalizado" },
  { id: "ALL", label: "Historial completo" },
];

const documentTypes: readonly { readonly value: DocumentFilter; readonly label: string }[] = [
  { value: "ALL", label: "Todos los documentos" },
  { value: "BOLETA", label: "Boletas (B001)" },
  { value: "FACTURA", label: "Facturas (F001)" },
  { value: "NOTA_VENTA", label: "Notas de venta (N001)" },
  { value: "NOTA_CREDITO", label: "Notas de crédito" },
];

interface FilterProps {
  documents: SalesDocuments;
}

export function SalesFilterBar({ documents }: FilterProps) {
  const { filters, filteredSales } = documents;
  return (
    <div className={styles.filters}>
      <div className={styles.row}>
        <PeriodFilter documents={documents} />
        <StatusFilter documents={documents} />
      </div>
      <div className={styles.row}>
        <TypeFilter documents={documents} />
        <header className={styles.heading}>
          <h2>
            {filters.timeRange === "TODAY" ? "Comprobantes de hoy" : "Comprobantes del período"}
          </h2>
          <span>
            {filteredSales.length} {filteredSales.length === 1 ? "registro" : "registros"}
          </span>
        </header>
      </div>
    </div>
  );
}

export function PeriodFilter({ documents: { filters, changeFilters } }: FilterProps) {
  return (
    <>
      <TabBar
        tabs={periods}
        activeTab={filters.timeRange}
        onTabChange={(timeRange) => changeFilters({ timeRange })}
      />
      {filters.timeRange === "CUSTOM_MONTH" && (
        <TextField
          label="Mes"
          isLabelHidden
          type="month"
          value={filters.selectedMonth}
          onChange={(selectedMonth) => changeFilters({ selectedMonth })}
        />
      )}
    </>
  );
}

export function StatusFilter({ documents }: FilterProps) {
  const { filters, changeFilters, filteredSales, kpis } = documents;
  return (
    <TabBar
      tabs={[
        { id: "ALL", label: "Todos", count: filteredSales.length },
        { id: "COMPLETED", label: "Aceptados / Cobrados", count: kpis.totalCount },
        { id: "CANCELLED", label: "Anulados", count: kpis.cancelledCount },
        { id: "WAITING", label: "Pendientes" },
        { id: "REFUSED", label: "Rechazados" },
      ]}
      activeTab={filters.statusFilter}
      onTabChange={(statusFilter) => changeFilters({ statusFilter })}
    />
  );
}

export const TypeFilter = ({ documents: { filters, changeFilters } }: FilterProps) => (
  <div className={styles.chips}>
    {documentTypes.map(({ value, label }) => (
      <FilterChip
        key={value}
        label={label}
        isActive={filters.documentTypeFilter === value}
        onClick={() => changeFilters({ documentTypeFilter: value })}
      />
    ))}
  </div>
);
