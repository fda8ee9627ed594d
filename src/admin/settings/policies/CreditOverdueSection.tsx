/*
 * Lets the store choose after how many days an unpaid credit sale is marked late. A pick is saved
 * at once, without a question, and PolicyCard shows the outcome.
 */
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ChoiceField } from "#app/widgets/ChoiceField";
import { effectiveOverdueDays, overdueDayChoices } from "#customers/overdueDaysRules";
import { PolicyCard } from "./PolicyCard";
import { usePolicySave } from "./usePolicySave";

/** When an unpaid credit sale counts as late. */
export function CreditOverdueSection({ onSaved }: { onSaved: () => Promise<void> }) {
  const { user, storeId, store, isReadOnly } = useSession();
  const policy = usePolicySave(
    (days: number) => serviceRegistry.approvals.saveCreditOverdueDays(storeId, days, user),
    onSaved,
  );
  return (
    <PolicyCard title="Mora de fiados" {...policy}>
      <ChoiceField
        label="Marcar atrasado un fiado sin pagar después de"
        groupName="Días para marcar un fiado como atrasado"
        options={dayOptions}
        value={`${effectiveOverdueDays(store?.creditOverdueDays)}`}
        onChange={(days) => void policy.save(Number(days))}
        layout="tiles"
        disabled={isReadOnly}
      />
    </PolicyCard>
  );
}

/**
 * The choice field works with text, so a choice of 30 days becomes "30" here and goes through
 * Number before it is saved.
 */
const dayOptions = overdueDayChoices.map((days) => ({ value: `${days}`, label: `${days} días` }));
