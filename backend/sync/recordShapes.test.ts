/*
 * Compares what the server accepts in a record with sample records and lists from the TypeScript
 * side. Some tests spoil the samples value by value and ask the database directly which fields are
 * wrong; others read its private tables of rules and expect the same entries as in the code, so
 * that a rule changed on one side alone fails here. The rest push rows through a till and look at
 * the answers, for new records as well as for stored ones.
 */
import { expect, test } from "vitest";
import { computeShiftTotals } from "#cash/shiftTotalsRules";
import { describeBackend } from "../../testing/backend/describeBackend";
import { neededPaths } from "../../testing/neededFields";
import { testShift } from "../../testing/records";
import { wholeRecords, wholeTillRecords, wholeWords } from "../../testing/wholeRecords";
import { lostVersion, openTill, openTills } from "./pushingTill";

/** No screen stops over these, or nobody but the server writes them. */
const harmless =
  /^(id|tenantId|storeId|deviceId|createdBy|updatedAt|igvSchedule|changedBy|openedByDeviceId)$/;

/** Every version of a record in which one value is something else, with the field that holds it. */
function spoiledVersions(record: object): [field: string, version: object][] {
  // { name: "Pan", price: 2 } gives five versions, three with a wrong name and two with a wrong
  // price. For a value inside a list the field is still the outermost one, because that is what
  // the server names.
  return Object.entries(record)
    .filter(([field]) => !harmless.test(field))
    .flatMap(([field, value]) =>
      otherValues(value).map((other): [string, object] => [field, { ...record, [field]: other }]),
    );
}

/**
 * Values of other types than the given one. Null, true and false have none here, so such fields
 * stay unspoiled.
 */
function otherValues(value: unknown): unknown[] {
  if (typeof value === "string") return [5, { a: 1 }, ["a"]];
  if (typeof value === "number") return ["a", {}];
  // [5, "a"] is wrong for a list of texts and for a list of numbers alike. The first entry stands
  // for all of them, and each of its spoiled versions makes a list of its own; an empty list has
  // no entry to spoil.
  if (Array.isArray(value)) return ["a", {}, [5, "a"], ...deeper(value[0]).map((one) => [one])];
  // An object is replaced as a whole; its own fields aren't spoiled one by one.
  return value && typeof value === "object" ? [5, "a", [1]] : [];
}

const deeper = (entry: unknown) =>
  entry && typeof entry === "object" ? spoiledVersions(entry).map(([, version]) => version) : [];

const records = { ...wholeRecords, ...wholeTillRecords };

describeBackend("What a record must be", (backend) => {
  test.each(Object.entries(records))(
    "no wrong value of %s passes, and no right one is refused",
    async (entity, record) => {
      // The right record goes first under an empty name, which equals the empty text that the
      // server gives when no field is wrong.
      const versions = [["", record] as const, ...spoiledVersions(record)];
      // The answers are matched with the versions by their place, so the order has to be kept.
      const checked = await backend().database.query<{ wrong: string }>(
        `select array_to_string(private.misshapen_fields($1, version), ', ') as wrong
        from jsonb_array_elements($2::jsonb) with ordinality as versions (version, place) order by place`,
        [entity, JSON.stringify(versions.map(([, version]) => version))],
      );
      // The text must be exactly the spoiled field: a version passes wrongly if nothing is named,
      // and also if a second field is named beside it.
      const passed = versions.filter(([field], index) => checked[index]?.wrong !== field);
      expect(passed.map(([field, version]) => [field, Reflect.get(version, field)])).toEqual([]);
    },
  );

  test("the server takes every word that a device writes", async () => {
    const written = Object.entries(wholeWords).flatMap(([entity, fields]) =>
      Object.entries(fields).map(([path, words]) => {
        return { entity, path, words, record: Reflect.get(records, entity) };
      }),
    );
    // A path like items[*].kind becomes items.0.kind, so the word is put into the first entry of
    // the sample's list. Only refused words come back.
    const refused = await backend().database.query(
      `select entity, path, word
      from jsonb_to_recordset($1::jsonb) as written (entity text, path text, words text[], record jsonb),
        unnest(words) as word
      where private.misshapen_fields(entity, jsonb_set(record,
        string_to_array(replace(path, '[*]', '.0'), '.'), to_jsonb(word))) <> '{}'`,
      [JSON.stringify(written)],
    );
    expect(refused).toEqual([]);

    // The other direction: a field that the server checks against a pattern must have its words
    // listed, and a listed one must have a pattern.
    const known = await backend().database.query<{ path: string }>(
      `select entity || ' ' || path as path from private.record_shapes
      where wrong::text like '%like_regex%'`,
    );
    expect(written.map(({ entity, path }) => `${entity} ${path}`).sort()).toEqual(
      known.map(({ path }) => path).sort(),
    );
  });

  test("every sum of a shift goes on changing after its close", async () => {
    const totals = await backend().database.query<{ field: string }>(
      "select field from private.merge_rules where entity = 'cashShifts' and rule = 'TOTAL'",
    );
    // No movements are needed here, as only the names of the sums count.
    expect(totals.map(({ field }) => field).sort()).toEqual(
      Object.keys(computeShiftTotals(testShift(), [], [])).sort(),
    );
  });

  test.each<[string, object]>([
    ["sales", { totalAmount: -200 }],
    ["sales", { totalAmount: 1e300 }],
    ["sales", { payments: [{ method: "CASH", amount: 1e11 }] }],
    ["sales", { status: "FINISHED" }],
    ["sales", { items: [{ productName: null }] }],
    ["cashMovements", { type: "X" }],
    ["customerPayments", { paymentMethod: "CREDIT" }],
    ["users", { role: "admin" }],
    ["products", { name: null }],
    ["approvalRequests", { payload: null }],
    ["approvalRequests", { action: "X" }],
  ])("what no device writes is refused: %s %o", async (entity, fields) => {
    const [till] = await openTills(backend(), { manager: { role: "ADMIN" } });
    // Each case spoils a single field, so the list of keys turns into just its name. For a
    // payment's amount that is "payments".
    expect(await till.push({ entity, id: "x", data: { id: "x", ...fields } })).toMatchObject({
      ...{ data: null, reason: "ROW_ERROR" },
      error: expect.stringContaining(`${Object.keys(fields)} no es lo que debe ser`),
    });
  });

  test("the server asks for each field that the type of a record needs", async () => {
    // Collation "C" sorts by character codes, whatever the language of the database; the lists are
    // compared in order.
    const asked = await backend().database.query<{ entity: string; paths: string[] }>(
      `select entity, array_agg(path order by path collate "C") as paths
      from private.needed_fields group by entity`,
    );
    const needed = Object.keys(records).map((entity) => [
      entity,
      neededPaths(entity).filter((path) => path !== "id"),
    ]);
    expect(Object.fromEntries(asked.map(({ entity, paths }) => [entity, paths]))).toEqual(
      Object.fromEntries(needed),
    );
  });

  test.each(Object.keys(records))("no record of %s goes without one", async (entity) => {
    const [till] = await openTills(backend(), { manager: { role: "ADMIN" } });
    const whole = till.wholeOf({ entity, id: "x", data: {} });
    const lost = await lostVersion(backend(), till.store);
    // Each needed field is left out twice: in a new record, and in one that the device says it had
    // from the server before a restore.
    const versions = Object.keys(whole).flatMap((field) => {
      const without = (id: string) => ({ entity, id, data: { ...whole, id, [field]: undefined } });
      return [without(`sin ${field}`), { ...without(`perdido sin ${field}`), ...lost }];
    });
    // A refusal is a good answer too; what matters is that nothing incomplete is stored.
    const stored = (await till.pushAll(versions)).filter(({ data }) => data);
    // Nor does a change take one away.
    const id = entity === "tenants" ? till.store : "x";
    // Now the whole record exists, and the same incomplete versions arrive as changes of it.
    await backend().addRecord(till.store, entity, { id, ...whole });
    for (const version of versions) {
      stored.push(await till.push({ ...version, id, data: { ...version.data, id } }));
    }
    for (const { data } of stored) {
      expect(Object.keys(data ?? {})).toEqual(expect.arrayContaining(Object.keys(whole)));
    }
  });

  test("who changes something else of a record that was wrong already isn't refused", async () => {
    const [store = ""] = await backend().addBusiness();
    const till = await openTill(backend(), store);
    // Put there directly, because a push with this name would be refused.
    await backend().addRecord(store, "products", { id: "x", name: 5, price: 2 });
    const push = (fields: object) =>
      till.push({ entity: "products", id: "x", data: { id: "x", name: 5, price: 2, ...fields } });
    expect(await push({ price: 3 })).toMatchObject({ data: { name: 5, price: 3 }, error: null });
    // The old wrong name is no excuse for a new wrong value in another field.
    expect((await push({ category: {} })).error).toContain("category no es lo que debe ser");
    expect(await push({ name: "Pan" })).toMatchObject({ data: { name: "Pan" }, error: null });
  });
});
