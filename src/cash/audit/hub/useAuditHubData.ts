import { useMemo, useState } from "react";
import { takeAskedFilter } from "#app/widgets/askedFilter";
import { storeDisplayName } from "#app/widgets/displayNameRules";
import type { TenantId } from "#core/db/records/ids";
import { takePendingAuditFilter } from "../auditShiftLink";
import { type AuditPeriod, type AuditSectionId, filterAuditLists } from "./auditFilterRules";
import { auditMetrics } from "./auditMetricRules";
import { auditSectionIds } from "./auditSections";
import { useAuditRecords } from "./useAuditRecords";

export type AuditHubData = ReturnType<typeof useAuditHubData>;

/** Which records of the business the audit shows, and what they add up to. */
export function useAuditHubData() {
  const records = useAuditRecords();
  const { shifts, inventorySessions, transfers, purchases, adjustments, terminals, allStores } =
    records;
  const [tillFilter, setTillFilter] = useState(takePendingAuditFilter);
  const terminalId = tillFilter?.terminalId;
  /** Where another screen led. */
  const [firstSection] = useState<AuditSectionId | "OVERVIEW">(() =>
    tillFilter ? "CASH_SHIFTS" : (takeAskedFilter(auditSectionIds) ?? "OVERVIEW"),
  );
  const [chosenSection, setActiveSection] = useState<AuditSectionId | "OVERVIEW" | null>(null);
  const activeSection = chosenSection ?? firstSection;
  const [selectedStoreId, setSelectedStoreId] = useState<TenantId | "ALL">(
    tillFilter?.storeId ?? "ALL",
  );
  const [dateFilter, setDateFilter] = useState<AuditPeriod>("ALL");
  const [searchQuery, setSearchQuery] = useState("");

  const all = useMemo(
    () => ({
      shifts,
      inventorySessions: inventorySessions ?? [],
      transfers,
      purchases,
      adjustments,
      terminals: terminals ?? [],
    }),
    [shifts, inventorySessions, transfers, purchases, adjustments, terminals],
  );
  const lists = useMemo(() => {
    const filters = { storeId: selectedStoreId, period: dateFilter, search: searchQuery };
    return filterAuditLists(all, allStores, { ...filters, terminalId }, Date.now());
  }, [all, allStores, selectedStoreId, dateFilter, searchQuery, terminalId]);
  const metrics = useMemo(() => auditMetrics(lists), [lists]);

  return {
    activeSection,
    setActiveSection,
    isOpenedFromOverview: chosenSection !== null && chosenSection !== "OVERVIEW",
    selectedStoreId,
    setSelectedStoreId,
    dateFilter,
    setDateFilter,
    searchQuery,
    setSearchQuery,
    /** The name of the till whose shifts alone are listed. */
    cajaFilterName: tillFilter?.terminalName,
    clearCajaFilter: () => setTillFilter(null),
    /** The filters behind the lists. */
    listKey: [selectedStoreId, dateFilter, searchQuery, terminalId].join(" "),

    hasData: records.hasData,
    isIncomplete: records.isIncomplete,
    hasCounts: inventorySessions !== null,
    hasTerminals: Boolean(terminals),
    areTerminalsAwaited: terminals === undefined,
    isLoading: records.loading.isRunning,
    error: records.loading.error,
    loadAuditData: records.loading.run,

    allStores,
    /** Nothing where the business has one store: it would say the same in every row. */
    storeNameOf(id: TenantId): string {
      if (allStores.length < 2) return "";
      return storeDisplayName(allStores.find((store) => store.id === id));
    },
    ...lists,
    metrics,
  };
}
