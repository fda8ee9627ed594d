import type { ServiceAccessory, ServiceOrder } from "#core/db/records/serviceOrder";

/** In the order of the forms. */
export const accessoryLabels: Readonly<Record<ServiceAccessory, string>> = {
  CARGADOR: "Cargador",
  FUNDA: "Funda",
  CHIP: "Chip",
  MEMORIA: "Memoria",
  OTRO: "Otro",
};

/** Everything that was left with the device; empty when nothing was. */
export const accessoriesText = ({
  accessories,
  accessoriesNote,
}: Pick<ServiceOrder, "accessories" | "accessoriesNote">): string =>
  [...accessories.map((accessory) => accessoryLabels[accessory]), accessoriesNote]
    .filter(Boolean)
    .join(", ");
