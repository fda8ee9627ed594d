/*
 * Edits the goal of one store and month: the target amount and the responsible supervisor. The
 * fields start from the goal as it stood at opening, while the amount sold, the sales before and
 * the candidates keep coming in from outside. Saving parses and checks the entry, sends just what
 * differs from the opening state, and closes the dialog once that has worked. Any edit clears the
 * error of the last attempt.
 */
import { Target } from "lucide-react";
import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { FieldNote } from "#app/widgets/Field";
import { FormDialog } from "#app/widgets/FormDialog";
import { Notice } from "#app/widgets/Notice";
import { SelectField } from "#app/widgets/SelectField";
import { MoneyField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import { monthTitle } from "./goalMonthRules";
import { suggestedGoal } from "./goalProgressRules";
import {
  candidateLabel,
  goalEntryProblem,
  goalRefusal,
  parseTarget,
  suggestedSupervisor,
} from "./goalRules";
import styles from "./SalesGoalDialog.module.css";
import type { LookedAtStore } from "./salesGoalService";
import { type StoreMonth, useSoldBefore } from "./useStoreMonth";
import { useSupervisorCandidates } from "./useSupervisorCandidates";

interface SalesGoalDialogProps {
  store: LookedAtStore;
  shown: StoreMonth;
  today: string;
  onClose: () => void;
}

/** Sets what a store wants to sell in a month, and who answers for it. */
export function SalesGoalDialog({ store, shown, today, onClose }: SalesGoalDialogProps) {
  const { user } = useSession();
  // As it was when the dialog opened: another device may change the goal meanwhile.
  const [{ month, goal }] = useState(shown);
  // With || a missing goal and a goal of 0 both give an empty field, which shows the placeholder.
  // The text is kept to tell later whether the amount was changed.
  const openedAmount = String(goal?.targetAmount || "");
  const [amount, setAmount] = useState(openedAmount);
  // Undefined until someone uses the select. An empty string is a choice too, the blank option,
  // and must not fall back to a suggestion.
  const [chosenSupervisorId, setChosenSupervisorId] = useState<string>();
  // Undefined while it is being read, which keeps the suggestion button busy; 0 means that nothing
  // was sold before.
  const soldBefore = useSoldBefore(store.storeId, month);
  const people = useSupervisorCandidates(store.storeId);
  const candidates = people ?? [];
  // The person's own choice wins, then the suggestion from the candidates, then whoever the goal
  // already names. Since ?? skips only null and undefined, a chosen blank stays blank and reaches
  // the check on saving.
  const supervisorId =
    chosenSupervisorId ?? suggestedSupervisor(candidates, goal) ?? goal?.supervisorId ?? "";
  // Reckoned from both stores, the one worked in and the one looked at. A refusal is shown in the
  // dialog and locks the submit button.
  const refusal = goalRefusal(user, store.currentStoreId, store.storeId);

  const save = useAction(async () => {
    const targetAmount = parseTarget(amount);
    const problem = goalEntryProblem({ targetAmount, supervisorId });
    // Thrown so that a wrong entry ends the action before anything is saved, the same way a failed
    // save does.
    if (problem) throw new Error(problem);
    // Untouched fields stay out, so a change made meanwhile on another device isn't sent back to
    // its old value. Raising 5000 to 6000 with the same supervisor sends only the targetAmount of
    // 6000.
    const changes = {
      ...(amount !== openedAmount && { targetAmount }),
      ...(supervisorId !== goal?.supervisorId && { supervisorId }),
    };
    await serviceRegistry.salesGoals.saveGoal(store, month, changes, user);
    // Reached only after the save has worked; otherwise the dialog stays open with what was typed.
    onClose();
  }, "No se pudo guardar la meta. Intentalo nuevamente.");

  function changeAmount(typed: string) {
    setAmount(typed);
    save.clearError();
  }

  // Submitting waits for the candidates, because before they arrive the supervisor would be worked
  // out from an empty list.
  return (
    <FormDialog
      title="Configurar Meta Mensual"
      icon={Target}
      submitLabel={save.isRunning ? "Guardando..." : "Guardar Meta"}
      canSubmit={!refusal && people !== undefined}
      action={save}
      onClose={onClose}
    >
      <p>{monthTitle(month)}</p>
      {refusal && <Notice variant="danger">{refusal}</Notice>}
      <div className={styles.amount}>
        <MoneyField
          label="Monto Objetivo Mensual (S/)"
          placeholder="0.00"
          takesComma
          value={amount}
          onChange={changeAmount}
        />
        <ActionButton
          label="Sugerir Meta (+10%)"
          variant="secondary"
          isBusy={soldBefore === undefined}
          onClick={() =>
            changeAmount(String(suggestedGoal({ month, sold: shown.sold }, soldBefore ?? 0, today)))
          }
        />
      </div>
      {shown.sold <= 0 && soldBefore === 0 && (
        <FieldNote hint="Todavía no hay ventas: lo que se sugiere es solo un monto para empezar." />
      )}
      <SelectField
        label="Supervisor / Encargado Responsable"
        options={[
          { value: "", label: "Selecciona un responsable..." },
          ...candidates.map((person) => ({ value: person.id, label: candidateLabel(person) })),
        ]}
        value={supervisorId}
        onChange={(id) => {
          setChosenSupervisorId(id);
          save.clearError();
        }}
      />
    </FormDialog>
  );
}
