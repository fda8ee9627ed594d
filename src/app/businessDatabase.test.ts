/*
 * Opens the same database twice: `db` directly, and `guarded` through the connection that refuses
 * writes while access is read-only. Services on the guarded connection try changes that must all
 * fail and leave the tables as they were. Then a direct write and, with access restored, a guarded
 * one must succeed.
 */
import { expect, test } from "vitest";
import { ApprovalsService } from "#access/approvals/approvalsService";
import { ShiftService } from "#cash/shiftService";
import { CustomerService } from "#customers/customerService";
import { InventoryService } from "#stock/inventoryService";
import {
  testCustomer,
  testProduct,
  testShift,
  testStoreId,
  testTenant,
  testUser,
} from "../../testing/records";
import { openTestDatabase } from "../../testing/testDatabase";
import { openBusinessDatabase } from "./businessDatabase";

test("who may only look changes nothing by any service, while sync goes on", async () => {
  const db = openTestDatabase();
  await db.tenants.add(testTenant());
  // Below zero, so that the product turns up in the negative stock further down.
  await db.products.add(testProduct({ currentStock: -1 }));
  await db.cashShifts.add(testShift());

  // The guard reads this object at each write, so changing the flag later takes effect on the open
  // connection.
  const access = { isReadOnly: true };
  const guarded = openBusinessDatabase(db.name, access);
  const owner = testUser({ id: "owner", role: "SUPERADMIN" });
  const inventory = new InventoryService(guarded);
  const approvals = new ApprovalsService(guarded, () => "till");
  // Functions, so that nothing is written before the first snapshot and the first one can be run
  // again.
  const attempts = [
    () => new CustomerService(guarded).addCustomer(testCustomer()),
    () => inventory.updateProduct("product-1", { price: 9 }, testStoreId),
    () => inventory.deleteProduct("product-1", testStoreId),
    () => approvals.saveDualCurrency(testStoreId, true, owner),
    () =>
      new ShiftService(guarded).executeCashMovement({
        shift: testShift(),
        tenantId: testStoreId,
        cashierId: owner.id,
        cashierName: owner.name,
        cashierRole: owner.role,
        type: "OUT",
        numAmount: 10,
        reason: "GASTO_MENOR",
        notes: "",
      }),
  ];
  const before = await snapshot();
  for (const attempt of attempts) await expect(attempt()).rejects.toThrow("Solo Lectura");
  expect(await snapshot()).toEqual(before);

  // Reading notes on this device since when a product lacks stock: that is no record of the business.
  expect(await inventory.getNegativeStock(testStoreId)).toHaveLength(1);
  // Goes through the unguarded connection, as sync does, while access is still read-only.
  await db.products.update("product-1", { price: 5 });
  access.isReadOnly = false;
  // The same attempt that was refused now adds its customer, without reopening the database.
  await attempts[0]?.();
  expect(await db.customers.count()).toBe(1);
  guarded.close();

  // Reads through `db`, so the comparison doesn't depend on the guarded connection.
  function snapshot() {
    const tables = [db.tenants, db.products, db.cashShifts, db.cashMovements, db.customers];
    return Promise.all(tables.map((table) => table.toArray()));
  }
});
