import type { Product } from "#core/db/records/product";
import type { StoreTransfer } from "#core/db/records/transfer";
import { testProduct, testStoreId, testTransfer, testTransferItem } from "../records";

/** What only the branch sells. */
export const soldAtBranch: Product = testProduct({
  id: "branch-panettone",
  tenantId: "branch",
  name: "Panetón de la casa",
  category: "Pan Dulce",
  price: 28.5,
  costPrice: 14.25,
  currentStock: 9,
});

const bread = testTransferItem({
  ...{ productId: "product-00000", productName: "Pan francés", category: "Panes" },
  ...{ barcode: "7751234567892", quantitySent: 40, costPrice: 0.12 },
});

/** Between the bakery and its branch, in every status. One waits here, with a cost that differs, a new product and another unit. */
export function transfersWithBranch(now: Date): StoreTransfer[] {
  const hoursAgo = (hours: number) => new Date(now.getTime() - hours * 3_600_000).toISOString();
  const main = { id: testStoreId, name: "Tienda Centro" };
  const branch = { id: "branch", name: "Tienda Sur" };
  const transfer = (
    number: number,
    [origin, destination]: readonly [typeof main, typeof main],
    fields: Partial<StoreTransfer>,
  ): StoreTransfer => {
    const items = fields.items ?? [bread];
    return testTransfer({
      id: `transfer-${number}`,
      transferNumber: `TRF-2026-${String(number).padStart(4, "0")}`,
      ...{ originStoreId: origin.id, originStoreName: origin.name },
      ...{ destinationStoreId: destination.id, destinationStoreName: destination.name },
      items,
      totalItems: items.reduce((sum, { quantitySent }) => sum + quantitySent, 0),
      sentByUserName: "Luis Rojas",
      sentAt: hoursAgo(30 - 5 * number),
      ...fields,
    });
  };
  const received = { receivedByUserId: "boss", receivedByUserName: "Elena Rojas" };

  return [
    transfer(1, [main, branch], { status: "RECIBIDO", ...received, receivedAt: hoursAgo(23) }),
    transfer(2, [main, branch], {
      status: "DISCREPANCIA",
      items: [{ ...bread, quantityReceived: 36 }],
      ...received,
      receivedAt: hoursAgo(18),
      destinationNotes: "Una bolsa llegó abierta.",
    }),
    transfer(3, [main, branch], {
      status: "CANCELADO",
      cancelledAt: hoursAgo(14),
      destinationNotes: "Despacho anulado por Luis Rojas",
    }),
    transfer(4, [main, branch], {}),
    transfer(5, [branch, main], {
      originNotes: "Van en la camioneta de las 6.",
      items: [
        testTransferItem({
          ...{ productId: "branch-product-00001", productName: "Ciabatta", category: "Panes" },
          ...{ barcode: "20000001", quantitySent: 24, costPrice: 0.31 },
          ...{ packagingName: "Bolsa", unitsPerPackage: 10 },
        }),
        testTransferItem({
          ...{ productId: soldAtBranch.id, productName: soldAtBranch.name, quantitySent: 6 },
          ...{ category: soldAtBranch.category, costPrice: soldAtBranch.costPrice },
        }),
        testTransferItem({
          ...{ productId: "branch-product-00009", productName: "Arroz extra x 5", unit: "BOLSA" },
          ...{ category: "Abarrotes", barcode: "20000009", quantitySent: 4, costPrice: 21.5 },
        }),
      ],
    }),
  ];
}
