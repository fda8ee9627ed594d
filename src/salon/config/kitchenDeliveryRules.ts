import type { Tenant } from "#core/db/records/tenant";

/** How an order reaches those who prepare it. */
export type KitchenDelivery = NonNullable<Tenant["kitchenDelivery"]>;

type Store = Pick<Tenant, "kitchenDelivery" | "sendsToKitchen"> | null | undefined;

export const kitchenDeliveryMode = (store: Store): KitchenDelivery =>
  store?.kitchenDelivery ?? (store?.sendsToKitchen === false ? "CASH_PRINTER" : "SCREEN");

/** Each kitchen is told its own part. */
export const usesKitchenStations = (store: Store): boolean =>
  kitchenDeliveryMode(store) !== "CASH_PRINTER";

export const printsAtOnce = (store: Store): boolean =>
  kitchenDeliveryMode(store) === "KITCHEN_PRINTER";

/** Older versions read only the second field. */
export const kitchenDeliveryPatch = (mode: KitchenDelivery) => ({
  kitchenDelivery: mode,
  sendsToKitchen: mode !== "CASH_PRINTER",
});

export const kitchenDeliveryOptions = [
  {
    value: "SCREEN",
    label: "Pantalla de cocina",
    detail: "El pedido sale en la pantalla de cada cocina.",
  },
  {
    value: "KITCHEN_PRINTER",
    label: "Ticketera en la cocina",
    detail:
      "La comanda sale al instante en la impresora de red de cada cocina. Imprime desde la app de escritorio o Android.",
  },
  {
    value: "CASH_PRINTER",
    label: "Ticketera de la caja",
    detail: "La comanda sale en la impresora de este equipo y alguien la lleva a cocina.",
  },
] as const;
