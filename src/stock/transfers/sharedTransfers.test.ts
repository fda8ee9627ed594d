import { expect, test } from "vitest";
import { settleAfterSync } from "#app/lifecycle/settleAfterSync";
import { describeBackend } from "../../../testing/backend/describeBackend";
import type { TestBackend } from "../../../testing/backend/testBackend";
import { testProduct, testUser } from "../../../testing/records";
import { openTill, type TestTill } from "../../../testing/sync/testTill";
import { TransferService } from "./transferService";

const user = testUser();
const transfersOf = ({ db }: TestTill) => new TransferService(db);
/** The branch counts bottles by the pack. */
const received = {
  ...{ received: { bottles: 20 }, shelved: { bottles: 5 } },
  ...{ notes: "Cuatro rotas", user },
};
const decisions = { cake: { register: true } };

describeBackend("a transfer between two stores ends once, on every device", (backend) => {
  test("24 bottles leave, 20 arrive, and a cake is new there", async () => {
    const { tills, transferId, sync } = await sendGoods(backend());
    const [, , branch] = tills;
    await transfersOf(branch).receiveTransfer(transferId, { ...received, decisions });
    await sync();
    for (const till of tills) {
      expect(await stockOf(till)).toEqual({ main: [76, 2], branch: [5, 8] });
    }
  });

  test("cancelled at the origin while the destination counts it in: it arrived", async () => {
    const { tills, transferId, sync } = await sendGoods(backend());
    const [main, , branch] = tills;
    await transfersOf(main).cancelTransfer(transferId, user);
    await transfersOf(branch).receiveTransfer(transferId, { ...received, decisions });
    expect(await stockOf(main)).toMatchObject({ main: [100, 10] });
    await sync();
    for (const till of tills) {
      expect(await stockOf(till)).toEqual({ main: [76, 2], branch: [5, 8] });
      expect(await till.db.storeTransfers.get(transferId)).toMatchObject({
        status: "DISCREPANCIA",
        destinationNotes: "Cuatro rotas",
      });
    }
  });

  test("received at two tills: what the first one sent holds", async () => {
    const { tills, transferId, sync } = await sendGoods(backend());
    const [, , first, second] = tills;
    await transfersOf(first).receiveTransfer(transferId, { ...received, decisions });
    await transfersOf(second).receiveTransfer(transferId, {
      ...{ received: {}, shelved: { bottles: 6 }, notes: "", user },
      decisions,
    });
    await sync([first, second]);
    for (const till of tills) {
      const { main, branch } = await stockOf(till);
      expect(main).toEqual([76, 2]);
      // Both registered the cake: it is there twice, and one of the two is empty.
      expect(branch?.sort()).toEqual([0, 5, 8]);
      expect(await till.db.storeTransfers.get(transferId)).toMatchObject({
        items: [{ quantityReceived: 20, quantityShelved: 5 }, { quantityReceived: 8 }],
      });
    }
  });
});

/** 24 of 100 bottles and 8 of 10 cakes are on their way to the branch, which has no bottles left and no cakes at all. */
async function sendGoods(backend: TestBackend) {
  const [mainId = "", branchId = ""] = await backend.addBusiness({ branches: 1 });
  const tills = [
    await openTill(backend, mainId),
    await openTill(backend, mainId),
    await openTill(backend, branchId),
    await openTill(backend, branchId),
  ] as const;
  async function sync(first: readonly TestTill[] = []) {
    for (let round = 0; round < 4; round++) {
      for (const till of [...first, ...tills]) {
        expect(await till.sync()).toMatchObject({ success: true });
        await settleAfterSync(till.db);
      }
    }
  }
  await sync();
  const [{ db }] = tills;
  const bottles = { name: "Gaseosa", barcode: "7750001" };
  await db.products.bulkAdd([
    testProduct({ id: "bottles", tenantId: mainId, currentStock: 100, ...bottles }),
    testProduct({ id: "cake", tenantId: mainId, name: "Torta", currentStock: 10 }),
    testProduct({
      id: "branch-bottles",
      tenantId: branchId,
      currentStock: 0,
      ...bottles,
      unit: "PQTE",
    }),
  ]);
  const [origin, destination] = await db.tenants.bulkGet([mainId, branchId]);
  if (!origin || !destination) throw new Error("The stores haven't arrived.");
  const { id: transferId } = await new TransferService(db).dispatchTransfer({
    ...{ origin, destination, notes: "", user },
    lines: [
      { productId: "bottles", quantity: 24 },
      { productId: "cake", quantity: 8 },
    ],
  });
  await sync();
  return { tills, transferId, sync };
}

/** Of each store, in the order of the names. */
async function stockOf({ db }: TestTill): Promise<{ main?: number[]; branch?: number[] }> {
  const stock: { main?: number[]; branch?: number[] } = {};
  const stores = await db.tenants.toArray();
  for (const { id, parentTenantId } of stores) {
    const products = await db.products.where({ tenantId: id }).sortBy("name");
    stock[parentTenantId ? "branch" : "main"] = products.map(({ currentStock }) => currentStock);
  }
  return stock;
}
