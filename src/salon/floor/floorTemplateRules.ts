/*
 * Turns a ready-made floor description into area and table records for one store. A template lists
 * areas with groups of equal tables; instantiation expands the groups, numbers the tables and sets
 * them out in rows. It only builds and returns the records, so storing them is up to the caller,
 * who also supplies the time and the id source.
 */
import type { IsoTime } from "#core/db/records/ids";
import type { DiningArea, DiningTable, TableShape } from "#core/db/records/salon";
import type { Scope } from "#core/db/scopeRules";
import { defaultTableLabel } from "./floorPieceRules";
import { defaultTableSize } from "./floorPlanRules";

interface TableGroup {
  readonly count: number;
  readonly shape: TableShape;
  readonly seats: number;
}

export interface FloorTemplate {
  readonly id: string;
  readonly name: string;
  readonly areas: readonly { readonly name: string; readonly tables: readonly TableGroup[] }[];
}

const group = (count: number, shape: TableShape, seats: number): TableGroup => ({
  count,
  shape,
  seats,
});

/** Ready-made floors to begin with. */
export const floorTemplates: readonly FloorTemplate[] = [
  {
    id: "CAFETERIA_8",
    name: "Cafetería",
    areas: [{ name: "Salón", tables: [group(4, "ROUND", 2), group(4, "SQUARE", 4)] }],
  },
  {
    id: "RESTAURANTE_2_PISOS",
    name: "Restaurante de dos pisos",
    areas: [
      { name: "Primer piso", tables: [group(6, "SQUARE", 4), group(2, "RECT", 6)] },
      {
        name: "Segundo piso",
        tables: [group(2, "ROUND", 2), group(4, "SQUARE", 4), group(2, "RECT", 8)],
      },
    ],
  },
  {
    id: "BAR_BARRA",
    name: "Bar con barra",
    areas: [
      { name: "Barra", tables: [group(2, "BAR", 6)] },
      { name: "Salón", tables: [group(6, "ROUND", 4), group(2, "BENCH", 6)] },
    ],
  },
  {
    id: "POLLERIA_20",
    name: "Pollería",
    areas: [
      {
        name: "Salón",
        tables: [group(12, "SQUARE", 4), group(6, "RECT", 6), group(2, "RECT", 8)],
      },
    ],
  },
];

/** "16 mesas en 2 zonas" */
export function templateSummary({ areas }: FloorTemplate): string {
  // Adds the table counts over the areas: RESTAURANTE_2_PISOS has 6 + 2 and 2 + 4 + 2, which reads
  // "16 mesas en 2 zonas".
  const tables = areas.flatMap((area) => area.tables).reduce((sum, { count }) => sum + count, 0);
  return `${tables} mesas en ${areas.length} ${areas.length === 1 ? "zona" : "zonas"}`;
}

const tablesInRow = 4;
/**
 * Wider than the widest default table, the BAR with 4 units, so neighbours keep a gap of at least
 * one unit.
 */
const tableDistance = 5;

/**
 * Throws for an unknown template or a blank scope before it creates any id. newId must give a
 * fresh value on each call, as areas and tables both draw from it.
 */
export function instantiateFloorTemplate(
  templateId: string,
  { tenantId, storeId }: Scope,
  now: IsoTime,
  newId: () => string,
): { areas: DiningArea[]; tables: DiningTable[] } {
  const template = floorTemplates.find(({ id }) => id === templateId);
  if (!template) throw new Error("La plantilla de salón no existe");
  if (!tenantId.trim() || !storeId.trim()) throw new Error("Falta el negocio o la tienda");

  const common = { tenantId, storeId, active: true, updatedAt: now };
  const areas: DiningArea[] = [];
  const tables: DiningTable[] = [];
  for (const { name, tables: groups } of template.areas) {
    // The length is read before the push, so the areas get orders 0, 1 and so on, in template
    // order.
    const area = { ...common, id: newId(), name, sortOrder: areas.length };
    areas.push(area);
    // Repeats each group's shape and seats count times. The repeats share one object, which is
    // harmless because it is only read when the records are built.
    const wanted = groups.flatMap(({ count, ...table }) =>
      Array.from({ length: count }, () => table),
    );
    // The place starts at 0 in each area, while the number runs on through the whole store. After
    // 8 tables on the first floor, the ninth is "Mesa 9" at 0, 0 of the second.
    for (const [place, { shape, seats }] of wanted.entries()) {
      const number = tables.length + 1;
      tables.push({
        ...common,
        id: newId(),
        areaId: area.id,
        label: defaultTableLabel(shape, number),
        number,
        shape,
        seats,
        x: (place % tablesInRow) * tableDistance,
        y: Math.floor(place / tablesInRow) * tableDistance,
        ...defaultTableSize(shape),
        rotation: 0,
        needsCleaning: false,
      });
    }
  }
  return { areas, tables };
}
