/*
 * Builds customer records for the demo stores from short entries keyed by store id. An entry holds
 * what is particular to a customer, and customerRecord adds zero credit and balance where none is
 * given, plus id, store and timestamps. demoDebtors starts from the first bakery's list, sets the
 * credit limits by name and appends one customer who already owes money. A store without an entry
 * has no customers.
 */
import type { Customer } from "#core/db/records/customer";
import { generateUuid } from "#core/uuid";
import { demoBakeryId, demoBranchId } from "./demoStoreIds";

/** The customers of a demo store. All names and numbers are made up. */
export const demoCustomers = (storeId: Customer["tenantId"]): Customer[] =>
  (customers[storeId] ?? []).map((customer) => customerRecord(storeId, customer));

/** The first bakery's customers, who may buy on credit, and one whose debt comes from the notebook of before. */
export const demoDebtors = (): Customer[] => [
  ...demoCustomers(demoBakeryId).map((customer) => ({
    ...customer,
    creditLimit: creditLimits[customer.name] ?? 0,
  })),
  customerRecord(demoBakeryId, {
    name: "Eusebio Paucar",
    customerType: "RETAIL",
    notes: "Su deuda viene del cuaderno",
    creditLimit: 80,
    currentBalance: 60,
  }),
];

/**
 * Keys must match the names in the first bakery's list letter for letter. A customer renamed there
 * but not here would fall back to a limit of 0.
 */
const creditLimits: Readonly<Record<string, number>> = {
  "Bodega Santa Rosita": 200,
  "Cafetería El Rincón S.A.C.": 100,
  "Restaurante Mi Sazón E.I.R.L.": 150,
  "Carmen Huamán": 50,
};

function customerRecord(tenantId: Customer["tenantId"], customer: DemoCustomer): Customer {
  const now = new Date().toISOString();
  // Order decides who wins. The zeros come before the entry, so it can replace them: the hardware
  // store's first customer keeps a limit of 2500 and a balance of 450. Id, store and timestamps
  // come after it, so an entry can't override them.
  return {
    creditLimit: 0,
    currentBalance: 0,
    ...customer,
    id: generateUuid(),
    tenantId,
    createdAt: now,
    updatedAt: now,
  };
}

/**
 * Name and type are required, and other fields may be given as an entry needs them.
 */
type DemoCustomer = Partial<Customer> & Pick<Customer, "name" | "customerType">;

/**
 * Takes the type first and returns a maker for that type. The four texts that follow are
 * positional and all strings, so a document number and a phone in the wrong order would still
 * compile.
 */
const customerOf =
  (customerType: Customer["customerType"]) =>
  (name: string, documentNumber: string, phone: string, notes: string): DemoCustomer => ({
    name,
    customerType,
    documentNumber,
    phone,
    notes,
  });
const wholesale = customerOf("WHOLESALE");
const retail = customerOf("RETAIL");

/**
 * The hardware store's two wholesale customers spread the maker's result to add a limit and an
 * opening balance, both balances being within their limits.
 */
const customers: Readonly<Record<string, readonly DemoCustomer[]>> = {
  [demoBakeryId]: [
    wholesale("Bodega Santa Rosita", "10000000014", "900000101", "Recoge 80 panes cada mañana"),
    wholesale("Cafetería El Rincón S.A.C.", "20000000052", "900000102", "Pide factura"),
    wholesale("Restaurante Mi Sazón E.I.R.L.", "20000000061", "900000103", "Baguettes los viernes"),
    retail("Carmen Huamán", "99000001", "900000104", "Torta de cumpleaños en agosto"),
  ],
  [demoBranchId]: [
    wholesale("Colegio Los Jazmines S.A.C.", "20000000117", "900000111", "Loncheras, pide factura"),
    retail("Héctor Valdivia", "99000011", "900000112", "Un café cada mañana"),
  ],
  "tenant-demo-002": [
    wholesale("Bodega Los Andes", "10000000022", "900000201", "Pan de yema, 50 unidades"),
    wholesale("Hostal Misti Azul S.A.C.", "20000000079", "900000202", "Desayunos para 20 personas"),
    retail("Julio Mamani", "99000002", "900000203", "Paga con Yape"),
  ],
  "tenant-demo-003": [
    wholesale("Eventos Marinera S.A.C.", "20000000087", "900000301", "Tortas por encargo"),
    wholesale("Cafetería La Huaca", "10000000031", "900000302", "Alfajores los lunes"),
    retail("Lucía Benites", "99000003", "900000303", "Sin nueces"),
  ],
  "tenant-demo-ferreteria": [
    {
      ...wholesale("Constructora Pirca S.A.C.", "20000000095", "900000401", "Entrega en obra"),
      creditLimit: 2500,
      currentBalance: 450,
    },
    {
      ...wholesale("Obras del Sur E.I.R.L.", "20000000109", "900000402", "Paga a fin de mes"),
      creditLimit: 10_000,
      currentBalance: 1200,
    },
    retail("Óscar Paredes", "99000004", "900000403", "Gasfitero"),
  ],
};
