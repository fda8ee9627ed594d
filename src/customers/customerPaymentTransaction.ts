import { applyCashMovement, cashMovementTables } from "#cash/cashMovements";
import { addSyncEvent } from "#core/db/addSyncEvent";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { CashMovement, CashShift } from "#core/db/records/cashShift";
import type { CustomerPayment } from "#core/db/records/customer";
import type { ShiftId, TenantId } from "#core/db/records/ids";
import {
  creditLedgerTables,
  ensureCreditOpeningBalance,
  refreshCustomerBalance,
} from "./ledger/customerLedger";

/** What the transaction around `bookCustomerPayment` covers. */
export const customerPaymentTables = [
  ...new Set([...creditLedgerTables, ...cashMovementTables]),
] as const satisfies readonly (keyof LocalDatabase)[];

interface CustomerPaymentBooking {
  /** His name is looked up when it is blank. */
  readonly payment: Omit<CustomerPayment, "shiftId">;
  /** The open one. Cash needs it. */
  readonly shift: CashShift | undefined;
  /** What the drawer's movement says. */
  readonly cashNotes: string;
  readonly cashAuthorizedBy: string;
}

/** Stores money that a customer paid, or got back where the amount is below zero. Cash moves the drawer. */
export async function bookCustomerPayment(
  db: LocalDatabase,
  { payment, shift, cashNotes, cashAuthorizedBy }: CustomerPaymentBooking,
): Promise<void> {
  const { tenantId, customerId, createdAt } = payment;
  const customer = await ensureCreditOpeningBalance(db, tenantId, customerId, createdAt);
  const stored: CustomerPayment = {
    ...payment,
    customerName: payment.customerName.trim() || customer.name,
    shiftId: shift?.id ?? null,
  };
  await db.customerPayments.add(stored);
  await refreshCustomerBalance(db, tenantId, customerId, createdAt);
  const movement = movementOfPayment(stored, cashNotes, cashAuthorizedBy);
  if (movement) await applyCashMovement(db, movement);
  await addSyncEvent(db, {
    tenantId,
    eventType: "CREATE_SALE",
    payload: { type: "CUSTOMER_PAYMENT", ...stored },
    createdAt,
  });
}

/** What cash moves in its drawer. It bears the payment's id: where two devices write the same one, it moves once. */
export function movementOfPayment(
  payment: CustomerPayment,
  notes: string,
  authorizedBy: string,
): CashMovement | null {
  const { id, tenantId, shiftId, paymentMethod, amount, createdAt } = payment;
  if (paymentMethod !== "CASH" || !shiftId) return null;
  return {
    ...{ id, tenantId, shiftId, createdAt, authorizedBy },
    cashierId: payment.cashierId,
    cashierName: payment.cashierName,
    type: amount > 0 ? "IN" : "OUT",
    amount: Math.abs(amount),
    reason: "OTRO",
    notes: `${notes}: ${payment.customerName}`,
  };
}

/** Another device may have closed the shift meanwhile. */
export async function findOpenShift(
  db: LocalDatabase,
  tenantId: TenantId,
  id: ShiftId | null | undefined,
): Promise<CashShift | undefined> {
  const stored = id ? await db.cashShifts.get(id) : undefined;
  return stored?.tenantId === tenantId && stored.status === "OPEN" ? stored : undefined;
}
