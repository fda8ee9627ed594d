import type { Supplier } from "#core/db/records/supplier";
import { newSupplier, type SupplierInput } from "#purchasing/suppliers/supplierInputRules";
import { supplierIdFor, supplierMatchKey } from "#purchasing/suppliers/supplierMatchRules";
import type { DemoItem } from "./demoProduct";
import { demoBakeryId } from "./demoStoreIds";

/** Whom the demo bakery buys from. All names and numbers are made up. */
export const demoSuppliers = (): Supplier[] =>
  suppliers.map((supplier) =>
    newSupplier(idOf(supplier), demoBakeryId, supplier, new Date().toISOString()),
  );

const idOf = ({ legalName = "", ruc }: SupplierInput) =>
  supplierIdFor(demoBakeryId, supplierMatchKey(legalName, ruc));

const groceries: SupplierInput = {
  legalName: "DISTRIBUIDORA CERRO AZULADO S.A.C.",
  tradeName: "Cerro Azulado",
  ruc: "20000000141",
  contactName: "Wilmer Tafur",
  whatsapp: "900000503",
  email: "pedidos@cerroazulado.example",
  leadTimeDays: 1,
  orderEveryDays: 14,
  visitDays: [5],
  minimumOrderCents: 1_500,
  creditDays: 7,
};

const suppliers: readonly SupplierInput[] = [
  {
    legalName: "MOLINOS VALLE DORADO S.A.C.",
    tradeName: "Molinos Valle Dorado",
    ruc: "20000000125",
    contactName: "Gladys Poma",
    whatsapp: "900000501",
    email: "ventas@valledorado.example",
    address: "Av. Las Espigas 1450, Lima",
    leadTimeDays: 2,
    orderEveryDays: 14,
    visitDays: [2],
    minimumOrderCents: 3_000,
    creditDays: 15,
  },
  {
    legalName: "LACTEOS PAMPA VERDE E.I.R.L.",
    tradeName: "Lácteos Pampa Verde",
    ruc: "20000000133",
    contactName: "Edith Ccori",
    whatsapp: "900000502",
    leadTimeDays: 1,
    orderEveryDays: 14,
    visitDays: [2],
    minimumOrderCents: 4_000,
    notes: "Entrega antes de las 9:00, con cadena de frío",
  },
  groceries,
  {
    legalName: "INSUMOS EL BATAN S.A.C.",
    tradeName: "El Batán",
    ruc: "20000000150",
    contactName: "Raúl Melgar",
    whatsapp: "900000504",
    leadTimeDays: 3,
    orderEveryDays: 14,
    visitDays: [5],
    minimumOrderCents: 2_500,
  },
];

export const groceriesSupplierId = idOf(groceries);

/** What isn't made in house: some of it is nearly sold out, one thing wholly, and that has no cost either. */
export const boughtGoods: readonly DemoItem[] = [
  {
    name: "Arroz Extra 1 kg",
    category: "Abarrotes",
    price: 3.2,
    costPrice: 2,
    currentStock: 26,
    barcode: "7750001000037",
    supplierId: groceriesSupplierId,
    packagings: [
      { id: "caja-arroz", name: "Caja", unitsPerPackage: 12, price: 36, barcode: "7750001000044" },
    ],
  },
  {
    name: "Vela de Cumpleaños",
    category: "Velas",
    price: 1.5,
    costPrice: 0,
    currentStock: 0,
    barcode: "7750001000051",
  },
  {
    name: "Mermelada de Fresa 200 g",
    category: "Abarrotes",
    price: 6.5,
    costPrice: 4.2,
    currentStock: 4,
    barcode: "7750001000068",
  },
  {
    name: "Servilletas x 50",
    category: "Abarrotes",
    price: 2,
    costPrice: 1.2,
    currentStock: 2,
    barcode: "7750001000075",
  },
  {
    name: "Velas Numeradas",
    category: "Velas",
    price: 3,
    costPrice: 1.5,
    currentStock: 5,
    barcode: "7750001000082",
  },
];
