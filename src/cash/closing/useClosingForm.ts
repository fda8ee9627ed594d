import { useState } from "react";
import { useSession } from "#app/session";
import { lookForNews } from "#app/sync/lookForNews";
import { showsAnotherView } from "#app/widgets/strayPresses";
import type { CashShift } from "#core/db/records/cashShift";
import type { Currency } from "#core/db/records/sale";
import { penDenominations, usdDenominations } from "../denominationData";
import { isSameExpected, type ShiftFigures, shiftFiguresOf } from "../shiftFigureRules";
import type { ShiftService } from "../shiftService";
import { useDenominationCounts } from "../useDenominationCounts";
import { useShiftTotals } from "../useShiftTotals";

/** What a close needs to know, and what is counted at it. */
export function useClosingForm(shifts: ShiftService, shift: CashShift, isOpen: boolean) {
  const { store } = useSession();
  const [currency, setCurrency] = useState<Currency>("PEN");
  const [notes, setNotes] = useState("");
  const counter = {
    PEN: useDenominationCounts(penDenominations),
    USD: useDenominationCounts(usdDenominations),
  };
  const totals = useShiftTotals(shifts, shift, isOpen);
  const figures = shiftFiguresOf(shift, totals);
  /** Those with which the dialog opened, or of which somebody was told since that they changed. */
  const [known, setKnown] = useState<ShiftFigures | null>(null);
  if (isOpen && totals && !known) setKnown(figures);
  if (!isOpen && known) setKnown(null);
  const { expected, fund } = figures.USD;
  const hasDollars = store?.enableDualCurrency === true || expected !== 0 || fund !== 0;

  /** The owner may have voided a sale of this drawer: its money was counted, and goes out once the drawer is closed. */
  async function refuseUnseenChange(): Promise<void> {
    await lookForNews(3_000);
    const current = shiftFiguresOf(shift, await shifts.getShiftTotals(shift));
    if (isSameExpected(known ?? figures, current)) return;
    setKnown(current);
    showsAnotherView(); // whoever presses on without a look still means the figures before
    throw new Error(
      "Alguien anuló o registró algo en esta caja mientras la cerrabas. Revisa cuánto debe haber y cierra otra vez.",
    );
  }

  return {
    currency,
    setCurrency,
    notes,
    setNotes,
    counter,
    figures,
    hasDollars,
    refuseUnseenChange,
  };
}

export type ClosingForm = ReturnType<typeof useClosingForm>;
