import type { ReactNode } from "react";
import { useFormFactor } from "#app/widgets/formFactor";
import { PhoneFilters } from "#app/widgets/PhoneFilters";
import type { WasteList } from "./useWasteList";
import { ItemFilters, PeriodFilter, wasteSearchHint } from "./WasteFilterBar";
import { WasteKpis } from "./WasteKpis";

interface PhoneWasteFiltersProps {
  list: WasteList;
  isBakery: boolean;
  /** What else can be done with the list. */
  actions: ReactNode;
}

/** Of the filters only the periods stand above the list. */
export function PhoneWasteFilters({ list, isBakery, actions }: PhoneWasteFiltersProps) {
  const { isKeyboardUp } = useFormFactor();
  const { search, itemType, reason } = list.filters;
  return (
    <>
      <PhoneFilters
        searchHint={wasteSearchHint}
        search={search}
        onSearch={(text) => list.changeFilters({ search: text })}
        inUse={[itemType, reason].filter((one) => one !== "ALL").length}
      >
        <WasteKpis list={list} />
        <ItemFilters list={list} isBakery={isBakery} />
        {actions}
      </PhoneFilters>
      {!isKeyboardUp && <PeriodFilter list={list} />}
    </>
  );
}
