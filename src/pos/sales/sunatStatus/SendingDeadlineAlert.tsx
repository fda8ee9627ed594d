import { useMemo } from "react";
import { Notice } from "#app/widgets/Notice";
import { limaDate } from "#core/calendar";
import type { Sale } from "#core/db/records/sale";
import { countDeadlineAlerts, deadlineAlertLines } from "./sunatStatusRules";

/** Says which documents SUNAT must get soon, or should have got. */
export function SendingDeadlineAlert({ sales }: { sales: readonly Sale[] }) {
  const today = limaDate(Date.now());
  const alerts = useMemo(() => countDeadlineAlerts(sales, today), [sales, today]);
  const lines = deadlineAlertLines(alerts);
  if (lines.length === 0) return null;
  return (
    <Notice variant={alerts.expired + alerts.rejected > 0 ? "danger" : "warning"}>
      <ul>
        {lines.map((line) => (
          <li key={line}>{line}</li>
        ))}
      </ul>
    </Notice>
  );
}
