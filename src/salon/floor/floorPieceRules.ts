/*
 * Holds the rules for names, numbers, chairs and fields of floor pieces, as pure functions without
 * access to storage. The validators check in a fixed order and answer the first problem found, so
 * callers pass in the areas and tables to compare with. Chair helpers keep the seat count and the
 * chairs per side in step, and the edit-field helpers reduce stored records to the shape that the
 * validators take. Geometry comes from the plan rules.
 */
import type {
  DiningArea,
  DiningAreaId,
  DiningTable,
  FloorDecor,
  SeatsBySide,
  TableShape,
} from "#core/db/records/salon";
import {
  isDecorKind,
  isInsidePlan,
  isTableShape,
  isValidRotation,
  minDecorSide,
  minTableSide,
} from "./floorPlanRules";

// What is wrong with an area, a table or a piece of decor. Each rule answers a sentence, or null.

export const maxAreaNameLength = 40;
export const maxDecorTextLength = 80;
export const seatLimits = { min: 1, max: 20, perSide: 10 } as const;

export function validateAreaName(
  name: string,
  areaId: DiningAreaId,
  activeAreas: readonly DiningArea[],
): string | null {
  // Names are compared trimmed and in lower case, so "Salón " and "salón" are the same name. An
  // empty key means that the name was blank.
  const key = name.trim().toLowerCase();
  if (!key) return "La zona necesita un nombre";
  if (name.trim().length > maxAreaNameLength) {
    return `El nombre de la zona admite hasta ${maxAreaNameLength} letras`;
  }
  // The area's own id is left out, so saving an area under its present name is not reported as a
  // duplicate.
  const isTaken = activeAreas.some(
    (area) => area.id !== areaId && area.name.trim().toLowerCase() === key,
  );
  return isTaken ? "Ya hay una zona con ese nombre" : null;
}

/**
 * One more than the highest order in use, and 0 when there are no areas. Gaps are not filled:
 * orders 0 and 3 give 4.
 */
export const nextAreaSortOrder = (activeAreas: readonly DiningArea[]): number =>
  activeAreas.reduce((next, { sortOrder }) => Math.max(next, sortOrder + 1), 0);

/** What somebody edits of a table. */
export type TableFields = Pick<
  DiningTable,
  "id" | "areaId" | "label" | "number" | "shape" | "seats" | "x" | "y" | "w" | "h" | "rotation"
> & {
  readonly seatsBySide?: SeatsBySide | undefined;
  readonly needsCleaning?: boolean | undefined;
};

/**
 * Answers the first rule that fails, or null. storeTables may hold the table itself and inactive
 * tables, since isOtherWithNumber skips both; activeAreas has to be filtered by the caller,
 * because only the id is looked up here.
 */
export function validateTable(
  table: TableFields,
  storeTables: readonly DiningTable[],
  activeAreas: readonly DiningArea[],
): string | null {
  const { number, seats, seatsBySide } = table;
  if (!table.label.trim()) return "La mesa necesita un nombre";
  if (!Number.isInteger(number) || number < 1) {
    return "El número de mesa debe ser un entero desde 1";
  }
  if (storeTables.some((other) => isOtherWithNumber(other, table))) {
    return `El número ${number} ya lo tiene otra mesa de esta tienda`;
  }
  if (!isTableShape(table.shape)) return "La forma de la mesa no es válida";
  // With chairs per side, seats must equal their sum; without them, the plain count is checked
  // against seatLimits.
  const seatsProblem = seatsBySide
    ? seatsBySideError(table.shape, seats, seatsBySide)
    : seatCountError(seats);
  if (seatsProblem) return seatsProblem;
  if (!activeAreas.some(({ id }) => id === table.areaId)) {
    return "La zona de la mesa no existe en esta tienda";
  }
  if (table.w < minTableSide || table.h < minTableSide) return "La mesa es demasiado pequeña";
  if (!isInsidePlan(table)) return "La mesa queda fuera del plano";
  return isValidRotation(table.rotation) ? null : rotationText;
}

const isOtherWithNumber = (other: DiningTable, table: TableFields): boolean =>
  other.active && other.id !== table.id && other.number === table.number;

const rotationText = "El giro debe ser de 45 en 45 grados";

const seatCountError = (seats: number): string | null =>
  Number.isInteger(seats) && seats >= seatLimits.min && seats <= seatLimits.max
    ? null
    : `Las sillas van de ${seatLimits.min} a ${seatLimits.max}`;

/** The sides of a table in the order of its form. */
export const tableSideLabels: Readonly<Record<keyof SeatsBySide, string>> = {
  top: "Arriba",
  bottom: "Abajo",
  left: "Cabecera izquierda",
  right: "Cabecera derecha",
};
/**
 * Follows the order in which the labels are written above, so reordering them also reorders
 * whatever walks over the sides.
 */
export const tableSides = Object.keys(tableSideLabels) as readonly (keyof SeatsBySide)[];

export const hasSeatsBySide = (shape: TableShape): boolean =>
  shape === "SQUARE" || shape === "RECT";

export const seatTotal = (sides: SeatsBySide): number =>
  tableSides.reduce((sum, side) => sum + sides[side], 0);

/**
 * Checks the shape first, then each side, then the sum. For top 2, bottom 2, left 1 and right 1
 * the total is 6, so seats of 6 passes and 5 is refused.
 */
export function seatsBySideError(
  shape: TableShape,
  seats: number,
  sides: SeatsBySide,
): string | null {
  if (!hasSeatsBySide(shape)) {
    return "Solo las mesas cuadradas y rectangulares tienen sillas por lado";
  }
  const isSideValid = (count: number) =>
    Number.isInteger(count) && count >= 0 && count <= seatLimits.perSide;
  if (!tableSides.every((side) => isSideValid(sides[side]))) {
    return `Cada lado lleva de 0 a ${seatLimits.perSide} sillas`;
  }
  const total = seatTotal(sides);
  if (total < 1) return "La mesa necesita al menos una silla";
  return seats === total ? null : "El total de sillas no coincide con las de cada lado";
}

/**
 * Deals chairs when no places are known. Anything below 1, or not a number, counts as one chair,
 * so the result is never empty.
 */
export function defaultSeatsBySide(shape: TableShape, seats: number): SeatsBySide {
  const count = Math.max(1, Math.floor(seats) || 1);
  // Shapes other than SQUARE seat people along the two long sides, with the odd chair on top: 5
  // gives 3 and 2.
  if (shape !== "SQUARE") {
    return { top: Math.ceil(count / 2), bottom: Math.floor(count / 2), left: 0, right: 0 };
  }
  // Deals one chair at a time in the order top, bottom, left, right. For 5 chairs the four places
  // give floor(8/4), floor(7/4), floor(6/4) and floor(5/4), which is 2, 1, 1, 1.
  const inTurn = (place: number) => Math.floor((count - place + 3) / 4);
  return { top: inTurn(0), bottom: inTurn(1), left: inTurn(2), right: inTurn(3) };
}

/** The chairs as stored; where they say nothing sensible, dealt out anew. */
export function seatsBySideOf(
  shape: TableShape,
  seats: number,
  stored: SeatsBySide | undefined,
): SeatsBySide {
  // Brings a stored count into 0 to perSide as a whole number: 2.7 becomes 2, 14 becomes 10, and a
  // missing value or NaN becomes 0.
  const whole = (count: number | undefined) =>
    Math.max(0, Math.min(Math.floor(count ?? 0) || 0, seatLimits.perSide));
  const sides = {
    top: whole(stored?.top),
    bottom: whole(stored?.bottom),
    left: whole(stored?.left),
    right: whole(stored?.right),
  };
  // Four zeros mean that nothing usable was stored, and only then is the seat count dealt out.
  return seatTotal(sides) > 0 ? sides : defaultSeatsBySide(shape, seats);
}

/** What somebody edits of a piece of decor. */
export type DecorFields = Pick<
  FloorDecor,
  "id" | "areaId" | "kind" | "x" | "y" | "w" | "h" | "rotation"
> & { readonly text?: string | undefined };

/**
 * Same order of checks as for tables, with decor's smaller minimum side. A missing text counts as
 * empty, and the length is measured without trimming.
 */
export function validateDecor(
  piece: DecorFields,
  activeAreas: readonly DiningArea[],
): string | null {
  if (!isDecorKind(piece.kind)) return "El tipo de decoración no es válido";
  if (!activeAreas.some(({ id }) => id === piece.areaId)) {
    return "La zona no existe en esta tienda";
  }
  if (piece.w < minDecorSide || piece.h < minDecorSide) {
    return "La decoración es demasiado pequeña";
  }
  if (!isInsidePlan(piece)) return "La decoración queda fuera del plano";
  if (!isValidRotation(piece.rotation)) return rotationText;
  return (piece.text ?? "").length > maxDecorTextLength ? "El texto es demasiado largo" : null;
}

/** The smallest number that no table has. */
export function nextTableNumber(tables: readonly DiningTable[]): number {
  // Inactive tables do not hold on to their numbers, which matches isOtherWithNumber. With 1, 2
  // and 4 taken the loop stops at 3; with no tables it answers 1.
  const taken = new Set(tables.filter(({ active }) => active).map(({ number }) => number));
  let number = 1;
  while (taken.has(number)) number++;
  return number;
}

export const defaultTableLabel = (shape: TableShape, number: number): string =>
  `${shape === "BAR" ? "Barra" : "Mesa"} ${number}`;

/**
 * The sides are copied into a new object, so the form does not share it with the record. When the
 * table has none, spreading undefined adds nothing and the key is absent. needsCleaning is not
 * carried over.
 */
export const tableEditFields = (table: DiningTable): TableFields => {
  const { id, areaId, label, number, shape, seats, x, y, w, h, rotation, seatsBySide } = table;
  const sides = seatsBySide && { seatsBySide: { ...seatsBySide } };
  return { id, areaId, label, number, shape, seats, x, y, w, h, rotation, ...sides };
};

export const decorEditFields = (piece: FloorDecor): DecorFields => {
  const { id, areaId, kind, x, y, w, h, rotation, text } = piece;
  // The text key is added only when a text is stored; an empty string is still kept.
  return { id, areaId, kind, x, y, w, h, rotation, ...(text !== undefined && { text }) };
};
