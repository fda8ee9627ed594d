import { FilterChip } from "#app/widgets/FilterChip";
import { SearchInput } from "#app/widgets/SearchInput";
import { type Tab, TabBar } from "#app/widgets/TabBar";
import type { WasteList } from "./useWasteList";
import styles from "./WasteFilterBar.module.css";
import type { WastePeriod } from "./wasteFormatters";
import type { WasteFilters } from "./wasteListRules";

const periods: readonly Tab<WastePeriod>[] = [
  { id: "ALL", label: "Todo el historial" },
  { id: "TODAY", label: "Hoy" },
  { id: "YESTERDAY", label: "Ayer" },
  { id: "WEEK", label: "7 días" },
  { id: "MONTH", label: "30 días" },
];

const everything: readonly Tab<WasteFilters["itemType"]>[] = [
  { id: "ALL", label: "Todos" },
  { id: "PRODUCT", label: "Productos" },
];
const withMaterials: typeof everything = [...everything, { id: "RAW_MATERIAL", label: "Insumos" }];

const reasons: readonly (readonly [reason: string, label: string])[] = [
  ["ALL", "Todos los motivos"],
  ["VENCIMIENTO", "Vencimiento"],
  ["ROTURA_DETERIORO", "Rotura / Daño"],
  ["ROBO_HURTO", "Robo / Hurto"],
  ["MERMA_DESCONOCIDA", "Merma desconocida"],
  ["DEFECTO_FABRICA", "Defecto de fábrica"],
  ["DERRAME_MANIPULACION", "Derrame góndola"],
  ["MUESTRA_DEGUSTACION", "Muestra"],
  ["COUNT", "Diferencia de conteo"],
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
        {reasons.map(([reason, label]) => (
          <FilterChip
            key={reason}
            label={label}
            isActive={filters.reason === reason}
            onClick={() => changeFilters({ reason })}
          />
        ))}
      </div>
    </div>
  );
}
