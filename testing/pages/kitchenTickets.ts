import type { LocalDatabase } from "#core/db/localDatabase";
import { KitchenTicketService } from "#salon/kitchen/kitchenTicketService";
import { salonScope, testOrder, testOrderLine } from "../salonRecords";

const orders: readonly (readonly (readonly [
  productId: string,
  quantity: number,
  more?: object,
])[])[] = [
  [
    ["lomo", 2, { modifiers: [{ name: "Huevo frito", priceDeltaCents: 300 }] }],
    ["aji", 1],
  ],
  [["bife", 1, { modifiers: [{ name: "Tres cuartos", priceDeltaCents: 0 }], note: "Sin sal" }]],
  [
    ["causa", 3],
    ["suspiro", 1],
    ["ceviche", 1, { packagingName: "Fuente" }],
    ["lomo", 1],
  ],
];

/** What somebody just ordered at the counter is with the kitchen, one ticket every 150 seconds. */
export async function addKitchenTickets(db: LocalDatabase, count: number): Promise<void> {
  const kitchen = new KitchenTicketService(db);
  const stations = await db.stations.toArray();
  for (let place = 0; place < count; place++) {
    const now = new Date(Date.now() - (count - place) * 150_000).toISOString();
    const id = `to-kitchen-${place + 1}`;
    const { tableId: _none, ...order } = testOrder({ id, openedAt: now, orderNumber: place + 10 });
    await db.openOrders.add({ ...order, type: "TAKEAWAY" });
    const dishes = orders[place % orders.length] ?? [];
    await db.orderLines.bulkAdd(
      dishes.map(([productId, quantity, more]) =>
        testOrderLine({
          id: `${id}-${productId}`,
          orderId: id,
          productId,
          quantity,
          stationId: "kitchen",
          isDish: true,
          createdAt: now,
          ...more,
        }),
      ),
    );
    const message = { actorId: "waiter-1", deviceId: "phone-1", now };
    await kitchen.sendToKitchen(salonScope, id, {
      ...message,
      stations,
      label: `Orden ${order.orderNumber}`,
    });
  }
}
