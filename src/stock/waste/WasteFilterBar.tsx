import { FilterChip } from "#app/widgets/FilterChip";
import { SearchInput } from "#app/widgets/SearchInput";
import { type Tab, TabBar } from "#app/widgets/TabBar";
import type { WasteList } from "./useWasteList";
import styles from "./WasteFilterBar.module.css";
import type { WastePeriod } from "./wasteFigureRules";
import type { WasteFilters } from "./wasteListRules";
import { filteredReasons } from "./wasteReasonRules";

export const wasteSearchHint = "Buscar por artículo, motivo, responsable o notas...";

const periods: readonly Tab<WastePeriod>[] = [
  { id: "ALL", label: "Todo el historial" },
  { id: "TODAY", label: "Hoy" },
  { id: "YESTERDAY", label: "Ayer" },
  { id: "WEEK", label: "Esta semana" },
  { id: "MONTH", label: "Este mes" },
];

const everything: readonly Tab<WasteFilters["itemType"]>[] = [
  { id: "ALL", label: "Todos" },
  { id: "PRODUCT", label: "Productos" },
];
const withMaterials: typeof everything = [...everything, { id: "RAW_MATERIAL", label: "Insumos" }];

const reasons = [
  { id: "ALL", label: "Todos los motivos" },
  ...filteredReasons,
  { id: "COUNT", label: "Diferencia de conteo" },
];

interface WasteFilterProps {
  list: WasteList;
  isBakery: boolean;
}

export const WasteFilterBar = ({ list, isBakery }: WasteFilterProps) => (
  <div className={styles.filters}>
    <SearchInput
      value={list.filters.search}
      onChange={(search) => list.changeFilters({ search })}
      placeholder={wasteSearchHint}
      className={styles.search}
    />
    <PeriodFilter list={list} />
    <ItemFilters list={list} isBakery={isBakery} />
  </div>
);

export const PeriodFilter = ({ list }: { list: WasteList }) => (
  <TabBar tabs={periods} activeTab={list.period} onTabChange={list.setPeriod} />
);

/** What was lost, and why. */
export const ItemFilters = ({ list: { filters, changeFilters }, isBakery }: WasteFilterProps) => (
  <>
    <TabBar
      tabs={isBakery ? withMaterials : everything}
      activeTab={filters.itemType}
      onTabChange={(itemType) => changeFilters({ itemType })}
    />
    <div className={styles.chips}>
      {reasons.map(({ id, label }) => (
        <FilterChip
          key={id}
          label={label}
          isActive={filters.reason === id}
          onClick={() => changeFilters({ reason: id })}
        />
      ))}
    </div>
  </>
);
