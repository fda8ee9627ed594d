import { useDeferredValue, useMemo, useState } from "react";
import { limaDate } from "#core/calendar";
import type { StockAdjustment } from "#core/db/records/stock";
import { filterWasteByPeriod, type WastePeriod } from "./wasteFigureRules";
import { filterWaste, type WasteFilters } from "./wasteListRules";

/** Which adjustments the list shows. It starts with today's. */
export function useWasteList(adjustments: readonly StockAdjustment[]) {
  const [period, setPeriod] = useState<WastePeriod>("TODAY");
  const [filters, setFilters] = useState<WasteFilters>({
    search: "",
    itemType: "ALL",
    reason: "ALL",
  });
  const today = limaDate(new Date());
  const ofPeriod = useMemo(
    () => filterWasteByPeriod(adjustments, period, today),
    [adjustments, period, today],
  );
  const ofToday = useMemo(
    () => filterWasteByPeriod(adjustments, "TODAY", today),
    [adjustments, today],
  );
  // With years of counts the list may follow a little later than the field that somebody types into.
  const appliedFilters = useDeferredValue(filters);
  const shown = useMemo(() => filterWaste(ofPeriod, appliedFilters), [ofPeriod, appliedFilters]);

  return {
    isWhole: period === "ALL" && filters.itemType === "ALL" && filters.reason === "ALL",
    /** Whatever is typed, in all there is. */
    searchAll() {
      setPeriod("ALL");
      setFilters(({ search }) => ({ search, itemType: "ALL", reason: "ALL" }));
    },
    period,
    setPeriod,
    filters,
    changeFilters: (changes: Partial<WasteFilters>) =>
      setFilters((current) => ({ ...current, ...changes })),
    ofPeriod,
    ofToday,
    shown,
    listKey: `${period} ${Object.values(appliedFilters).join(" ")}`,
  };
}

export type WasteList = ReturnType<typeof useWasteList>;
