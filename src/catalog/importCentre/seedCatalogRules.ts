import type { CatalogPackId } from "#catalog/packs/catalogPackRules";
import type { Product } from "#core/db/records/product";
import type { BusinessType } from "#core/db/records/tenant";

/** A line of business for which products are ready. */
export type CatalogType =
  | "RETAIL"
  | "BAKERY"
  | "HARDWARE"
  | "AUTO"
  | "GENERAL"
  | "LIQUOR"
  | "PHARMACY"
  | "TECH"
  | "RESTAURANT"
  | "CAFE"
  | "BOOKSTORE";

interface SeedCatalog {
  readonly label: string;
  readonly description: string;
  /** Where its products come from; null for the one that comes with the application. */
  readonly pack: CatalogPackId | null;
}

/** In the order in which they are offered. */
export const seedCatalogs: Readonly<Record<CatalogType, SeedCatalog>> = {
  RETAIL: {
    label: "Bodega & Minimarket",
    description: "Gaseosas, abarrotes, lacteos, snacks, limpieza y frescos.",
    pack: "PE_RETAIL",
  },
  BAKERY: {
    label: "Panaderia & Pasteleria",
    description:
      "Pan frances, ciabatta, yema, empanadas, bocaditos, tortas y postres (27 productos).",
    pack: null,
  },
  HARDWARE: {
    label: "Ferreteria & Construccion",
    description:
      "Cemento, tubos PVC, cables, clavos, herramientas y discos de corte (100 productos).",
    pack: "PE_HARDWARE",
  },
  AUTO: {
    label: "Mecanica & Autopartes",
    description:
      "Aceites, filtros, frenos, baterias, bujias, refrigerantes y taller automotriz (55 productos).",
    pack: "PE_AUTO",
  },
  GENERAL: {
    label: "Seguridad & Multirubro",
    description:
      "Camaras de seguridad CCTV y WiFi, DVR/NVR, alarmas, energia y articulos generales (45 productos).",
    pack: "PE_GENERAL",
  },
  LIQUOR: {
    label: "Licoreria",
    description: "Cervezas, licores, vinos y piqueos.",
    pack: "PE_LIQUOR",
  },
  PHARMACY: {
    label: "Farmacia",
    description: "Medicamentos de venta libre y cuidado personal.",
    pack: "PE_PHARMACY",
  },
  TECH: {
    label: "Tecnologia",
    description:
      "Accesorios de celular y computo, audio y almacenamiento, con precios de referencia.",
    pack: "PE_TECH",
  },
  RESTAURANT: {
    label: "Restaurante",
    description: "Entradas, platos de fondo, bebidas y postres, con precios de referencia.",
    pack: "PE_RESTAURANT",
  },
  CAFE: {
    label: "Cafeteria",
    description: "Cafes, bebidas, sandwiches y pasteleria, con precios de referencia.",
    pack: "PE_CAFE",
  },
  BOOKSTORE: {
    label: "Libreria",
    description: "Utiles escolares, papeleria y oficina, con precios de referencia.",
    pack: "PE_BOOKSTORE",
  },
};

const typeOfBusiness: Readonly<Record<BusinessType, CatalogType>> = {
  PANADERIA: "BAKERY",
  FERRETERIA: "HARDWARE",
  BODEGA: "RETAIL",
  CAFETERIA: "CAFE",
  RESTAURANTE: "RESTAURANT",
  FARMACIA: "PHARMACY",
  LIBRERIA: "BOOKSTORE",
  TECNOLOGIA: "TECH",
  MECANICA: "AUTO",
  GENERAL: "GENERAL",
};

/** A business type that this version doesn't know counts as a grocery. */
export const catalogTypeFor = (type: BusinessType = "PANADERIA"): CatalogType =>
  typeOfBusiness[type] ?? "RETAIL";

/** The categories in the order in which they come, each with the number of its products. */
export function countByCategory(products: readonly Product[]): [category: string, count: number][] {
  const counts = new Map<string, number>();
  for (const { category } of products) counts.set(category, (counts.get(category) ?? 0) + 1);
  return [...counts];
}

/** What came of an import. */
export function importResultMessage(result: {
  readonly imported: number;
  readonly completed: number;
  readonly skipped: number;
}): string {
  const { imported, completed, skipped } = result;
  const parts = [
    imported === 1 ? "1 producto importado" : `${imported} productos importados`,
    completed > 0 && `${completed} ya existian y se les agrego imagen, codigo, marca o proveedor`,
    skipped > 0 && `${skipped} ya existian o estaban repetidos y no se cambiaron`,
  ];
  return `${parts.filter(Boolean).join(". ")}.`;
}
