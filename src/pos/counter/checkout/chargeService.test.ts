import { beforeEach, expect, test, vi } from "vitest";
import type { Tenant } from "#core/db/records/tenant";
import type { CartLine } from "#pos/sales/cartRules";
import {
  testProduct,
  testShift,
  testStoreId,
  testTenant,
  testUser,
} from "../../../../testing/records";
import { openTestTill } from "../../../../testing/testTill";
import { ChargeService, type ConfirmedPayment } from "./chargeService";

const bread = testProduct({ currentStock: 3 });
const cash: ConfirmedPayment = {
  method: "CASH",
  change: 11,
  payments: [{ id: "cash", method: "CASH", amount: 20 }],
  currencyDetails: { currency: "PEN", exchangeRate: 3.75, amountPaidPEN: 20, changePEN: 11 },
  documentType: "BOLETA",
  customerId: null,
};

const signature = { digestValue: "digest", qrText: "qr" };
const signSaleOnDevice = vi.fn<() => Promise<typeof signature | null>>();
const notify = vi.fn(async () => {});
beforeEach(() => {
  signSaleOnDevice.mockReset().mockResolvedValue(null);
  notify.mockClear();
});

async function openShop(settings: Partial<Tenant>) {
  const till = openTestTill({ seriesRows: [{ tenant_id: testStoreId, code: "4K7" }] });
  await till.deviceSeries.refreshDeviceSeries();
  await till.db.tenants.add(testTenant(settings));
  await till.db.cashShifts.add(testShift());
  await till.db.products.add(bread);
  const charges = new ChargeService(
    till.db,
    till.sales,
    till.issuer,
    { signSaleOnDevice },
    { notify },
  );
  const chargeLine = (line: CartLine, payment = cash) =>
    charges.charge({
      storeId: testStoreId,
      lines: [line],
      payment,
      shift: testShift(),
      user: testUser(),
    });
  const charge = (quantity: number, payment = cash) =>
    chargeLine({ product: bread, quantity, subtotal: quantity * 4.5 }, payment);
  return { db: till.db, charge, chargeLine };
}

test("a sale is stored with its own number, the day's tax and its change", async () => {
  const reduced = [{ validFrom: "2020-01-01", validUntil: null, rate: "10.5" }];
  const { db, charge } = await openShop({ isSandbox: true, igvSchedule: reduced });
  const sale = await charge(2);

  expect(await db.sales.toArray()).toEqual([sale]);
  expect(sale).toMatchObject({
    cashierName: "Rosa Quispe",
    totalAmount: 9,
    igvRate: "10.5",
    changePEN: 11,
    isSimulation: true,
    sunatStatus: "ACEPTADO",
  });
  expect(await db.cashShifts.get("shift-1")).toMatchObject({ cashSales: 9, salesCount: 1 });
  expect(notify).not.toHaveBeenCalled();
});

test("a real document is signed here where that is possible, and sent in any case", async () => {
  const { charge } = await openShop({ sunatBillingMode: "LIVE" });
  expect(await charge(1)).toMatchObject({ isSimulation: false, sunatStatus: "PENDIENTE_ENVIO" });
  signSaleOnDevice.mockResolvedValue(signature);
  expect(await charge(1)).toMatchObject({ sunatHash: "digest", sunatQrData: "qr" });
  expect(notify).toHaveBeenCalledTimes(2);

  const note = await charge(1, { ...cash, documentType: "NOTA_VENTA" });
  expect(note.sunatStatus).toBeUndefined();
  expect(signSaleOnDevice).toHaveBeenCalledTimes(2);
});

test("a product deleted while it lay on the ticket is named, and nothing is sold", async () => {
  const { db, charge } = await openShop({ isSandbox: true });
  await db.products.delete(bread.id);
  await expect(charge(1)).rejects.toThrow('"Empanada de carne" ya no está en el catálogo');
  expect(await db.sales.count()).toBe(0);
});

test("once a sale is stored nothing reports it as failed", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const { db, charge } = await openShop({ sunatBillingMode: "LIVE" });
  signSaleOnDevice.mockRejectedValue(new Error("key store is broken"));
  const sale = await charge(1);
  expect(await db.sales.toArray()).toEqual([sale]);
  expect(log).toHaveBeenCalledOnce();
  log.mockRestore();
});

test("what isn't paid in full, or lacks the customer that its document must name, isn't sold", async () => {
  const { db, charge } = await openShop({ sunatBillingMode: "LIVE" });
  await expect(charge(5)).rejects.toThrow("Falta cubrir S/ 2.50.");
  await expect(charge(1, { ...cash, documentType: "FACTURA" })).rejects.toThrow("11 dígitos");
  expect(await db.sales.count()).toBe(0);
});

test("no discount gives a whole sale away, but what costs nothing can be sold", async () => {
  const { db, chargeLine } = await openShop({});
  const unpaid = { ...cash, change: 0, payments: [] };
  const discounted = { product: bread, quantity: 1, subtotal: 0, discount: 4.5 };
  await expect(chargeLine(discounted, unpaid)).rejects.toThrow(
    "El descuento no puede dejar el ticket en S/ 0.00.",
  );
  expect(await db.sales.count()).toBe(0);

  const gift = { product: { ...bread, price: 0 }, quantity: 1, subtotal: 0 };
  expect(await chargeLine(gift, unpaid)).toMatchObject({ totalAmount: 0 });
});

test("what the stock doesn't hold is sold or refused as the store wants it", async () => {
  const strict = await openShop({ negativeStockPolicy: "BLOCK" });
  await expect(strict.charge(4)).rejects.toThrow(/stock/i);
  expect(await strict.db.sales.count()).toBe(0);

  const { db, charge } = await openShop({});
  await charge(4);
  expect((await db.products.get(bread.id))?.currentStock).toBe(-1);
});
