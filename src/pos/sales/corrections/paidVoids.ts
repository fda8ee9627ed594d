import { betweenShifts, refundBetweenShiftsId } from "#cash/refundMovementRules";
import { arrivalNotes, voidsToCredit, workOffArrivals } from "#core/db/arrivedRecords";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { CustomerPayment } from "#core/db/records/customer";
import type { PaymentMethodChange, Sale, SaleCancellation } from "#core/db/records/sale";
import type { AnyRecord } from "#core/db/secretFields";
import { deviceOf } from "#core/sync/syncDevice";
import { movementOfPayment } from "#customers/customerPaymentTransaction";
import { paymentVoidId } from "#customers/moneyBack/moneyBackRules";
import { formatDocumentNumber } from "#einvoice/documentSeriesRules";
import { shiftPaymentSplit } from "../paymentSplitRules";

export const paidVoidTables = [
  "appMeta",
  "sales",
  "paymentMethodChanges",
  "customerPayments",
  "cashMovements",
] as const satisfies readonly (keyof LocalDatabase)[];

/**
 * One till voided a fiado, and another one wrote down that it had been paid. The void stands, and what was paid is in the
 * customer's favour, as an abono is whose fiado is voided. All devices write the same. Answers how many were new.
 */
export const creditPaidVoids = (db: LocalDatabase): Promise<number> =>
  workOffArrivals(db, voidsToCredit, paidVoidTables, async (saleIds) => {
    const storeId = deviceOf(db).storeId();
    const sales = await db.sales.bulkGet(saleIds);
    const paid = await Promise.all(
      sales.map((sale) => (sale?.tenantId === storeId ? findAbono(db, sale) : null)),
    );
    const abonos = paid.flatMap((abono) => abono ?? []);
    const known = await db.customerPayments.bulkGet(abonos.map(({ id }) => id));
    const added = abonos.filter((_abono, index) => !known[index]);
    for (const abono of added) await storePayment(db, abono, "Abono de cliente");
    return added.length;
  });

/**
 * The till where he had paid voided that sale, too, and gave the money back: its abono is void. False where there is none.
 * `made` is what that till had made of the sale.
 */
export async function voidAbono(
  db: LocalDatabase,
  made: Sale,
  stands: Sale,
  by: SaleCancellation,
): Promise<boolean> {
  const abono = creditOf(made) === 0 ? await findAbono(db, stands) : null;
  if (!abono) return false;
  const payer = made.refundShiftId ?? made.shiftId;
  const shiftId = payer === betweenShifts ? null : payer;
  const payment: CustomerPayment = {
    ...abono,
    id: paymentVoidId(abono, shiftId),
    ...{ amount: -abono.amount, voidsPaymentId: abono.id, shiftId, notes: by.reason },
    ...{ cashierId: by.cashierId, cashierName: by.cashierName, createdAt: by.cancelledAt },
    ...(by.authorizedByName && { authorizedBy: by.authorizedByName }),
  };
  await storePayment(db, payment, "Abono anulado de cliente");
  // A closed drawer gave it back for the sale, and of a sale only the void that stands counts there.
  const refund = await db.cashMovements.get(refundBetweenShiftsId(made.id));
  if (refund && payer === betweenShifts) {
    await db.cashMovements.put({ ...refund, id: payment.id });
  }
  return true;
}

const creditOf = (sale: Sale) => shiftPaymentSplit(sale).pen.CREDIT;

async function findAbono(db: LocalDatabase, sale: Sale): Promise<CustomerPayment | null> {
  // Of a void that is still to be sent the server says later whether it stands.
  if (sale.status !== "CANCELLED" || !sale.isOfflineSynced || creditOf(sale) === 0) return null;
  const changes = db.paymentMethodChanges.where("saleId").equals(sale.id);
  const last = (await changes.sortBy("changedAt")).at(-1);
  return last ? abonoOf(sale, last) : null;
}

/** His money is where the corrected payment says: in the shift that sold. */
function abonoOf(sale: Sale, change: PaymentMethodChange): CustomerPayment | null {
  const { tenantId, customerId, customerBusinessName, shiftId } = sale;
  const { newMethod, cashierId, cashierName } = change;
  if (!customerId || newMethod === "TRANSFER" || newMethod === "CREDIT") return null; // nobody can choose these for a debt
  return {
    ...{ id: `paid-${sale.id}`, tenantId, customerId, shiftId, cashierId, cashierName },
    customerName: customerBusinessName || "Cliente",
    amount: creditOf(sale),
    paymentMethod: newMethod,
    notes: `Pagó ${formatDocumentNumber(sale.series, sale.correlative)}, que otra caja anuló`,
    createdAt: change.changedAt,
  };
}

/** Its shift may be closed, and what it took is worked out anew. */
async function storePayment(
  db: LocalDatabase,
  payment: CustomerPayment,
  cashNotes: string,
): Promise<void> {
  const movement = movementOfPayment(payment, cashNotes, payment.cashierName);
  await db.customerPayments.put(payment);
  if (movement) await db.cashMovements.put(movement);
  await db.appMeta.bulkPut([
    ...arrivalNotes("customerPayments", [payment as unknown as AnyRecord]),
    ...arrivalNotes("cashMovements", movement ? [movement as unknown as AnyRecord] : []),
  ]);
}
