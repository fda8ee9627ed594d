/*
 * Makes up the repairs that are over, as plain descriptions that other code turns into orders and
 * sales. Ordinary repairs are drawn from a list of jobs and spread evenly over the working days;
 * special ones are written out by hand to cover warranty, credit, deposits, outside parts,
 * cancellation and abandonment. Both take their dates from workshopDays, because money moves only
 * on days when a shift is played.
 */
import type { RepairShopPeople } from "#admin/demo/repairShop/repairsInShop";
import { findNamed, labour, outsidePart, workFrom } from "#admin/demo/repairShop/shopWork";
import type { Repair } from "#admin/demo/repairShop/tellRepair";
import { addDays, dayRange, weekdayOf } from "#core/calendar";
import type { Soles } from "#core/db/money/cents";
import type { Customer } from "#core/db/records/customer";
import type { IsoTime } from "#core/db/records/ids";
import type { User } from "#core/db/records/user";
import { SeededRandom } from "../past/seededRandom";
import { limaMoment } from "../past/storePast";

/** How a repair ended that is over. */
export type RepairEnding =
  | { readonly how: "PAID"; readonly at: IsoTime; readonly by: "CASH" | "YAPE" | "CARD" | "CREDIT" }
  /** There was nothing to pay. */
  | { readonly how: "HANDED_OVER"; readonly at: IsoTime }
  | { readonly how: "CANCELLED"; readonly at: IsoTime; readonly reason: string }
  | { readonly how: "ABANDONED"; readonly at: IsoTime };

/**
 * The presence of an ending is what tells a finished repair from one still in the shop when the
 * days are played.
 */
export interface PastRepair extends Repair {
  /**
   * Its date must be one of the workshop days, or no shift will ever carry it out.
   */
  readonly ending: RepairEnding;
  /** What the customer left before, by Yape. */
  readonly deposit?: { readonly at: IsoTime; readonly amount: Soles };
  /** When a part from outside was bought with cash from the drawer. */
  readonly boughtAt?: IsoTime;
}

/** Three months ago. */
export const firstDay = (today: string): string => addDays(today, -92);

/** On which the workshop was open. */
export const workshopDays = (today: string): string[] =>
  dayRange(firstDay(today), addDays(today, -1)).filter((day) => weekdayOf(day) !== 0);

/** The repairs that are over: some sixty that went as they should, and all that can happen besides. */
export function pastRepairs(people: RepairShopPeople, today: string): PastRepair[] {
  // The two groups are simply joined; sorting by intake happens when the orders are numbered.
  return [...ordinaryRepairs(people, today), ...specialRepairs(people, today)];
}

/**
 * A job can combine a service, free labour and a part. Service and part are names looked up among
 * the shop's products, so renaming a product means changing it here too.
 */
interface Job {
  readonly device: Repair["device"];
  readonly reportedFault: string;
  readonly service?: string;
  /**
   * For work with no service of its own in the product list, which therefore brings its own
   * description and price.
   */
  readonly labour?: readonly [description: string, price: Soles];
  readonly part?: string;
}

/**
 * The constant type keeps "CELULAR" a literal instead of any string, as the device type requires.
 */
const phone = (brand: string, model: string) => ({ type: "CELULAR", brand, model }) as const;
const laptop = (brand: string, model: string) => ({ type: "LAPTOP", brand, model }) as const;

/**
 * Jobs are drawn with repetition, so a job may occur many times in the three months or not at all.
 */
const jobs: readonly Job[] = [
  {
    device: phone("Xiaomi", "Redmi Note 12"),
    reportedFault: "Pantalla rota",
    service: "Cambio de pantalla",
    part: "Pantalla Redmi Note 12",
  },
  {
    device: phone("Samsung", "A54"),
    reportedFault: "La pantalla parpadea",
    service: "Cambio de pantalla",
    part: "Pantalla Samsung A54",
  },
  {
    device: phone("Apple", "iPhone 11"),
    reportedFault: "Se cayó: no responde al tacto",
    service: "Cambio de pantalla",
    part: "Pantalla iPhone 11",
  },
  {
    device: phone("Samsung", "A32"),
    reportedFault: "Se apaga con la mitad de la carga",
    service: "Cambio de batería",
    part: "Batería Samsung A32",
  },
  {
    device: phone("Motorola", "G23"),
    reportedFault: "No carga",
    labour: ["Cambio de conector", 40],
    part: "Conector de carga USB-C",
  },
  {
    device: laptop("HP", "Pavilion 14"),
    reportedFault: "Se calienta y hace ruido",
    service: "Limpieza de laptop",
  },
  {
    device: laptop("Lenovo", "IdeaPad 3"),
    reportedFault: "Demora en abrir",
    service: "Formateo e instalación",
    part: "Disco SSD 480 GB",
  },
  {
    device: laptop("Acer", "Aspire 5"),
    reportedFault: "Se cuelga con varios programas",
    labour: ["Cambio de memoria", 30],
    part: "Memoria RAM 8 GB",
  },
  {
    device: { type: "TABLET", brand: "Samsung", model: "Tab A8" },
    reportedFault: "El cable no entra bien",
    labour: ["Cambio de conector", 45],
    part: "Conector de carga USB-C",
  },
];

const extras = ["Mica de vidrio", "Funda transparente", "Cargador 20 W"] as const;
/**
 * Together with nine special repairs that are handed over this gives 61 deliveries, just above the
 * 60 that the test asks for.
 */
const ordinaryCount = 52;

/** One after the other, from the first day to last week. */
function ordinaryRepairs(people: RepairShopPeople, today: string): PastRepair[] {
  const days = workshopDays(today);
  // The seed holds the date, so the same day gives the same repairs. All draws share this one
  // generator, and adding or moving one changes every repair after it.
  const random = new SeededRandom(`repairs ${today}`);
  const work = workFrom(people.products);
  // Fields are evaluated from top to bottom, which fixes the order of the draws. In the payment
  // list CASH and YAPE stand twice and CARD once, which makes them more likely.
  return Array.from({ length: ordinaryCount }, (_, index): PastRepair => {
    // Spreads the intakes evenly. With 79 working days, index 0 falls on day 0, index 26 on day 37
    // and index 51 on day 72. The five days held back leave room for the repair to finish, at the
    // latest on day 76 of 0 to 78.
    const first = Math.floor((index / ordinaryCount) * (days.length - 5));
    // At least one working day later, so a repair is never ready before its work began, half an
    // hour after intake.
    const last = first + random.whole(1, 4);
    // Hours may be fractions: 9.5 becomes minute 570, and 18.5 becomes minute 1110.
    const moment = (place: number, opens: number, closes: number) =>
      limaMoment(days[place] ?? "", random.whole(opens * 60, closes * 60), random.whole(0, 59));
    const receivedAt = moment(first, 9.5, 16);
    // Ready by noon at the latest, while payment starts at 12:30 on the same day. The gap keeps
    // the two in order whatever is drawn.
    const readyAt = moment(last, 9.5, 12);
    const job = random.pick(jobs) as Job;
    // About one customer in four also takes an accessory. It is looked up like a part and then
    // marked as a product, so it isn't counted as something built in.
    const extra = random.chance(0.25) ? random.pick(extras) : undefined;
    return {
      customer: random.pick(people.customers) as Customer,
      technician: random.pick(people.technicians) as User,
      device: job.device,
      reportedFault: job.reportedFault,
      intakeChecks: ["ENCIENDE"],
      warrantyDays: 30,
      receivedAt,
      work: [
        ...(job.service ? [work.service(job.service)] : []),
        ...(job.labour ? [labour(...job.labour)] : []),
        ...(job.part ? [work.part(job.part)] : []),
        ...(extra ? [{ ...work.part(extra), kind: "PRODUCT" as const }] : []),
      ],
      course: [
        ["EN_REPARACION", new Date(Date.parse(receivedAt) + 1_800_000).toISOString()],
        ["LISTO", readyAt],
      ],
      ending: {
        how: "PAID",
        at: moment(last, 12.5, 18.5),
        by: random.pick(["CASH", "CASH", "YAPE", "YAPE", "CARD"]),
      },
    };
  });
}

/**
 * The written cases, each with an outcome that the ordinary repairs never have or a date that must
 * be certain. Counts in the test depend on them, so adding or removing one usually means adjusting
 * it.
 */
function specialRepairs(people: RepairShopPeople, today: string): PastRepair[] {
  // Taken by position, so the caller's order decides who does which repair. With fewer than two
  // technicians nothing is built.
  const [joel, bruno] = people.technicians;
  if (!joel || !bruno) throw new Error("The demo workshop needs two technicians.");
  const days = workshopDays(today);
  const { service, part } = workFrom(people.products);
  const customer = (name: string) => findNamed(people.customers, name);
  /** A working day that many days ago, or the next one. */
  const on = (daysAgo: number, hour: number): IsoTime => {
    // Dates as year-month-day text compare in time order, so the first day not before the wanted
    // one is found. For July 1, 2026, ten days ago is Sunday June 21 and gives June 22. Two counts
    // can meet on one day, as 17 and 16 do on June 15, and then only the hours separate them.
    // Anything before the first workshop day lands on that day.
    const day = addDays(today, -daysAgo);
    // The list ends yesterday, so a working day must lie between the wanted day and yesterday. The
    // smallest count in use is 6, which leaves enough room.
    return limaMoment(days.find((one) => one >= day) ?? "", hour * 60);
  };
  // Work starts at 12:00 and ends at 10:00 on a later day. Intakes before noon and endings from
  // noon on fit around it.
  const repaired = (from: number, to: number): Repair["course"] => [
    ["EN_REPARACION", on(from, 12)],
    ["LISTO", on(to, 10)],
  ];
  const tablet = { type: "TABLET", brand: "Huawei", model: "MatePad SE" } as const;

  // Kept in a constant because it is used twice: as a repair of its own and as the origin of the
  // one that came back. Its 60 days of warranty cover the return, about 16 days after delivery.
  const lasting: PastRepair = {
    customer: customer("Fabiola Reyes"),
    technician: joel,
    device: tablet,
    reportedFault: "No carga",
    warrantyDays: 60,
    receivedAt: on(33, 11),
    work: [labour("Cambio de conector", 45), part("Conector de carga USB-C")],
    course: repaired(33, 30),
    ending: { how: "PAID", at: on(30, 17), by: "YAPE" },
  };
  // The second entry copies customer, device and warranty from the first and replaces the rest;
  // its labour costs 0, so it is handed over without a sale. The deposit falls half an hour after
  // intake and is smaller than the bill, so a debt remains. The abandoned watch came in 104 days
  // ago, before the first workshop day, and so gets its early dates directly: the day search would
  // move both to the first day. Only its ending needs a day with a shift.
  return [
    lasting,
    {
      ...lasting,
      origin: lasting,
      reportedFault: "Otra vez no carga si se mueve el cable",
      receivedAt: on(14, 11),
      work: [labour("Garantía: Cambio de conector", 0)],
      course: repaired(14, 12),
      ending: { how: "HANDED_OVER", at: on(12, 16) },
    },
    {
      customer: customer("Milena Torres"),
      technician: joel,
      device: phone("Samsung", "A54"),
      reportedFault: "Pantalla rota",
      warrantyDays: 30,
      receivedAt: on(13, 10),
      work: [service("Cambio de pantalla"), part("Pantalla Samsung A54")],
      course: repaired(13, 10),
      ending: { how: "PAID", at: on(10, 15), by: "CASH" },
    },
    {
      customer: customer("Wilmer Chávez"),
      technician: bruno,
      device: laptop("Asus", "X515"),
      reportedFault: "No enciende desde que se derramó café",
      receivedAt: on(47, 10),
      work: [labour("Revisión del equipo", 20)],
      course: [
        ["EN_DIAGNOSTICO", on(47, 12)],
        ["NO_REPARADO", on(45, 12)],
      ],
      ending: { how: "PAID", at: on(44, 16), by: "CASH" },
    },
    // On credit, the second one after leaving money on account.
    {
      customer: customer("Comercial Andes Sur S.A.C."),
      technician: bruno,
      device: laptop("Dell", "Vostro 3400"),
      reportedFault: "Muy lenta",
      warrantyDays: 90,
      receivedAt: on(27, 10),
      work: [service("Formateo e instalación"), part("Memoria RAM 8 GB")],
      course: repaired(27, 24),
      ending: { how: "PAID", at: on(24, 12), by: "CREDIT" },
    },
    {
      customer: customer("Óscar Linares"),
      technician: joel,
      device: phone("Apple", "iPhone 11"),
      reportedFault: "Pantalla rota",
      warrantyDays: 90,
      receivedAt: on(22, 10),
      work: [service("Cambio de pantalla"), part("Pantalla iPhone 11")],
      course: repaired(22, 19),
      deposit: { at: on(22, 10.5), amount: 150 },
      ending: { how: "PAID", at: on(19, 17), by: "CREDIT" },
    },
    {
      customer: customer("Milena Torres"),
      technician: joel,
      device: phone("Xiaomi", "Redmi 10"),
      reportedFault: "No se escucha en las llamadas",
      warrantyDays: 60,
      receivedAt: on(9, 10),
      work: [labour("Cambio de auricular", 55)],
      course: repaired(9, 6),
      ending: { how: "PAID", at: on(6, 13), by: "CREDIT" },
    },
    // Parts from the shop down the street: from the drawer, and by Yape.
    {
      customer: customer("Raúl Cisneros"),
      technician: bruno,
      device: { type: "CONSOLA", brand: "Sony", model: "PlayStation 4" },
      reportedFault: "No lee discos",
      warrantyDays: 60,
      receivedAt: on(18, 10),
      work: [
        labour("Cambio de lector", 60),
        outsidePart("Lector de discos", 130, 85, "CASH_DRAWER"),
      ],
      course: repaired(18, 16),
      boughtAt: on(17, 12),
      ending: { how: "PAID", at: on(16, 18), by: "CARD" },
    },
    {
      customer: customer("Gladys Poma"),
      technician: joel,
      device: phone("Huawei", "P30 Lite"),
      reportedFault: "La batería se infló",
      warrantyDays: 60,
      receivedAt: on(37, 10),
      work: [service("Cambio de batería"), outsidePart("Batería P30 Lite", 75, 42, "DIGITAL")],
      course: repaired(37, 35),
      ending: { how: "PAID", at: on(35, 16), by: "YAPE" },
    },
    {
      customer: customer("Nora Villegas"),
      technician: joel,
      device: phone("Motorola", "E20"),
      reportedFault: "Pantalla rota",
      receivedAt: on(51, 10),
      work: [labour("Cambio de pantalla", 60)],
      course: [],
      ending: { how: "CANCELLED", at: on(50, 11), reason: "Prefiere comprar otro" },
    },
    {
      customer: customer("Wilmer Chávez"),
      technician: bruno,
      device: { type: "COMPUTADORA" },
      reportedFault: "Hace ruido",
      receivedAt: on(29, 15),
      work: [],
      course: [["EN_DIAGNOSTICO", on(28, 11)]],
      ending: { how: "CANCELLED", at: on(27, 17), reason: "No aceptó el presupuesto" },
    },
    {
      customer: customer("Nora Villegas"),
      technician: bruno,
      device: { type: "RELOJ", brand: "Xiaomi", model: "Mi Band 5" },
      reportedFault: "No carga",
      receivedAt: limaMoment(addDays(today, -104), 11 * 60),
      work: [labour("Limpieza de contactos", 15)],
      course: [["LISTO", limaMoment(addDays(today, -102), 11 * 60)]],
      ending: { how: "ABANDONED", at: on(8, 18) },
    },
  ];
}
