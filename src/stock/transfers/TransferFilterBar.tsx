import { SearchInput } from "#app/widgets/SearchInput";
import { type Tab, TabBar } from "#app/widgets/TabBar";
import styles from "./TransferFilterBar.module.css";
import type { TransferFilter, useStoreTransfers } from "./useStoreTransfers";

/** Cancelled ones are listed among all of them alone. */
const tabs: readonly Tab<TransferFilter>[] = [
  { id: "ALL", label: "Todos" },
  { id: "EN_TRANSITO", label: "En tránsito" },
  { id: "RECIBIDO", label: "Recibidos" },
  { id: "DISCREPANCIA", label: "Discrepancias" },
];

export const TransferFilterBar = ({ list }: { list: ReturnType<typeof useStoreTransfers> }) => (
  <div className={styles.filters}>
    <SearchInput
      value={list.searchQuery}
      onChange={list.setSearchQuery}
      placeholder="Buscar por guía TRF, tienda origen, tienda destino o producto..."
      className={styles.search}
    />
    <TabBar tabs={tabs} activeTab={list.statusFilter} onTabChange={list.setStatusFilter} />
  </div>
);
