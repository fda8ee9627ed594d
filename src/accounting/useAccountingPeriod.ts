import { useEffect, useEffectEvent, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { errorMessage } from "#app/widgets/errorMessage";
import { limaDate } from "#core/calendar";
import type { Tenant } from "#core/db/records/tenant";
import type { AccountingPeriod } from "./accountingPeriodRules";
import { loadAccountingPeriod } from "./loadAccountingPeriod";
import type { TaxMonth } from "./taxMonthRules";
import type { TaxRegime } from "./taxSummaryRules";

/** What is chosen on the screen. Each choice is a new one, also when it says the same: then it is read again. */
interface Choice extends TaxMonth {
  readonly regime: TaxRegime;
}

interface Outcome {
  readonly choice: Choice;
  readonly tenantId: Tenant["id"];
  readonly period: AccountingPeriod | null;
  readonly error: string | null;
}

/** The chosen month of a store. The latest choice wins, however long an earlier one takes. */
export function useAccountingPeriod(tenant: Tenant) {
  const { stores } = useSession();
  const [choice, setChoice] = useState(currentMonth);
  const [outcome, setOutcome] = useState<Outcome | null>(null);

  const load = useEffectEvent(async (): Promise<Outcome> => {
    const of = { choice, tenantId: tenant.id };
    try {
      const period = await loadAccountingPeriod(
        serviceRegistry,
        tenant,
        choice,
        choice.regime,
        stores,
      );
      return { ...of, period, error: null };
    } catch (cause) {
      console.error("Error al cargar datos contables:", cause);
      return { ...of, period: null, error: errorMessage(cause) };
    }
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another choice or store is another month to read
  useEffect(() => {
    let isLatest = true;
    void load().then((loaded) => isLatest && setOutcome(loaded));
    return () => {
      isLatest = false;
    };
  }, [choice, tenant.id]);

  const isLoading = outcome?.choice !== choice || outcome.tenantId !== tenant.id;
  return {
    choice,
    choose: (change: Partial<Choice>) => setChoice((current) => ({ ...current, ...change })),
    reload: () => setChoice((current) => ({ ...current })),
    isLoading,
    /** Null while it loads, and after a failure. */
    period: isLoading ? null : outcome.period,
    error: isLoading ? null : outcome.error,
  };
}

export type AccountingChoice = ReturnType<typeof useAccountingPeriod>;

function currentMonth(): Choice {
  const [year, month] = limaDate(Date.now()).split("-");
  return { year: Number(year), month: Number(month), regime: "MYPE" };
}
