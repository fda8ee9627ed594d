import type { ReactNode } from "react";
import { useFormFactor } from "#app/widgets/formFactor";
import { PhoneFilters } from "#app/widgets/PhoneFilters";
import { PeriodFilter, StatusFilter, TypeFilter } from "./SalesFilterBar";
import { SalesKpiGrid } from "./SalesKpiGrid";
import type { SalesDocuments } from "./useSalesDocuments";

interface PhoneSalesFiltersProps {
  documents: SalesDocuments;
  searchHint: string;
  /** What else can be done with the list. */
  actions: ReactNode;
}

/** Of the filters only the periods stand above the sales. */
export function PhoneSalesFilters({ documents, searchHint, actions }: PhoneSalesFiltersProps) {
  const { filters, changeFilters, kpis } = documents;
  const { isKeyboardUp } = useFormFactor();
  const inUse = [filters.statusFilter, filters.documentTypeFilter].filter((one) => one !== "ALL");
  return (
    <>
      <PhoneFilters
        searchHint={searchHint}
        search={filters.searchQuery}
        onSearch={(searchQuery) => changeFilters({ searchQuery })}
        inUse={inUse.length}
      >
        <SalesKpiGrid kpis={kpis} />
        <StatusFilter documents={documents} />
        <TypeFilter documents={documents} />
        {actions}
      </PhoneFilters>
      {!isKeyboardUp && <PeriodFilter documents={documents} />}
      {!isKeyboardUp && filters.statusFilter !== "ALL" && <StatusFilter documents={documents} />}
    </>
  );
}
