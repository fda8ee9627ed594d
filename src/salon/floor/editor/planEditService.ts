/*
 * Carries out the edits of the plan editor on areas, tables and decor. Each public method does its
 * reading, working out and saving inside one callback to floor.change, so that it starts from what
 * the change before it left. The new state comes from the pure rules in planEditRules and the
 * floor rules, and is saved through the floor service. Callers pass the time of the change and,
 * for edits of a piece, a function of its current fields.
 */
import type { IsoTime } from "#core/db/records/ids";
import type {
  DecorKind,
  DiningAreaId,
  DiningTable,
  DiningTableId,
  FloorDecor,
  TableShape,
} from "#core/db/records/salon";
import type { Scope } from "#core/db/scopeRules";
import { generateUuid } from "#core/uuid";
import {
  type DecorFields,
  decorEditFields,
  defaultTableLabel,
  nextAreaSortOrder,
  nextTableNumber,
  type TableFields,
  tableEditFields,
} from "../floorPieceRules";
import { defaultDecorSize, defaultTableSize, findFreeSpot } from "../floorPlanRules";
import type { SalonFloorService } from "../salonFloorService";
import { areaOrderAfter, changedDecor, changedTable } from "./planEditRules";

/**
 * Returns only the fields to replace; the rest are kept from the current piece.
 */
type Change<Fields> = (current: Fields) => Partial<Fields>;

/**
 * What somebody does in the plan editor. Changes run one after the other, each on what the one before it left and on
 * what other devices have sent meanwhile.
 */
export class PlanEditService {
  constructor(private readonly floor: SalonFloorService) {}

  addArea(scope: Scope, name: string, now: IsoTime): Promise<DiningAreaId> {
    return this.floor.change(scope, async () => {
      // Loaded inside the callback: areas read before it could miss one that an earlier change
      // adds, and the sort order would be worked out from an old list.
      const { areas } = await this.floor.load(scope);
      const id = generateUuid();
      await this.floor.saveArea(scope, { id, name, sortOrder: nextAreaSortOrder(areas) }, now);
      return id;
    });
  }

  renameArea(scope: Scope, areaId: DiningAreaId, name: string, now: IsoTime): Promise<void> {
    return this.floor.change(scope, async () => {
      const { areas } = await this.floor.load(scope);
      const area = areas.find(({ id }) => id === areaId);
      if (!area) throw new Error("La zona no existe en esta tienda");
      await this.floor.saveArea(scope, { ...area, name }, now);
    });
  }

  moveArea(scope: Scope, areaId: DiningAreaId, by: -1 | 1, now: IsoTime): Promise<void> {
    return this.floor.change(scope, async () => {
      const { areas } = await this.floor.load(scope);
      const order = areaOrderAfter(areas, areaId, by);
      // The order is null for an unknown area or at either end, and then nothing is written. With
      // areas A, B and C, moving B by -1 gives B, A, C.
      if (order) await this.floor.reorderAreas(scope, order, now);
    });
  }

  addTable(
    scope: Scope,
    areaId: DiningAreaId,
    shape: TableShape,
    now: IsoTime,
  ): Promise<DiningTableId> {
    return this.addNumbered(scope, now, async () => ({
      areaId,
      shape,
      seats: 4,
      ...defaultTableSize(shape),
      rotation: 0,
    }));
  }

  duplicateTable(scope: Scope, tableId: DiningTableId, now: IsoTime): Promise<DiningTableId> {
    // The table is read when addNumbered calls this inside the change, so the copy includes edits
    // that were queued before it.
    return this.addNumbered(scope, now, () => this.tableOf(scope, tableId));
  }

  /** A table like the one described, with the next number and in a free place. */
  private addNumbered(
    scope: Scope,
    now: IsoTime,
    describe: () => Promise<Omit<TableFields, "id" | "number" | "label" | "x" | "y">>,
  ): Promise<DiningTableId> {
    return this.floor.change(scope, async () => {
      const like = await describe();
      // Numbers are worked out over the tables of the whole store, while the free place below
      // looks at the pieces of one area.
      const number = nextTableNumber(await this.floor.storeTables(scope));
      const label = defaultTableLabel(like.shape, number);
      const spot = findFreeSpot(like, await this.piecesOf(scope, like.areaId));
      const id = generateUuid();
      // The order of the spreads matters: a duplicate brings its own id, number, label and place
      // in like, and the new ones must come after to replace them.
      await this.floor.saveTable(scope, { ...like, id, number, label, ...spot }, now);
      return id;
    });
  }

  /** Writes nothing when the table is already like that. */
  changeTable(
    scope: Scope,
    tableId: DiningTableId,
    change: Change<TableFields>,
    now: IsoTime,
  ): Promise<void> {
    return this.floor.change(scope, async () => {
      const table = await this.tableOf(scope, tableId);
      // changedTable also fits the result to the plan and renews an automatic label, so the saved
      // table can differ in more fields than the change named.
      const next = changedTable(table, change(table));
      if (!isSame(table, next)) await this.floor.saveTable(scope, next, now);
    });
  }

  /** Answers whether it was in another area. */
  moveTableToArea(
    scope: Scope,
    tableId: DiningTableId,
    areaId: DiningAreaId,
    now: IsoTime,
  ): Promise<boolean> {
    return this.floor.change(scope, async () => {
      const table = await this.tableOf(scope, tableId);
      if (table.areaId === areaId) return false;
      // The table is still stored in its old area here, so it doesn't take up room in its own
      // search.
      const spot = findFreeSpot(table, await this.piecesOf(scope, areaId));
      await this.floor.saveTable(scope, { ...table, areaId, ...spot }, now);
      return true;
    });
  }

  addDecor(
    scope: Scope,
    areaId: DiningAreaId,
    kind: DecorKind,
    now: IsoTime,
  ): Promise<FloorDecor["id"]> {
    return this.floor.change(scope, async () => {
      const size = defaultDecorSize(kind);
      const spot = findFreeSpot(size, await this.piecesOf(scope, areaId));
      // Only a LABEL starts with a text; other kinds are saved without that field.
      const text = kind === "LABEL" ? { text: "Texto" } : {};
      const id = generateUuid();
      const piece = { id, areaId, kind, ...size, ...spot, rotation: 0, ...text };
      await this.floor.saveDecor(scope, piece, now);
      return id;
    });
  }

  changeDecor(
    scope: Scope,
    decorId: FloorDecor["id"],
    change: Change<DecorFields>,
    now: IsoTime,
  ): Promise<void> {
    return this.floor.change(scope, async () => {
      const stored = (await this.floor.getDecor(scope)).find(({ id }) => id === decorId);
      if (!stored) throw new Error("La decoración no existe en esta tienda");
      // Cut down to the editable fields first, so that the comparison and the save below work on
      // the same set of fields.
      const piece = decorEditFields(stored);
      const next = changedDecor(piece, change(piece));
      if (!isSame(piece, next)) await this.floor.saveDecor(scope, next, now);
    });
  }

  private async tableOf(scope: Scope, tableId: DiningTableId): Promise<TableFields> {
    const tables = await this.floor.storeTables(scope);
    const table = tables.find(({ id }) => id === tableId);
    // Thrown before anything is saved, for example when the table was removed while this change
    // waited its turn.
    if (!table) throw new Error("La mesa ya no existe");
    return tableEditFields(table);
  }

  private async piecesOf(
    scope: Scope,
    areaId: DiningAreaId,
  ): Promise<(DiningTable | FloorDecor)[]> {
    // Tables and decor together, because a new piece needs a spot clear of both.
    const pieces = [
      ...(await this.floor.storeTables(scope)),
      ...(await this.floor.getDecor(scope)),
    ];
    return pieces.filter((piece) => piece.areaId === areaId);
  }
}

/**
 * Entries are sorted so that the order of the keys doesn't count. Nested values are compared as
 * JSON, where the order of their own keys does count. A field set to undefined is written as null
 * and so differs from a field that is absent.
 */
const isSame = (before: object, after: object): boolean =>
  JSON.stringify(Object.entries(before).sort()) === JSON.stringify(Object.entries(after).sort());
