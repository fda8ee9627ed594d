/*
 * Replays short histories in which several tills push changes of one record from the same old
 * version, and checks which values hold at the end. The builders make a full record with a few
 * fields changed, and `base_updated_at` is kept from the first push, so later pushes act as if
 * their till had not heard of the others. Shifts, approval requests and products each follow rules
 * of their own, which the expected contents spell out field by field. The order of the pushes is
 * the point of each test and can't be changed freely.
 */
import { expect, test } from "vitest";
import { describeBackend } from "../../testing/backend/describeBackend";
import { openTills, type TestTill } from "./pushingTill";

const admin = { manager: { role: "ADMIN" } };

// Histories that once lost a sale, a unit of stock or a decision: only what the tills push, row by row.
describeBackend("Pushes that meet", (backend) => {
  const shift = (fields: object = {}) => ({
    entity: "cashShifts",
    id: "turno",
    data: { id: "turno", status: "OPEN", cashSales: 0, salesCount: 0, expectedCash: 50, ...fields },
  });
  // Keeps the sums consistent: the drawer starts with 50, so sales of 20 make an expected cash of
  // 70.
  const sold = (cash: number, count: number) =>
    shift({ cashSales: cash, salesCount: count, expectedCash: 50 + cash });
  const request = (fields: object = {}) => ({
    entity: "approvalRequests",
    id: "solicitud",
    data: { id: "solicitud", action: "CANCEL_SALE", payload: {}, status: "PENDING", ...fields },
  });
  const bread = (fields: object = {}) => ({
    entity: "products",
    id: "pan",
    data: { id: "pan", name: "Pan", price: 0.5, currentStock: 10, ...fields },
  });

  test("what a shift took is worked out by the tills: the last one holds, also after its close", async () => {
    const [a, b] = await openTills(backend());
    const { updated_at: base_updated_at } = await a.push(shift());
    await a.push({ ...sold(10, 1), base_updated_at });
    await b.push({ ...shift({ status: "CLOSED", actualCash: 60 }), base_updated_at });
    // The push says OPEN, but so did its base, so this is no change and the shift stays closed
    // with 60 counted. The sums are taken from the last push: sales of 20 in 2 sales, 70 expected,
    // and not 10 + 20.
    expect((await b.push({ ...sold(20, 2), base_updated_at })).data).toEqual(
      b.wholeOf(shift({ ...sold(20, 2).data, ...{ status: "CLOSED", actualCash: 60 } })),
    );
  });

  test("a version stays the base of later changes, however old it is", async () => {
    const [a, b] = await openTills(backend());
    const opened = await a.push(shift());
    await a.push({ ...shift({ notes: "a" }), base_updated_at: opened.updated_at });
    const base_updated_at = await letTimePass(a);
    await a.push({ ...shift({ notes: "b" }), base_updated_at });
    const other = { ...shift({ notes: "a", terminalName: "Caja 2" }), base_updated_at };
    // Against its base, this push changes only the terminal; the note "a" was there already. If
    // the old version were no longer known, that "a" would look like a change and could replace
    // the newer "b".
    expect((await b.push(other)).data).toMatchObject({ notes: "b", terminalName: "Caja 2" });
  });

  /** 40 days go by. Answers the time that the shift's version has by now. */
  async function letTimePass(till: TestTill): Promise<string> {
    const [{ tenant_id: store } = { tenant_id: "" }] = await till.run<{ tenant_id: string }>(
      "(select tenant_id from sync_records where id = $1)",
      "turno",
    );
    // The record and its log move back by the same 40 days. If only one did, the time of a version
    // would no longer match its entry in the log.
    for (const [table, column] of [
      ["public.sync_records", "updated_at"],
      ["private.record_changes", "changed_at"],
    ]) {
      // Names of tables and columns can't be passed as parameters, so they are put into the text
      // from the fixed list above; the store goes in as a parameter.
      await backend().database.query(
        `update ${table} set ${column} = ${column} - interval '40 days' where tenant_id = $1`,
        [store],
      );
    }
    // Read back and not calculated, so that the base is written just as the backend writes its
    // times.
    const [version] = await till.run<{ updated_at: string }>(
      "(select updated_at from sync_records where id = $1)",
      "turno",
    );
    return version?.updated_at ?? "";
  }

  test("a sale is taken back after its answer got lost", async () => {
    const [a] = await openTills(backend());
    const { updated_at: base_updated_at } = await a.push(shift());
    await a.push({ ...sold(10, 1), base_updated_at });
    // The till sends exactly what its base held, with no sales and 50 expected. Compared field by
    // field nothing changed, yet its sums must replace the 10 stored in between.
    expect((await a.push({ ...shift(), base_updated_at })).data).toMatchObject(shift().data);
  });

  test("two administrators decide: the first decision stands whole", async () => {
    const [a, b] = await openTills(backend(), admin);
    const { updated_at: base_updated_at } = await a.push(request());
    const approval = request({ status: "APPROVED", decidedByName: "Ana" });
    const rejection = request({ status: "REJECTED", decidedByName: "Beto", decisionNote: "no" });
    await a.push({ ...approval, base_updated_at });
    // The decision holds as one piece: Beto's name and his note must not end up on Ana's approval,
    // even though she left the note empty.
    expect((await b.push({ ...rejection, base_updated_at })).data).toEqual(b.wholeOf(approval));

    // Beto didn't hear the answer and writes another note.
    const again = request({ ...rejection.data, decisionNote: "de verdad no" });
    expect((await b.push({ ...again, base_updated_at })).data).toEqual(b.wholeOf(approval));
  });

  test("what was already applied stays so, although a rejection came first", async () => {
    const [a, b] = await openTills(backend(), admin);
    const { updated_at: base_updated_at } = await a.push(request());
    const rejection = request({ status: "REJECTED", decidedByName: "Beto", decisionNote: "no" });
    const applied = request({ status: "APPLIED", decidedByName: "Ana", appliedAt: "hoy" });
    await b.push({ ...rejection, base_updated_at });
    // Unlike between two plain decisions, the later push wins here: what was applied has already
    // happened, and nothing of the rejection may remain.
    expect((await a.push({ ...applied, base_updated_at })).data).toEqual(a.wholeOf(applied));
  });

  test("a shift is closed twice: the first count stands", async () => {
    const [a, b] = await openTills(backend());
    const { updated_at: base_updated_at } = await a.push(shift());
    const close = (cash: number, notes: string) =>
      shift({ ...sold(cash, 1).data, status: "CLOSED", actualCash: 50 + cash, notes });
    await a.push({ ...close(10, "de Ana"), base_updated_at });
    // Two rules meet. The count of 60 and the note stay with the first close, while the sums
    // follow the last push: 7 sold and 50 + 7 = 57 expected.
    expect((await b.push({ ...close(7, "de Beto"), base_updated_at })).data).toEqual(
      b.wholeOf(shift({ ...close(10, "de Ana").data, ...{ cashSales: 7, expectedCash: 57 } })),
    );
  });

  test("a product is sold under its deletion and then renamed", async () => {
    const [a, b, c] = await openTills(backend());
    const { updated_at: base_updated_at } = await a.push(bread());
    await a.push({ entity: "products", id: "pan", deleted: true, base_updated_at });

    const sale = { ...bread({ currentStock: 9, updatedAt: "hoy" }), base_updated_at };
    const move = { stock_deltas: { currentStock: -1, op_id: "venta" } };
    // The sale can't bring the product back, but its move is still counted, as the next push
    // shows.
    expect(await b.push({ ...sale, ...move })).toMatchObject({ rejected: true, reason: "REVIVE" });
    // The rename is a real edit and revives the product. It sends a stock of 10, and the answer is
    // 9 because of the sale that was rejected before.
    expect(await c.push({ ...bread({ name: "Pan francés" }), base_updated_at })).toMatchObject({
      data: { name: "Pan francés", currentStock: 9 },
      reason: "MERGED",
      deleted_at: null,
    });
  });

  test("a request is overtaken by its own retry", async () => {
    const [a] = await openTills(backend());
    const { updated_at: base_updated_at } = await a.push(bread(), { "x-push-number": "100" });
    // The move covers all that was sold since the base under one `op_id`, so a later push is a
    // larger version of the same move and not a further one.
    const sell = (count: number) => ({
      ...bread({ currentStock: 10 - count }),
      base_updated_at,
      stock_deltas: { currentStock: -count, op_id: "ventas" },
    });
    expect((await a.push(sell(2), { "x-push-number": "102" })).data).toMatchObject({
      currentStock: 8,
    });
    // Number 101 arrives after 102 and is refused outright; taken in, it would set the move back
    // from 2 to 1.
    await expect(a.push(sell(1), { "x-push-number": "101" })).rejects.toThrow("llegó tarde");
    const repeated = await a.push(sell(3), { "x-push-number": "103" });
    // The move of 3 replaces the earlier 2: 10 - 3 = 7, where adding them up would give 5. The
    // reason is null since no other till changed anything.
    expect(repeated).toMatchObject({ data: { currentStock: 7 }, reason: null });
  });
});
