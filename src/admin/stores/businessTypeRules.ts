import type { BusinessType } from "#core/db/records/tenant";

/** The lines of business, in the order in which a list offers them. */
export const businessTypes: readonly { readonly code: BusinessType; readonly label: string }[] = [
  { code: "PANADERIA", label: "Panadería y pastelería" },
  { code: "BODEGA", label: "Bodega o minimarket" },
  { code: "FERRETERIA", label: "Ferretería" },
  { code: "CAFETERIA", label: "Cafetería" },
  { code: "RESTAURANTE", label: "Restaurante" },
  { code: "FARMACIA", label: "Farmacia o botica" },
  { code: "LIBRERIA", label: "Librería y útiles escolares" },
  { code: "TECNOLOGIA", label: "Tecnología y accesorios" },
  { code: "MECANICA", label: "Mecánica y autopartes" },
  { code: "GENERAL", label: "Comercio general" },
];

/** Also a store that never said what it sells: its settings make it one when they are saved. */
export const isBakery = (type: BusinessType | undefined): boolean =>
  type === undefined || type === "PANADERIA";
