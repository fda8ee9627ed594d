import { useState } from "react";
import { useSession } from "#app/session";
import type { CashShift } from "#core/db/records/cashShift";
import type { Currency } from "#core/db/records/sale";
import { penDenominations, usdDenominations } from "../denominationData";
import { shiftFiguresOf } from "../shiftFigureRules";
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
  const figures = shiftFiguresOf(shift, useShiftTotals(shifts, shift, isOpen));
  const { expected, fund } = figures.USD;
  const hasDollars = store?.enableDualCurrency === true || expected !== 0 || fund !== 0;

  return { currency, setCurrency, notes, setNotes, counter, figures, hasDollars };
}

export type ClosingForm = ReturnType<typeof useClosingForm>;
