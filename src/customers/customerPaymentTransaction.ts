import { applyCashMovement, cashMovementTables } from "#cash/cashMovements";
import { addSyncEvent } from "#core/db/addSyncEvent";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { CashShift } from "#core/db/records/cashShift";
import type { CustomerPayment } from "#core/db/records/customer";
import type { ShiftId, TenantId } from "#core/db/records/ids";
import { generateUuid } from "#core/uuid";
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
  const { tenantId, customerId, cashierId, cashierName, amount, createdAt } = payment;
  const customer = await ensureCreditOpeningBalance(db, tenantId, customerId, createdAt);
  const stored: CustomerPayment = {
    ...payment,
    customerName: payment.customerName.trim() || customer.name,
    shiftId: shift?.id ?? null,
  };
  await db.customerPayments.add(stored);
  await refreshCustomerBalance(db, tenantId, customerId, createdAt);
  if (payment.paymentMethod === "CASH" && shift) {
    await applyCashMovement(db, {
      id: generateUuid(),
      tenantId,
      shiftId: shift.id,
      cashierId,
      cashierName,
      type: amount > 0 ? "IN" : "OUT",
      amount: Math.abs(amount),
      reason: "OTRO",
      notes: `${cashNotes}: ${stored.customerName}`,
      authorizedBy: cashAuthorizedBy,
      createdAt,
    });
  }
  await addSyncEvent(db, {
    tenantId,
    eventType: "CREATE_SALE",
    payload: { type: "CUSTOMER_PAYMENT", ...stored },
    createdAt,
  });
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
