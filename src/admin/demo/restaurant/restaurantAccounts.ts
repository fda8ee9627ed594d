/*
 * Tells the open accounts as plain data, has serveAccount turn them into records and joins these
 * into one list per table of the database. The accounts are served one after the other, because
 * the kitchen's ticket numbers run on from one to the next. Dishes, sizes, tables and waiters are
 * only named here, so they must match the menu, the floor and the staff.
 */
import type { LineModifier } from "#core/db/records/salon";
import { type Account, type Evening, type ServedAccount, serveAccount } from "./serveAccount";

/** Six accounts as the evening stands: one is slow, one waits for its bill, one is taken away. */
export function restaurantAccounts(evening: Evening): ServedAccount {
  let ticketCount = 0;
  const served = accounts.map((account) => {
    // Tickets count from 1. If the first account makes one ticket, the second starts at 2; an
    // account that sends nothing makes none and uses up no number.
    const records = serveAccount(account, evening, ticketCount + 1);
    ticketCount += records.kitchenTickets.length;
    return records;
  });
  return {
    openOrders: served.flatMap(({ openOrders }) => openOrders),
    orderLines: served.flatMap(({ orderLines }) => orderLines),
    orderEvents: served.flatMap(({ orderEvents }) => orderEvents),
    kitchenTickets: served.flatMap(({ kitchenTickets }) => kitchenTickets),
  };
}

/**
 * An answer without a surcharge. The names used with it are those of the free options in
 * restaurantKitchens.
 */
const free = (name: string): LineModifier => ({ name, priceDeltaCents: 0 });

/**
 * Listed from the oldest to the newest, which also makes the ticket numbers follow the time. A
 * dish without a status was never sent: the bottles, whose category has no station, and the
 * Anticuchos at table 12, which were only just typed in. The party of 9 has its order on table 7
 * alone; the label tells the kitchen about both tables. The fried egg costs 250 cents on top of
 * its dish and is kept apart from the dish's own price.
 */
const accounts: readonly Account[] = [
  {
    table: 7,
    label: "Mesas 7 + 8",
    waiter: "demo-waiter-1",
    guests: 9,
    minutesAgo: 112,
    dishes: [
      { name: "Jalea Mixta", quantity: 2, status: "SERVED" },
      { name: "Lomo Saltado", quantity: 4, status: "SERVED" },
      { name: "Cerveza Rubia 620 ml", quantity: 6 },
      { name: "Suspiro Limeño", quantity: 3, status: "SERVED" },
    ],
  },
  {
    table: 10,
    waiter: "demo-waiter-2",
    guests: 2,
    minutesAgo: 74,
    dishes: [
      { name: "Ceviche Clásico", quantity: 1, size: "Fuente", status: "SERVED" },
      { name: "Pisco sour", quantity: 2, status: "SERVED" },
    ],
    hasAskedForBill: true,
  },
  {
    table: 5,
    waiter: "demo-waiter-1",
    guests: 5,
    minutesAgo: 38,
    dishes: [
      { name: "Causa Limeña", quantity: 2, status: "SERVED" },
      {
        name: "Churrasco a lo Pobre",
        quantity: 2,
        status: "READY",
        modifiers: [free("Término medio"), free("Chimichurri")],
      },
      { name: "Ají de Gallina", quantity: 1, status: "READY" },
      { name: "Chicha Morada (jarra)", quantity: 1, status: "SERVED" },
    ],
  },
  {
    table: 1,
    waiter: "demo-waiter-2",
    guests: 3,
    minutesAgo: 16,
    dishes: [
      {
        name: "Pollo a la Parrilla",
        quantity: 2,
        status: "PREPARING",
        modifiers: [free("Bien cocido"), free("Ají de la casa")],
      },
      {
        name: "Lomo Saltado",
        quantity: 1,
        status: "SENT",
        modifiers: [{ name: "Huevo frito", priceDeltaCents: 250 }],
        note: "Sin cebolla",
      },
      { name: "Limonada Frozen", quantity: 3, status: "SENT" },
    ],
  },
  {
    label: "Orden 1",
    waiter: "demo-restaurant-cashier",
    minutesAgo: 9,
    dishes: [
      { name: "Arroz Chaufa", quantity: 2, status: "SENT" },
      { name: "Gaseosa Dorada 500 ml", quantity: 2 },
    ],
  },
  {
    table: 12,
    waiter: "demo-waiter-1",
    guests: 4,
    minutesAgo: 3,
    dishes: [
      { name: "Anticuchos", quantity: 1, modifiers: [free("Tres cuartos")] },
      { name: "Agua sin Gas 625 ml", quantity: 2 },
    ],
  },
];
