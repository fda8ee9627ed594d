import { useEffect, useMemo, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { limaDate, type TimeSpan } from "#core/calendar";
import type { TenantId } from "#core/db/records/ids";
import { lossesWithin, salesThatCount } from "./reportRecordRules";
import { emptyReportData, type ReportData } from "./reportService";

export interface ShownReportData extends ReportData {
  readonly state: "READY" | "LOADING" | "FAILED";
  readonly retry: () => void;
}

/**
 * The records of the chosen store that lie in a span of time. Those of the own store follow every sale; another store
 * is read when it or the time is chosen. What belongs to an earlier choice is never shown.
 */
export function useReportData(own: ReportData, storeId: TenantId, span: TimeSpan): ShownReportData {
  const { storeId: currentStoreId } = useSession();
  const isOwn = storeId === currentStoreId;
  const branch = useBranchData(isOwn ? null : storeId, span);
  const { from, until } = span;
  const { sales, adjustments, products } = isOwn ? own : branch.data;

  const sold = useMemo(() => salesThatCount(sales, { from, until }), [sales, from, until]);
  const losses = useMemo(
    () => lossesWithin(adjustments, { from, until }),
    [adjustments, from, until],
  );
  return {
    sales: sold,
    adjustments: losses,
    products,
    state: isOwn ? "READY" : branch.state,
    retry: branch.retry,
  };
}

interface Answer {
  readonly question: string;
  /** Null when it couldn't be read. */
  readonly data: ReportData | null;
}

/** Reads whole days, so that nothing is read anew while the last thirty days move on with the clock. */
function useBranchData(storeId: TenantId | null, { from, until }: TimeSpan) {
  const { storeId: currentStoreId } = useSession();
  const [answer, setAnswer] = useState<Answer | null>(null);
  const [attempt, setAttempt] = useState(0);
  const firstDay = limaDate(from);
  const question = storeId ? [storeId, currentStoreId, firstDay, until, attempt].join(" ") : "";

  useEffect(() => {
    if (!storeId) return;
    let isAsked = true;
    const tell = (data: ReportData | null) => {
      if (isAsked) setAnswer({ question, data });
    };
    serviceRegistry.reports
      .getBranchReportData(storeId, currentStoreId, { from: firstDay, until })
      .then(tell, (error: unknown) => {
        console.error("Error cargando datos de sucursal para reportes:", error);
        tell(null);
      });
    return () => {
      isAsked = false;
    };
  }, [storeId, currentStoreId, firstDay, until, question]);

  const isAnswered = answer?.question === question;
  return {
    data: (isAnswered && answer.data) || emptyReportData,
    state: !isAnswered ? "LOADING" : answer.data ? "READY" : "FAILED",
    retry: () => setAttempt((count) => count + 1),
  } as const;
}
