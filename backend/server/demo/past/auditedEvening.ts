/*
 * Plays one evening shift at a store's second till with fixed irregularities, on top of what the
 * ordinary shifts of that day left. The shift is opened with a fund that is short, gets up to four
 * cash sales, and is then changed step by step: one sale moves to card, cash goes out, one sale is
 * voided. The close comes last, since it has to count all of this. Stores without a second till,
 * or without a cashier who is free, get no such evening.
 */
import { addDays } from "#core/calendar";
import { subtractSoles } from "#core/db/money/soles";
import type { CashShift } from "#core/db/records/cashShift";
import type { Sale } from "#core/db/records/sale";
import type { User } from "#core/db/records/user";
import { withSinglePaymentMethod } from "#pos/sales/paymentSplitRules";
import { takeBack } from "./cancellations";
import { bookCash } from "./cashMovements";
import { sellTo } from "./sales";
import { SeededRandom } from "./seededRandom";
import { closeShift, countOut, openShift } from "./shifts";
import { turnsOfDay } from "./shopHours";
import { limaMoment, type PastTill, type StorePast, type WorkingShift } from "./storePast";

/**
 * In minutes since midnight: from 20:10 to 21:40.
 */
const opens = 20 * 60 + 10;
const closes = 21 * 60 + 40;

/**
 * The last evening, at the second till, has everything that an auditor looks for: the fund didn't match, a sale was
 * voided right before the close, cash became card, the cashier took money out on her own word, and soles and dollars
 * are missing.
 */
export function workAuditedEvening(past: StorePast, day: string): void {
  const { secondTill, cashiers, tenant } = past.store;
  const lastTurn = turnsOfDay(day, past.store).at(-1);
  // Whoever works the day's last turn can't stand at the second till too, so the first other
  // cashier is taken.
  const cashier = cashiers.find(({ id }) => id !== lastTurn?.cashier.id);
  if (!secondTill || !cashier) return;

  tryOut(past, addDays(day, -1), cashier, secondTill);
  const random = new SeededRandom([tenant.id, day, "audited evening"].join());
  const shift = withMissingFund(
    openShift(past, day, { cashier, opens, closes }, random, secondTill),
    past,
  );
  const today = addDays(day, 1);
  // The changed shift goes in here, so the sales, movements and close that follow all see the
  // short fund.
  const working: WorkingShift = {
    ...{ past, shift, day, today, opens, closes },
    // Every kind of event draws from the same source here, so one more draw changes all that come
    // after it.
    randomFor: () => random,
  };

  // The sales are tried at 20:20, 20:30, 20:45 and 21:00; the first is changed later and the third
  // voided. A sale that doesn't come about leaves no gap: without the one at 20:30, the voided one
  // is that of 21:00.
  const [changed, , voided] = [10, 20, 35, 50].flatMap((minutes): Sale[] => {
    const sale = sellTo(working, limaMoment(day, opens + minutes), random);
    if (!sale) return [];
    const inCash = withSinglePaymentMethod(sale, "CASH", random.uuid());
    past.putSale(inCash);
    return [inCash];
  });
  if (changed) turnIntoCard(working, changed, random);
  // The name given here replaces the administrator, whom bookCash would enter for money going out.
  bookCash(working, random, {
    type: "OUT",
    amount: 5,
    reason: "GASTO_MENOR",
    notes: "Movilidad",
    authorizedBy: cashier.name,
    at: closes - 30,
  });
  if (voided) takeBack(working, voided, limaMoment(day, closes - 10), random);
  closeShift(working, { soles: -12.4, dollars: -5, notes: "No sé qué pasó con el vuelto" });
}

/** The evening before, that till only got its fund. */
function tryOut(past: StorePast, day: string, cashier: User, till: PastTill): void {
  const random = new SeededRandom([past.store.tenant.id, day, "new till"].join());
  const turn = { cashier, opens, closes: opens + 10 };
  const shift = openShift(past, day, turn, random, till);
  const today = addDays(day, 1);
  closeShift({ ...turn, past, shift, day, today, randomFor: () => random }, { soles: 0 });
}

/**
 * A fund of 100 becomes 96.50, and the coins and notes are counted out anew so that they add up to
 * the lower amount.
 */
function withMissingFund(shift: CashShift, past: StorePast): CashShift {
  const openingDifference = -3.5;
  const initialCash = subtractSoles(shift.initialCash, 3.5);
  return {
    ...shift,
    initialCash,
    openingDenominations: countOut(initialCash),
    openingDifference,
    openingDifferenceReason: "ERROR_CONTEO_ANTERIOR",
    openingDifferenceNotes: "Faltaban monedas",
    openingAuthorizedBy: past.store.administrator.name,
  };
}

/**
 * The sale is stored again with card as its method, and the entry beside it keeps what it was
 * before. The change is dated 20:50.
 */
function turnIntoCard({ past, shift, day }: WorkingShift, sale: Sale, random: SeededRandom): void {
  const { administrator } = past.store;
  past.putSale(withSinglePaymentMethod(sale, "CARD", random.uuid()));
  past.paymentMethodChanges.push({
    id: random.uuid(),
    saleId: sale.id,
    tenantId: sale.tenantId,
    shiftId: shift.id,
    cashierId: shift.cashierId,
    cashierName: shift.cashierName,
    previousMethod: "CASH",
    newMethod: "CARD",
    amount: sale.totalAmount,
    reason: "El cliente pagó con tarjeta",
    changedAt: limaMoment(day, opens + 40),
    authorizedByUserId: administrator.id,
    authorizedByName: administrator.name,
  });
}
