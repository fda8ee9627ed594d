import { expect, test } from "vitest";
import { KitchenTicketService } from "#salon/kitchen/kitchenTicketService";
import { OpenOrderService } from "#salon/orders/openOrderService";
import { testProduct, testShift, testUser } from "../../../../testing/records";
import {
  salonScope,
  testOrder,
  testOrderLine,
  testStation,
  testTable,
} from "../../../../testing/salonRecords";
import { openTestTill } from "../../../../testing/testTill";
import { AuditDataService } from "../auditDataService";
import { shiftAlerts } from "./shiftAlertRules";

const at = (time: string) => `2026-07-01T${time}:00.000Z`;

test("a shift tells of the dishes that were voided while it was open, and of who agreed", async () => {
  const { db, sales } = openTestTill();
  await db.users.bulkAdd([
    testUser({ id: "waiter-1", name: "Luis Ramos" }),
    testUser({ id: "boss", name: "Elena Rojas" }),
  ]);
  await db.products.bulkAdd([
    testProduct({ id: "steak", name: "Lomo" }),
    testProduct({ id: "juice", name: "Chicha" }),
  ]);
  await db.diningTables.bulkAdd([testTable(), testTable({ id: "table-5", label: "Mesa 5" })]);
  await db.openOrders.bulkAdd([testOrder(), testOrder({ id: "order-2", tableId: "table-5" })]);
  const sent = { productId: "steak", unitPriceCents: 4100, kitchenStatus: "SERVED" } as const;
  await db.orderLines.bulkAdd([
    testOrderLine({ ...sent, id: "early" }),
    testOrderLine({ ...sent, id: "steak", quantity: 2 }),
    testOrderLine({ id: "typed wrong", productId: "juice" }),
    testOrderLine({ ...sent, id: "kept" }),
    testOrderLine({ id: "on the pre-bill", productId: "juice", unitPriceCents: 1200 }),
    testOrderLine({ ...sent, id: "late" }),
    testOrderLine({ ...sent, id: "all-1", orderId: "order-2" }),
    testOrderLine({ ...sent, id: "all-2", orderId: "order-2", productId: "juice" }),
  ]);

  const kitchen = new KitchenTicketService(db);
  const agreed = (time: string) => ({
    ...{ stations: [testStation()], label: "Mesa", deviceId: "till-1", now: at(time) },
    ...{ actorId: "waiter-1", authorizedBy: "boss", reason: "Ya no quieren" },
  });
  await kitchen.voidSentLine(salonScope, "early", agreed("18:59"));
  await kitchen.voidSentLine(salonScope, "steak", agreed("20:00"));
  const onPhone = "Elena Rojas (en Celular de Luis)"; // as the backend writes it
  await db.orderLines.update("steak", { voidAuthorizedByName: onPhone });
  const orders = new OpenOrderService(db, sales);
  await orders.voidLine(salonScope, "typed wrong", { by: "waiter-1", at: at("20:00") });
  const { reason, authorizedBy } = agreed("21:00");
  const byBoss = { by: "waiter-1", reason, authorizedBy, at: at("21:00") };
  await orders.voidLine(salonScope, "on the pre-bill", byBoss);
  await kitchen.voidOrderWithSent(salonScope, "order-2", agreed("22:45"));

  await kitchen.voidSentLine(salonScope, "late", agreed("23:20"));

  const shift = testShift({ openedAt: at("19:00"), status: "CLOSED", closedAt: at("23:00") });
  const alertsOf = async (openedAt: string) => {
    const detail = await new AuditDataService(db).loadShiftDetail({ ...shift, openedAt });
    return shiftAlerts(shift, detail).map(({ severity, title, detail }) => [
      `${severity}: ${title}`,
      detail,
    ]);
  };
  const why = "Motivo: Ya no quieren. Autorizo: Elena Rojas. Anuló Luis Ramos.";
  const account = [
    "danger: Cuenta anulada: S/ 82.00 (Mesa 5)",
    `1 x Lomo, 1 x Chicha. ${why} Ocurrio en los 30 minutos previos al cierre.`,
  ];
  const dish = [
    "warning: Consumo anulado: S/ 82.00 (Mesa 4)",
    `2 x Lomo. ${why.replace("Elena Rojas", onPhone)}`,
  ];
  const late = [
    "danger: Consumo anulado: S/ 41.00 (Mesa 4)",
    `1 x Lomo. ${why} Ocurrió con la caja ya cerrada.`,
  ];
  const drink = ["warning: Consumo anulado: S/ 12.00 (Mesa 4)", `1 x Chicha. ${why}`];
  expect(await alertsOf(at("19:00"))).toEqual([account, late, dish, drink]);
  expect(await alertsOf(at("22:00"))).toEqual([account, late]); // another cashier's, who came later
  await db.cashShifts.add(testShift({ id: "beside", openedAt: at("22:50") }));
  expect(await alertsOf(at("22:00"))).toEqual([account]); // it stands in that one
  await db.cashShifts.update("beside", { openedAt: at("23:10") });
  expect(await alertsOf(at("22:00"))).toEqual([account]);
});
