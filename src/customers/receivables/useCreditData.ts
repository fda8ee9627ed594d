/*
 * Runs addUpCredit in an effect and keeps its result and its error as state. It starts again
 * whenever a list or the overdue days change, compared by reference, so a caller that passes new
 * arrays on each render would restart it each time.
 */
import { useEffect, useState } from "react";
import { useSession } from "#app/session";
import { errorMessage } from "#app/widgets/errorMessage";
import type { Customer, CustomerPayment } from "#core/db/records/customer";
import type { Sale } from "#core/db/records/sale";
import { effectiveOverdueDays } from "../overdueDaysRules";
import { addUpCredit } from "./addUpCredit";

export type CreditData = Awaited<ReturnType<typeof addUpCredit>>;

/** What the store's customers took, paid and owe; null until it is added up. */
export function useCreditData(
  customers: readonly Customer[],
  sales: readonly Sale[],
  payments: readonly CustomerPayment[],
) {
  const { store } = useSession();
  const overdueDays = effectiveOverdueDays(store?.creditOverdueDays);
  const [credit, setCredit] = useState<CreditData | null>(null);
  const [error, setError] = useState<string | null>(null);

  useEffect(() => {
    let isOver = false;
    // A failure sets the error but leaves the last good figures in place; the next success clears
    // the error.
    const show = (added: CreditData | null, problem: string | null) => {
      if (isOver) return;
      if (added) setCredit(added);
      setError(problem);
    };
    addUpCredit(customers, sales, payments, overdueDays).then(
      (added) => show(added, null),
      (cause) => show(null, errorMessage(cause, "No se pudo leer el libro de fiados.")),
    );
    // Runs before the next effect and on unmount, so a slow earlier run can't overwrite newer
    // figures.
    return () => {
      isOver = true;
    };
  }, [customers, sales, payments, overdueDays]);

  return { credit, error, overdueDays };
}
