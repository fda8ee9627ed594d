import { expect, test } from "vitest";
import type { StoreTransferItem } from "#core/db/records/transfer";
import {
  testProduct,
  testTenant,
  testTransfer,
  testTransferItem,
  testUser,
} from "../../../testing/records";
import {
  arrivedText,
  buildTransfer,
  filterTransfers,
  formatTransferNumber,
  type TransferLine,
  validateDispatch,
} from "./transferRules";

const main = testTenant();
const branch = testTenant({ id: "branch", parentTenantId: main.id, storeName: "Tienda Sur" });

test.each([
  [0, "TRF-2026-0001"],
  [41, "TRF-2026-0042"],
  [9999, "TRF-2026-10000"],
])("after %i transfers comes %s", (count, number) => {
  expect(formatTransferNumber(count, 2026)).toBe(number);
});

test.each<[string, typeof branch | undefined, TransferLine[], string | undefined]>([
  ["no destination", undefined, [], "Seleccione una tienda de destino válida."],
  ["nothing chosen", branch, [], "Agregue al menos un producto con existencias para trasladar."],
  [
    "nothing of it",
    branch,
    [{ productId: "a", quantity: 0 }],
    "Todas las cantidades a despachar deben ser mayores a 0.",
  ],
  ["half a kilo", branch, [{ productId: "a", quantity: 0.5 }], undefined],
])("sending with %s", (_case, destination, lines, problem) => {
  expect(validateDispatch(destination, lines)).toBe(problem);
});

test("a transfer says what the origin knew of its goods, and names both stores apart", () => {
  const packaging = { id: "box", name: "Caja", unitsPerPackage: 12, price: 30 };
  const soda = testProduct({ id: "soda", name: "Gaseosa", packagings: [packaging], barcode: "77" });
  const loose = testProduct({ id: "loose", category: "", packagings: [packaging] });
  const transfer = buildTransfer(
    {
      origin: branch,
      destination: main,
      lines: [
        { productId: "soda", quantity: 24 },
        { productId: "loose", quantity: 11 },
      ],
      notes: "  ",
      user: testUser(),
    },
    new Map([soda, loose].map((product) => [product.id, product])),
    { id: "t", transferNumber: "TRF-2026-0001", sentAt: "2026-07-01T13:00:00.000Z" },
  );
  expect(transfer).toMatchObject({
    tenantId: main.id,
    originStoreName: "Tienda Sur",
    destinationStoreName: "Tienda Centro",
    totalItems: 35,
    status: "EN_TRANSITO",
  });
  expect(transfer).not.toHaveProperty("originNotes");
  expect(transfer.items).toMatchObject([
    { barcode: "77", quantitySent: 24, quantityReceived: 24, packagingName: "Caja" },
    { category: "General", quantitySent: 11 },
  ]);
  expect(transfer.items[1]).not.toHaveProperty("packagingName");
});

test.each<[string, Partial<StoreTransferItem>, string]>([
  ["in the same unit", {}, "10 ROLL"],
  ["as metres", { quantityShelved: 300, shelvedUnit: "MTR" }, "10 ROLL (300 MTR)"],
  ["in a unit that nobody noted", { quantityShelved: 300 }, "10 ROLL (300 en su unidad)"],
])("ten rolls that came in %s", (_case, fields, text) => {
  const item = testTransferItem({ unit: "ROLL", ...fields });
  expect(arrivedText({ receivedAt: "2026-07-01T15:00:00.000Z" }, item, item.unit)).toBe(text);
});

test.each<[string, "ALL" | "CANCELADO", string[]]>([
  ["", "ALL", ["sent", "cancelled"]],
  ["", "CANCELADO", ["cancelled"]],
  [" trf-2026-0002 ", "ALL", ["cancelled"]],
  ["EMPANADA", "ALL", ["sent", "cancelled"]],
  ["torta", "ALL", []],
])('"%s" among %s', (search, status, ids) => {
  const transfers = [
    testTransfer({ id: "sent" }),
    testTransfer({ id: "cancelled", transferNumber: "TRF-2026-0002", status: "CANCELADO" }),
  ];
  expect(filterTransfers(transfers, search, status).map(({ id }) => id)).toEqual(ids);
});
