/*
 * Lets the user narrow the list of transfers by text and by status, in one bar on wide screens and
 * in PhoneFilters on phones. Neither form keeps state: both read and set the search and the status
 * on the list object from useStoreTransfers, so they can't drift apart.
 */
import type { ReactNode } from "react";
import { useFormFactor } from "#app/widgets/formFactor";
import { PhoneFilters } from "#app/widgets/PhoneFilters";
import { SearchInput } from "#app/widgets/SearchInput";
import { type Tab, TabBar } from "#app/widgets/TabBar";
import styles from "./TransferFilterBar.module.css";
import { TransferKpis } from "./TransferKpis";
import type { TransferFilter, useStoreTransfers } from "./useStoreTransfers";

/** Cancelled ones are listed among all of them alone. */
const tabs: readonly Tab<TransferFilter>[] = [
  { id: "ALL", label: "Todos" },
  { id: "EN_TRANSITO", label: "En tránsito" },
  { id: "RECIBIDO", label: "Recibidos" },
  { id: "DISCREPANCIA", label: "Discrepancias" },
];

const searchHint = "Buscar por guía TRF, tienda origen, tienda destino o producto...";

interface TransferFilterProps {
  /**
   * The whole result of the hook, so what the hook returns also sets the type here.
   */
  list: ReturnType<typeof useStoreTransfers>;
}

export const TransferFilterBar = ({ list }: TransferFilterProps) => (
  <div className={styles.filters}>
    <SearchInput
      value={list.searchQuery}
      onChange={list.setSearchQuery}
      placeholder={searchHint}
      className={styles.search}
    />
    <StatusFilter list={list} />
  </div>
);

interface PhoneTransferFiltersProps extends TransferFilterProps {
  /** What else can be done with the list. */
  actions: ReactNode;
}

/** The status stands above the transfers only while it hides some of them. */
export function PhoneTransferFilters({ list, actions }: PhoneTransferFiltersProps) {
  // While the keyboard is up, the tabs below the search give way to leave room.
  const { isKeyboardUp } = useFormFactor();
  // Only the status counts as a filter in use; the search text doesn't.
  const isFiltered = list.statusFilter !== "ALL";
  return (
    <>
      <PhoneFilters
        searchHint={searchHint}
        search={list.searchQuery}
        onSearch={list.setSearchQuery}
        inUse={isFiltered ? 1 : 0}
      >
        <TransferKpis list={list} />
        <StatusFilter list={list} />
        {actions}
      </PhoneFilters>
      {!isKeyboardUp && isFiltered && <StatusFilter list={list} />}
    </>
  );
}

/**
 * Shared by both forms. It may stand below them because it is needed only once they render.
 */
const StatusFilter = ({ list }: TransferFilterProps) => (
  <TabBar tabs={tabs} activeTab={list.statusFilter} onTabChange={list.setStatusFilter} />
);
