import { SlidersHorizontal } from "lucide-react";
import { type ReactNode, useState } from "react";
import { BottomSheet } from "#app/widgets/BottomSheet";
import { CountBadge } from "#app/widgets/CountBadge";
import { useFormFactor } from "#app/widgets/formFactor";
import { IconButton } from "#app/widgets/IconButton";
import { PhoneSearchField } from "#app/widgets/PhoneSearchField";
import { PeriodFilter, StatusFilter, TypeFilter } from "./SalesFilterBar";
import styles from "./SalesFilterBar.module.css";
import { SalesKpiGrid } from "./SalesKpiGrid";
import type { SalesDocuments } from "./useSalesDocuments";

interface PhoneSalesFiltersProps {
  documents: SalesDocuments;
  searchHint: string;
  /** What else can be done with the list. */
  actions: ReactNode;
}

/** The sales begin right below the search and the periods: the rest is behind a button. */
export function PhoneSalesFilters({ documents, searchHint, actions }: PhoneSalesFiltersProps) {
  const { filters, changeFilters, kpis } = documents;
  const { isKeyboardUp } = useFormFactor();
  const [isOpen, setIsOpen] = useState(false);
  const inUse = [filters.statusFilter, filters.documentTypeFilter].filter((one) => one !== "ALL");
  return (
    <>
      <PhoneSearchField
        label={searchHint}
        value={filters.searchQuery}
        onChange={(searchQuery) => changeFilters({ searchQuery })}
        action={
          <div className={styles.more}>
            <IconButton
              icon={SlidersHorizontal}
              label="Cifras y filtros"
              framed
              onClick={() => setIsOpen(true)}
            />
            <CountBadge count={inUse.length} />
          </div>
        }
      />
      {!isKeyboardUp && <PeriodFilter documents={documents} />}
      {!isKeyboardUp && filters.statusFilter !== "ALL" && <StatusFilter documents={documents} />}
      <BottomSheet
        isOpen={isOpen}
        isShort
        label="Cifras y filtros"
        onClose={() => setIsOpen(false)}
      >
        <div className={styles.filters}>
          <SalesKpiGrid kpis={kpis} />
          <StatusFilter documents={documents} />
          <TypeFilter documents={documents} />
          {actions}
        </div>
      </BottomSheet>
    </>
  );
}
