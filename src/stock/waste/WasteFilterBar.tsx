import { FilterChip } from "#app/widgets/FilterChip";
import { SearchInput } from "#app/widgets/SearchInput";
import { type Tab, TabBar } from "#app/widgets/TabBar";
import type { WasteList } from "./useWasteList";
import styles from "./WasteFilterBar.module.css";
import type { WastePeriod } from "./wasteFigureRules";
import type { WasteFilters } from "./wasteListRules";
import { filteredReasons } from "./wasteReasonRules";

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

export function WasteFilterBar({ list, isBakery }: { list: WasteList; isBakery: boolean }) {
  const { filters, changeFilters } = list;
  return (
    <div className={styles.filters}>
      <SearchInput
        value={filters.search}
        onChange={(search) => changeFilters({ search })}
        placeholder="Buscar por artículo, motivo, responsable o notas..."
        className={styles.search}
      />
      <TabBar tabs={periods} activeTab={list.period} onTabChange={list.setPeriod} />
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
    </div>
  );
}
