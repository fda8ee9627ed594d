import { limaDate } from "#core/calendar";
import type { Customer } from "#core/db/records/customer";
import type { IsoTime } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { User } from "#core/db/records/user";
import { findNamed, labour, outsidePart, workFrom } from "./shopWork";
import type { Repair } from "./tellRepair";

export interface RepairShopPeople {
  readonly customers: readonly Customer[];
  readonly technicians: readonly User[];
  readonly products: readonly Product[];
}

const hourMs = 3_600_000;

/**
 * What stands in the workshop today: something in each column of the board, a laptop that is urgent and late, a phone
 * that waits for a part which nobody has bought, and two devices that nobody picks up.
 */
export function repairsInShop(people: RepairShopPeople, now: IsoTime): Repair[] {
  const { customers, technicians, products } = people;
  const [joel, bruno] = technicians;
  const hoursAgo = (hours: number): IsoTime =>
    new Date(Date.parse(now) - hours * hourMs).toISOString();
  const daysAgo = (days: number) => hoursAgo(24 * days);
  const inDays = (days: number) => limaDate(daysAgo(-days));

  const customerOf = (name: string) => findNamed(customers, name);
  const { part, service } = workFrom(products);
  if (!joel || !bruno) throw new Error("The demo workshop needs two technicians.");

  return [
    {
      customer: customerOf("Nora Villegas"),
      technician: joel,
      device: { type: "RELOJ", brand: "Amazfit", model: "Bip 3", color: "Negro" },
      reportedFault: "Entró agua y no enciende",
      intakeChecks: ["SENALES_HUMEDAD"],
      receivedAt: daysAgo(101),
      work: [],
      course: [
        ["EN_DIAGNOSTICO", daysAgo(100)],
        ["NO_REPARADO", daysAgo(95)],
      ],
    },
    {
      customer: customerOf("Raúl Cisneros"),
      technician: bruno,
      device: { type: "CONSOLA", brand: "Nintendo", model: "Switch", color: "Gris" },
      reportedFault: "El mando izquierdo se mueve solo",
      accessories: ["CARGADOR"],
      intakeChecks: ["ENCIENDE"],
      warrantyDays: 30,
      receivedAt: daysAgo(39),
      work: [labour("Cambio de palanca", 45)],
      course: [
        ["EN_REPARACION", daysAgo(38)],
        ["LISTO", daysAgo(35)],
      ],
    },
    {
      customer: customerOf("Comercial Andes Sur S.A.C."),
      technician: bruno,
      device: { type: "LAPTOP", brand: "Lenovo", model: "IdeaPad 3", color: "Plateado" },
      reportedFault: "Se apaga sola. La necesitan para la caja de su tienda",
      accessories: ["CARGADOR", "OTRO"],
      accessoriesNote: "Maletín",
      intakeChecks: ["ENCIENDE", "CARCASA_GOLPEADA"],
      urgent: true,
      promisedAt: inDays(-1),
      receivedAt: daysAgo(4),
      work: [labour("Revisión del equipo", 20)],
      course: [["EN_DIAGNOSTICO", daysAgo(3)]],
    },
    {
      customer: customerOf("Gladys Poma"),
      technician: joel,
      device: { type: "CELULAR", brand: "Apple", model: "iPhone 11", color: "Blanco" },
      reportedFault: "La batería dura una hora",
      intakeChecks: ["ENCIENDE", "PANTALLA_RAYADA"],
      promisedAt: inDays(2),
      warrantyDays: 90,
      receivedAt: daysAgo(3),
      work: [
        service("Cambio de batería"),
        outsidePart("Batería iPhone 11, de la galería", 110, 65, "PENDING"),
      ],
      course: [
        ["EN_DIAGNOSTICO", daysAgo(2.9)],
        ["ESPERANDO_REPUESTO", daysAgo(2)],
      ],
    },
    {
      customer: customerOf("Wilmer Chávez"),
      technician: joel,
      device: { type: "LAPTOP", brand: "HP", model: "Pavilion 14" },
      reportedFault: "Muy lenta, demora diez minutos en abrir",
      accessories: ["CARGADOR"],
      intakeChecks: ["ENCIENDE"],
      promisedAt: inDays(1),
      warrantyDays: 90,
      notes: "Quiere conservar sus fotos: copia antes de formatear",
      receivedAt: daysAgo(2),
      work: [service("Formateo e instalación"), part("Disco SSD 480 GB")],
      course: [["EN_REPARACION", daysAgo(1)]],
    },
    {
      customer: customerOf("Milena Torres"),
      technician: bruno,
      device: { type: "CELULAR", brand: "Xiaomi", model: "Redmi Note 12", color: "Azul" },
      reportedFault: "Se cayó y la pantalla se quebró",
      intakeChecks: ["ENCIENDE", "PANTALLA_ROTA"],
      promisedAt: inDays(0),
      warrantyDays: 90,
      receivedAt: daysAgo(1.2),
      work: [service("Cambio de pantalla"), part("Pantalla Redmi Note 12")],
      course: [["EN_REPARACION", daysAgo(1)]],
    },
    {
      customer: customerOf("Óscar Linares"),
      technician: joel,
      device: { type: "CELULAR", brand: "Samsung", model: "A32", color: "Negro" },
      reportedFault: "No carga si no se mueve el cable",
      intakeChecks: ["ENCIENDE", "NO_CARGA"],
      warrantyDays: 60,
      receivedAt: daysAgo(2),
      work: [labour("Cambio de conector", 40), part("Conector de carga USB-C")],
      course: [
        ["EN_REPARACION", daysAgo(1.5)],
        ["LISTO", hoursAgo(20)],
      ],
    },
    {
      customer: customerOf("Fabiola Reyes"),
      technician: joel,
      device: {
        type: "CELULAR",
        brand: "Samsung",
        model: "A54",
        color: "Violeta",
        imei: "356789012345678",
      },
      reportedFault: "La mitad de abajo de la pantalla no responde",
      accessories: ["FUNDA", "CHIP"],
      intakeChecks: ["ENCIENDE", "PANTALLA_RAYADA"],
      promisedAt: inDays(2),
      warrantyDays: 90,
      receivedAt: hoursAgo(3),
      work: [service("Cambio de pantalla"), part("Pantalla Samsung A54")],
      course: [],
    },
    {
      customer: customerOf("Milena Torres"),
      technician: bruno,
      device: { type: "TABLET", brand: "Lenovo", model: "Tab M10" },
      reportedFault: "No pasa del logo",
      accessories: ["CARGADOR"],
      receivedAt: hoursAgo(1),
      work: [],
      course: [],
    },
  ];
}
