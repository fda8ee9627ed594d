/*
 * Takes a table of cases in which two devices change the same version of a record, and checks what
 * the server lets stand. In a new shop the first till stores the record and its own change, the
 * second pushes the other change twice from the old version, and the third comes late with a field
 * that has nothing to do with the case. The last answer to the second till is compared with the
 * expected record, in the fields that the case names. The third till's answer must then still say
 * the same.
 */
import { expect, test } from "vitest";
import { describeBackend } from "../../testing/backend/describeBackend";
import { openTills } from "./pushingTill";

/**
 * The part of a record that a case is about. The test lays it over the id and the first version,
 * so a change lists no more than what differs from that version.
 */
type Fields = Readonly<Record<string, unknown>>;

// What one device made of a record, what another made of the same record unaware, and what stands. The other one sends
// its version twice, because the first answer was lost. A field that is undefined was removed.
const rules: [
  rule: string,
  entity: string,
  first: Fields,
  one: Fields,
  other: Fields,
  stands: Fields,
][] = [
  [
    "a void after a corrected payment brings the payments that it gave back",
    "sales",
    { status: "COMPLETED", paymentMethod: "CASH", payments: [{ id: "1" }] },
    { paymentMethod: "YAPE", payments: [{ id: "2" }] },
    { status: "CANCELLED", cancelledAt: "b" },
    { status: "CANCELLED", cancelledAt: "b", paymentMethod: "CASH", payments: [{ id: "1" }] },
  ],
  [
    "a payment corrected after a void",
    "sales",
    { status: "COMPLETED", paymentMethod: "CASH", payments: [{ id: "1" }], changePEN: 2 },
    { status: "CANCELLED", cancelledAt: "a", refundShiftId: "t" },
    { paymentMethod: "YAPE", payments: [{ id: "2" }], changePEN: 0 },
    {
      status: "CANCELLED",
      cancelledAt: "a",
      refundShiftId: "t",
      paymentMethod: "CASH",
      payments: [{ id: "1" }],
      changePEN: 2,
    },
  ],
  [
    "two voids",
    "sales",
    { status: "COMPLETED" },
    { status: "CANCELLED", cancelledAt: "a" },
    { status: "CANCELLED", cancelledAt: "b", refundShiftId: "t" },
    { status: "CANCELLED", cancelledAt: "a" },
  ],
  [
    "two corrected payments",
    "sales",
    { status: "COMPLETED", paymentMethod: "CASH", payments: [{ id: "1" }] },
    { paymentMethod: "YAPE", payments: [{ id: "2" }] },
    { paymentMethod: "CARD", payments: [{ id: "3" }] },
    { status: "COMPLETED", paymentMethod: "YAPE", payments: [{ id: "2" }] },
  ],
  [
    "a month's goal, and one that was saved before it",
    "salesGoals",
    { targetAmount: 100, supervisorId: "a", updatedAt: "2026-03-01T10:00:00.000Z" },
    { targetAmount: 200, updatedAt: "2026-03-01T12:00:00.000Z" },
    { targetAmount: 300, supervisorId: "b", updatedAt: "2026-03-01T11:00:00.000Z" },
    { targetAmount: 200, supervisorId: "a", updatedAt: "2026-03-01T12:00:00.000Z" },
  ],
  [
    "a month's goal, and one that was saved after it",
    "salesGoals",
    { targetAmount: 100, supervisorId: "a", updatedAt: "2026-03-01T10:00:00.000Z" },
    { targetAmount: 300, supervisorId: "b", updatedAt: "2026-03-01T11:00:00.000Z" },
    { targetAmount: 200, updatedAt: "2026-03-01T12:00:00.000Z" },
    { targetAmount: 200, supervisorId: "a", updatedAt: "2026-03-01T12:00:00.000Z" },
  ],
  [
    "the tax service's answer, and a late sending",
    "sales",
    { sunatStatus: "PENDIENTE_ENVIO" },
    { sunatStatus: "ACEPTADO", cdrContent: "c", sunatHash: "h" },
    { sunatStatus: "ENVIADO", sunatSentAt: "b" },
    { sunatStatus: "ACEPTADO", cdrContent: "c", sunatHash: "h" },
  ],
  [
    "an exception of the tax service, and its answer",
    "sales",
    { sunatStatus: "ENVIADO" },
    { sunatStatus: "EXCEPCION", sunatCdrDescription: "a" },
    { sunatStatus: "OBSERVADO", cdrContent: "c" },
    { sunatStatus: "OBSERVADO", cdrContent: "c" },
  ],
  [
    "a credit note's answer, and its exception",
    "saleCancellations",
    { creditNoteStatus: "PENDIENTE_ENVIO" },
    { creditNoteStatus: "ACEPTADO", creditNoteHash: "h" },
    { creditNoteStatus: "EXCEPCION", creditNoteCdrDescription: "b" },
    { creditNoteStatus: "ACEPTADO", creditNoteHash: "h" },
  ],
  [
    "a refused credit note, and the one with another number that takes its place",
    "saleCancellations",
    { creditNoteCorrelative: 1, creditNoteStatus: "RECHAZADO", creditNoteHash: "h" },
    { creditNoteCorrelative: 2, creditNoteStatus: "PENDIENTE_ENVIO", creditNoteHash: undefined },
    { creditNoteHash: "i", reason: "b" },
    { creditNoteCorrelative: 2, creditNoteStatus: "PENDIENTE_ENVIO" },
  ],
  [
    "two credit notes in the place of a refused one",
    "saleCancellations",
    { creditNoteSeries: "B1AA", creditNoteCorrelative: 1, creditNoteStatus: "EXCEPCION" },
    { creditNoteCorrelative: 2, creditNoteStatus: "PENDIENTE_ENVIO" },
    { creditNoteSeries: "B2BB", creditNoteStatus: "PENDIENTE_ENVIO" },
    { creditNoteSeries: "B1AA", creditNoteCorrelative: 2, creditNoteStatus: "PENDIENTE_ENVIO" },
  ],
  [
    "a debt from before, the larger first",
    "customers",
    {},
    { creditOpeningBalance: 40 },
    { creditOpeningBalance: 9.5 },
    { creditOpeningBalance: 40 },
  ],
  [
    "a debt from before, the larger last",
    "customers",
    {},
    { creditOpeningBalance: 9.5 },
    { creditOpeningBalance: 40 },
    { creditOpeningBalance: 40 },
  ],
  [
    "a confirmed order, and a late edit of the quotation",
    "purchaseOrders",
    { status: "RFQ", lines: [{ productId: "5" }] },
    { status: "ORDERED" },
    { lines: [{ productId: "50" }] },
    { status: "ORDERED", lines: [{ productId: "5" }] },
  ],
  [
    "a received order, and its cancellation",
    "purchaseOrders",
    { status: "ORDERED", lines: [{ productId: "5" }] },
    { status: "RECEIVED", receivedAt: "a" },
    { status: "CANCELLED", notes: "b" },
    { status: "CANCELLED", notes: "b", lines: [{ productId: "5" }] },
  ],
  [
    "a cancelled transfer that was received",
    "storeTransfers",
    { status: "EN_TRANSITO", items: [{ quantityReceived: 5 }] },
    { status: "CANCELADO", cancelledAt: "a" },
    { status: "DISCREPANCIA", receivedAt: "b", items: [{ quantityReceived: 4 }] },
    { status: "DISCREPANCIA", receivedAt: "b", items: [{ quantityReceived: 4 }] },
  ],
  [
    "a received transfer that was cancelled",
    "storeTransfers",
    { status: "EN_TRANSITO", items: [{ quantityReceived: 5 }] },
    { status: "RECIBIDO", receivedAt: "a" },
    { status: "CANCELADO", cancelledAt: "b", notes: "b" },
    { status: "RECIBIDO", receivedAt: "a", items: [{ quantityReceived: 5 }] },
  ],
  [
    "an account that was paid and one that was void",
    "openOrders",
    { status: "OPEN", guests: 2 },
    { status: "VOID", closedAt: "a" },
    { status: "CLOSED", closedAt: "b", guests: 3 },
    { status: "CLOSED", closedAt: "b", guests: 3 },
  ],
  [
    "a dish that is ready, and a late start",
    "orderLines",
    { kitchenStatus: "SENT" },
    { kitchenStatus: "READY" },
    { kitchenStatus: "PREPARING", note: "b" },
    { kitchenStatus: "READY", note: "b" },
  ],
  [
    "a dish that was ready after its table had paid without a connection",
    "orderLines",
    { kitchenStatus: "SENT", updatedAt: "2026-07-01T20:00:00.000Z" },
    { kitchenStatus: "READY", updatedAt: "2026-07-01T20:20:00.000Z" },
    { saleId: "A", updatedAt: "2026-07-01T20:10:00.000Z" },
    { kitchenStatus: "READY", updatedAt: "2026-07-01T20:20:00.000Z", saleId: "A" },
  ],
  [
    "a dish that two phones sent",
    "orderLines",
    { kitchenStatus: "PENDING" },
    { kitchenStatus: "SENT", sentAt: "a" },
    { kitchenStatus: "SENT", sentAt: "b" },
    { kitchenStatus: "SENT", sentAt: "a" },
  ],
  [
    "a dish that two people took off the account",
    "orderLines",
    { kitchenStatus: "PENDING" },
    { voidedAt: "a", voidedBy: "ana" },
    { voidedAt: "b", voidedBy: "beto", voidReason: "b" },
    { kitchenStatus: "PENDING", voidedAt: "a", voidedBy: "ana" },
  ],
  [
    "a charged dish that was taken off the account",
    "orderLines",
    { kitchenStatus: "PENDING" },
    { saleId: "A" },
    { voidedAt: "b", voidedBy: "beto" },
    { kitchenStatus: "PENDING", saleId: "A" },
  ],
  [
    "a dish that the kitchen has, taken off without a manager",
    "orderLines",
    { kitchenStatus: "PENDING" },
    { kitchenStatus: "SENT" },
    { voidedAt: "b", voidedBy: "beto" },
    { kitchenStatus: "SENT" },
  ],
  [
    "a dish that the kitchen has, taken off by a manager",
    "orderLines",
    { kitchenStatus: "PENDING" },
    { kitchenStatus: "SENT" },
    { voidedAt: "b", voidAuthorizedBy: "eva" },
    { kitchenStatus: "SENT", voidedAt: "b", voidAuthorizedBy: "eva" },
  ],
  [
    "a dish that was charged twice",
    "orderLines",
    {},
    { saleId: "A" },
    { saleId: "B" },
    { saleId: "A", extraSaleIds: ["B"] },
  ],
  [
    "a repair that was handed over, and a new code",
    "serviceOrders",
    { status: "LISTO", unlock: { data: "1" } },
    { status: "ENTREGADO", unlock: undefined, deliveredAt: "a" },
    { unlock: { data: "2" }, notes: "b" },
    { status: "ENTREGADO", deliveredAt: "a", notes: "b" },
  ],
  [
    "a repair that was handed over and given up",
    "serviceOrders",
    { status: "LISTO" },
    { status: "ENTREGADO", deliveredAt: "a" },
    { status: "ABANDONADO", closedAt: "b" },
    { status: "ENTREGADO", deliveredAt: "a" },
  ],
  [
    "a cancelled repair that was handed over",
    "serviceOrders",
    { status: "LISTO", unlock: { data: "1" } },
    { status: "CANCELADO", unlock: undefined, closedAt: "a", cancelReason: "a" },
    { status: "ENTREGADO", unlock: undefined, deliveredAt: "b", warrantyUntil: "b" },
    { status: "ENTREGADO", deliveredAt: "b", warrantyUntil: "b" },
  ],
  [
    "repair work that was charged twice",
    "serviceOrderLines",
    { status: "APROBADA" },
    { saleId: "A" },
    { saleId: "B" },
    { status: "APROBADA", saleId: "A", extraSaleIds: ["B"] },
  ],
  [
    "repair work whose sale was void, charged again meanwhile",
    "serviceOrderLines",
    { status: "APROBADA", saleId: "A" },
    { saleId: undefined, releasedSaleIds: ["A"] },
    { extraSaleIds: ["B"] },
    { status: "APROBADA", saleId: "B", releasedSaleIds: ["A"] },
  ],
  [
    "repair work that was void and charged",
    "serviceOrderLines",
    { status: "APROBADA" },
    { status: "ANULADA", voidedAt: "a", voidReason: "a" },
    { saleId: "B" },
    { status: "APROBADA", saleId: "B", voidedAt: "a", voidReason: "a" },
  ],
  [
    "repair work that was void, and a late price",
    "serviceOrderLines",
    { status: "PRESUPUESTADA", price: 5 },
    { status: "ANULADA", voidedAt: "a" },
    { status: "APROBADA", price: 6 },
    { status: "ANULADA", voidedAt: "a", price: 6 },
  ],
  [
    "any other record",
    "suppliers",
    { phone: "1" },
    { phone: "2", name: "a" },
    { phone: "3" },
    { phone: "3", name: "a" },
  ],
];

// The cases show different ways to settle a conflict. A plain field takes the later push, as the
// supplier's phone 3 does; an opening balance takes the larger amount, 40 over 9.5; a goal takes
// the later updatedAt, 12:00 over 11:00, and brings its supervisor along. A dish that was sent
// twice keeps the first sentAt. Some statuses win in whatever order they arrive: a received
// transfer stands over a cancelled one from either side.
describeBackend("What stands of a record that two devices changed", (backend) => {
  // The change named `one` arrives first in every case. Where the order could matter, a second
  // case has the sides swapped, as with the larger debt first and the larger debt last.
  test.each(rules)("%s", async (_rule, entity, first, one, other, stands) => {
    // Every case has its own shop, so the id "x" can serve them all without meeting the record of
    // another case.
    const [a, b, c] = await openTills(backend());
    // For other entities the list is empty and nothing is pushed here. For a sale, the records of
    // its voids and corrected payments go ahead of it, so that they are stored before the sale
    // that speaks of them arrives.
    for (const { cancelledAt, paymentMethod } of entity === "sales" ? [one, other] : []) {
      // String() gives an id even to a change that voids nothing, which then gets the text
      // "undefined". Two voids, "a" and "b", get a record each.
      const data = { id: String(cancelledAt), saleId: "x", cancelledAt };
      await a.push({ entity: "saleCancellations", id: data.id, data });
      // The record names the method that the sale changes to, so two corrections to YAPE and CARD
      // leave two of them, both for sale "x".
      const change = { id: String(paymentMethod), saleId: "x", newMethod: paymentMethod };
      await a.push({ entity: "paymentMethodChanges", id: change.id, data: change });
    }
    // A device pushes the whole record and not just its change, so the first version lies
    // underneath. The way through JSON drops the fields that are undefined: an unlock code in the
    // first version and `unlock: undefined` in the change make a record without the key, which is
    // how a removal reaches the server.
    const row = (fields: Fields) => ({
      ...{ entity, id: "x" },
      data: JSON.parse(JSON.stringify({ id: "x", ...first, ...fields })),
    });
    // The version of this first push is the base of all later ones. It lets the server tell a
    // field that a device left alone from one that it changed: the second supplier has no name in
    // its row, yet the name "a" stands, because the base had none either.
    const { updated_at: base_updated_at } = await a.push(row({}));
    // From here on the stored version is newer than the base that the other two tills still name.
    await a.push({ ...row(one), base_updated_at });
    // The answer to this push is dropped, as if the device had not received it.
    await b.push({ ...row(other), base_updated_at });
    // The repeat has to change nothing. For a dish that was charged twice the first push makes
    // extraSaleIds ["B"], and a merge that merely appended would now make it ["B", "B"]. This is
    // the answer that is checked.
    const { data } = await b.push({ ...row(other), base_updated_at });
    // The fields of both changes count too, not just those that stand. In the case of two voids
    // the second one has a refundShiftId that must be gone; if it were looked for in `stands`
    // alone, nobody would notice that it was kept.
    const named = new Set(["id", ...[first, one, other, stands].flatMap(Object.keys)]);
    // A refused push has null for its data. The empty object then fails the comparison below with
    // a readable difference, as at least the id is missing.
    const found = Object.entries(data ?? {}).filter(([field]) => named.has(field));
    // The pushed rows were given the fields that their record needs, so the expected one gets them
    // in the same way. Otherwise a needed field that a case names but leaves out of `stands` would
    // look like a mistake of the server.
    const expected = Object.entries(a.wholeOf({ ...row({}), data: { id: "x", ...stands } }));
    // Both sides hold named fields only, so one too many fails as well as one too few.
    expect(Object.fromEntries(found)).toEqual(
      Object.fromEntries(expected.filter(([field]) => named.has(field))),
    );
    // Somebody who still has the first version changes something else.
    const late = await c.push({ ...row({ unrelated: 1 }), base_updated_at });
    // The late row repeats the old value of every field in the case, for example kitchenStatus
    // PENDING for a dish that is SENT by now. None of them may come back, since against its base
    // the device changed nothing but `unrelated`. The answer may hold more fields than were
    // compared before, so a partial match is enough.
    expect(late.data).toMatchObject(Object.fromEntries(found));
  });
});
