/*
 * Lets tills overwrite text fields of products and customers while others delete products and add
 * them again. An edit goes into the till's own database and then into a map shared by all tills,
 * which keeps the last value per till for that record and field. The check holds one database
 * against that map, so it tells something only once the tills have exchanged their changes.
 * prepare has to run before the acts, since an edit of an unknown record is dropped.
 */
import type { TenantId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { AnyRecord } from "#core/db/secretFields";
import { testCustomer, testProduct } from "../../records";
import { countedProducts, type SimulatedBusiness, type SimulatedTill, type Work } from "./work";

const otherProducts = (storeId: TenantId) => [`${storeId}:cake`, `${storeId}:pie`];
const customers = (storeId: TenantId) => [`${storeId}:ana`, `${storeId}:beto`];
const textFields = [
  "name",
  "category",
  "brand",
  "technicalSpecs",
] as const satisfies readonly (keyof Product)[];

/** People write, delete and make anew what others work with. */
export function editWork(business: SimulatedBusiness): Work {
  /** By record and field: what each till wrote there last. */
  const edits = new Map<string, Map<SimulatedTill, string | undefined>>();
  // Shared by all tills, so a number belongs to a single edit or restored product and shows which
  // write survived.
  let texts = 0;

  async function edit(till: SimulatedTill): Promise<void> {
    const { storeId, db } = till;
    const [entity, ids] = business.pick([
      ["products", [...countedProducts(storeId), ...otherProducts(storeId)]],
      ["customers", customers(storeId)],
    ] as const);
    const id = business.pick(ids);
    const field = business.pick(textFields);
    // Few values, so that changes are taken back, too; many, so that a lost one is missed.
    const none = field === "name" || field === "category" ? "" : undefined;
    // With texts at 6 the list is [none, "A", "B", "7", "7"]: the counter rises before its second
    // use, so the new number stands there twice.
    const value = business.pick([none, "A", "B", `${++texts}`, `${texts}`]);
    const table = db.table<AnyRecord, string>(entity);
    // Read and put share one transaction, because put replaces the whole record and would undo a
    // write to another field that came in between.
    await db.transaction("rw", table, async () => {
      const record = await table.get(id);
      if (!record) return;
      business.note(till, `writes ${id}.${field} = ${value}`);
      const { [field]: _before, ...others } = record;
      // An undefined value leaves the field out of the record, while "" is stored as a text.
      await table.put({ ...others, id, ...(value !== undefined && { [field]: value }) });
      const key = `${entity}/${id}/${field}`;
      const own = edits.get(key) ?? new Map<SimulatedTill, string | undefined>();
      // Noted after the put, so a write that failed is not expected later. A till's newer value
      // replaces its older one.
      edits.set(key, own.set(till, value));
    });
  }

  async function remove(till: SimulatedTill): Promise<void> {
    const id = business.pick(otherProducts(till.storeId));
    business.note(till, `deletes ${id}`);
    await till.db.products.delete(id);
  }

  async function restore(till: SimulatedTill): Promise<void> {
    const id = business.pick(otherProducts(till.storeId));
    // add fails on a key that exists, so nothing happens while the till still has the product.
    if (await till.db.products.get(id)) return;
    business.note(till, `makes ${id} again`);
    await till.db.products.add(testProduct({ id, tenantId: till.storeId, name: `${++texts}` }));
  }

  return {
    acts: [edit, edit, edit, remove, restore],

    async prepare(db, tenantId) {
      await db.products.bulkAdd(otherProducts(tenantId).map((id) => testProduct({ id, tenantId })));
      await db.customers.bulkAdd(customers(tenantId).map((id) => testCustomer({ id, tenantId })));
    },

    /** Who alone wrote a field finds there what he wrote; of several writers, one does. */
    async check(db) {
      const problems: string[] = [];
      const deletable = business.storeIds.flatMap(otherProducts);
      for (const [key, values] of edits) {
        const [entity = "", id = "", field = ""] = key.split("/");
        if (deletable.includes(id)) continue; // a deletion may have taken the edit along
        const record = await db.table<AnyRecord>(entity).get(id);
        const value = record?.[field] as string | undefined;
        // If one till wrote "A" and then "7", and another "B", the field may hold "7" or "B"; "A"
        // is reported, as its own till replaced it.
        if (![...values.values()].includes(value)) problems.push(`${key} is ${value}`);
      }
      return problems;
    },
  };
}
