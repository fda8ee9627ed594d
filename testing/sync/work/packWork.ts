/*
 * Assembles packages from a store's counted products and takes them apart again, then compares
 * each store's stock of packages with the recorded moves. movePacks serves both directions and
 * leaves the booking to the combo service. readMoves feeds both stockMoves and check, so parts and
 * packages are judged by the same records. prepare has to come first, as the acts look up the
 * package it adds.
 */
import { ComboService } from "#combos/comboService";
import type { ProductId } from "#core/db/records/ids";
import { testProduct } from "../../records";
import { countedProducts, type SimulatedBusiness, type SimulatedTill, type Work } from "./work";

const packOf = (storeId: string): ProductId => `${storeId}:pack`;

/** Every store makes packages of two breads and a milk, and takes some of them apart again. */
export function packWork(business: SimulatedBusiness): Work {
  async function movePacks(till: SimulatedTill, isAssembly: boolean): Promise<void> {
    const { db, storeId } = till;
    const combos = new ComboService(db);
    const pack = await combos.ownedCombo(storeId, packOf(storeId));
    const quantity = 1 + business.below(3);
    const parts = await db.products.bulkGet(countedProducts(storeId));
    // Asks for twice the quantity of every part, although a package takes only one milk: for 3
    // packages there must be 6 of each. A part the till does not know makes assembling impossible.
    // Taking apart needs only the packages themselves.
    const isPossible = isAssembly
      ? parts.every((part) => part && part.currentStock >= 2 * quantity)
      : pack.currentStock >= quantity;
    if (!isPossible) return; // the dialog refuses it

    business.note(till, `${isAssembly ? "makes" : "takes apart"} ${quantity} ${pack.id}`);
    const request = { tenantId: storeId, comboProductId: pack.id, quantity, actorId: "boss" };
    await (isAssembly ? combos.assembleCombo(request) : combos.disassembleCombo(request));
  }

  return {
    acts: [(till) => movePacks(till, true), (till) => movePacks(till, false)],

    async prepare(db, storeId) {
      // Relies on the order of countedProducts: the first goes in twice, the second once.
      const [bread = "", milk = ""] = countedProducts(storeId);
      // Starts at 0 because check adds up the moves from 0; any other stock here would be reported
      // as a difference.
      const pack = testProduct({ id: packOf(storeId), tenantId: storeId, currentStock: 0 });
      await db.products.add({
        ...pack,
        combo: {
          type: "ARMADO",
          components: [
            { productId: bread, quantity: 2 },
            { productId: milk, quantity: 1 },
          ],
          sku: "CMB-001",
          validFrom: null,
          validTo: null,
          isActive: true,
          createdBy: business.boss.id,
        },
      });
    },

    stockMoves: readMoves,

    async check(db) {
      const moves = await readMoves(db);
      const problems: string[] = [];
      for (const id of business.storeIds.map(packOf)) {
        const own = moves.filter(({ productId }) => productId === id);
        // Moves of 3 made and 1 taken apart add up to 3 - 1 = 2, which must be the stock. A
        // package missing from the database has no stock and is reported even if the sum is 0.
        const expected = own.reduce((packs, { by }) => packs + by, 0);
        const stock = (await db.products.get(id))?.currentStock;
        if (stock !== expected) problems.push(`${id}: ${stock} packages for ${expected}`);
      }
      return problems;
    },
  };
}

/**
 * One recorded move touches several products, so it becomes one entry for each product in
 * movedUnits, all with the time of that move.
 */
const readMoves: NonNullable<Work["stockMoves"]> = async (db) =>
  (await db.packMoves.toArray()).flatMap(({ createdAt: at, movedUnits }) =>
    Object.entries(movedUnits).map(([productId, by]) => ({ productId, at, by })),
  );
