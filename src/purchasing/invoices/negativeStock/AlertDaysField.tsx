/*
 * Offers the waiting times for the negative stock warning and saves the chosen one. The marked
 * option comes from the alertDays prop, not from local state, so it moves once the caller passes
 * the new value. Local state holds just the outcome of the last save.
 */
import { useEffect, useRef, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { errorMessage } from "#app/widgets/errorMessage";
import { SegmentedField } from "#app/widgets/MobileSegmented";
import { Notice } from "#app/widgets/Notice";
import { StatusBadge } from "#app/widgets/StatusBadge";
import styles from "./AlertDaysField.module.css";

/**
 * The values are text for the segmented field: String(alertDays) has to equal one of them to mark
 * it, and Number turns the choice back.
 */
const alertDayOptions = [
  { value: "1", label: "1 día" },
  { value: "2", label: "2 días" },
  { value: "3", label: "3 días" },
  { value: "7", label: "7 días" },
  { value: "0", label: "No avisar" },
];

type Outcome = { readonly error: string } | "SAVED" | null;

/** Every choice is saved at once, and only the last one says what came of it. */
export function AlertDaysField({ alertDays }: { alertDays: number }) {
  const { user, storeId, isReadOnly } = useSession();
  const [outcome, setOutcome] = useState<Outcome>(null);
  // A ref, because calls still waiting for their save must read the newest number, not the one of
  // their own render.
  const lastChoice = useRef(0);

  // Only the success goes away, after 3 seconds; an error stays until the next choice. The cleanup
  // stops an old timer from wiping a newer outcome.
  useEffect(() => {
    if (outcome !== "SAVED") return;
    const timer = setTimeout(() => setOutcome(null), 3000);
    return () => clearTimeout(timer);
  }, [outcome]);

  async function choose(days: number) {
    lastChoice.current += 1;
    const choice = lastChoice.current;
    // If choice 1 is answered after choice 2 was made, 1 no longer equals the ref's 2 and its
    // result is dropped, error or not.
    const tell = (result: Outcome) => choice === lastChoice.current && setOutcome(result);
    tell(null);
    await serviceRegistry.approvals.saveNegativeAlertDays(storeId, days, user).then(
      () => tell("SAVED"),
      (cause: unknown) =>
        tell({ error: errorMessage(cause, "No se pudo guardar la configuración.") }),
    );
  }

  return (
    <fieldset disabled={isReadOnly} className={styles.field}>
      <SegmentedField
        label="Avisar cuando un producto lleve en negativo"
        options={alertDayOptions}
        value={String(alertDays)}
        onChange={(days) => void choose(Number(days))}
      />
      <div role="status">
        {outcome === "SAVED" && <StatusBadge variant="success">Guardado</StatusBadge>}
      </div>
      {outcome !== null && outcome !== "SAVED" && <Notice variant="danger">{outcome.error}</Notice>}
    </fieldset>
  );
}
