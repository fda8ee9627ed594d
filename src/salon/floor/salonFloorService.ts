/*
 * Reads and changes the floor plan of one store in the local database: its areas, tables and
 * decor. The changes that touch several kinds of record go through `change`, which checks the
 * scope and opens one read-write transaction, so what is checked and what is written belong
 * together and an error undoes the whole step. Joining, splitting and the first template open
 * narrower transactions of their own. Rules that need no database come from the imported rule
 * modules; they get the records read here and hand back a message or new records. Removing only
 * sets `active` to false, so whatever loads records has to tell present ones from removed ones.
 */
import type { LocalDatabase } from "#core/db/localDatabase";
import type { IsoTime } from "#core/db/records/ids";
import type {
  DiningArea,
  DiningAreaId,
  DiningTable,
  DiningTableId,
  FloorDecor,
} from "#core/db/records/salon";
import { assertScope, isInScope, type Scope } from "#core/db/scopeRules";
import { generateUuid } from "#core/uuid";
import {
  type DecorFields,
  hasSeatsBySide,
  type TableFields,
  validateAreaName,
  validateDecor,
  validateTable,
} from "./floorPieceRules";
import { loadTables, releaseTable, tablesWithLiveOrders } from "./floorRecords";
import { instantiateFloorTemplate } from "./floorTemplateRules";
import { joinTableRecords, splitTableRecords } from "./tableJoinRules";

/**
 * Areas come sorted by `sortOrder` and tables by `number`. Decor isn't part of it and is read with
 * `getDecor`.
 */
export interface Floor {
  readonly areas: readonly DiningArea[];
  readonly tables: readonly DiningTable[];
}

/**
 * The same text answers for a table that is absent, switched off or owned by another store, so the
 * caller can't tell these cases apart. The two texts below work alike.
 */
const missingTableText = "La mesa no existe en esta tienda";
const missingAreaText = "La zona no existe en esta tienda";
const missingDecorText = "La decoración no existe en esta tienda";

/** Areas, tables and decor of a store. What is removed stays stored, switched off. */
export class SalonFloorService {
  constructor(private readonly db: LocalDatabase) {}

  getFloor(scope: Scope): Promise<Floor> {
    assertScope(scope);
    const { diningAreas, diningTables } = this.db;
    // One read transaction over both stores, so a change can't land between reading the areas and
    // reading the tables.
    return this.db.transaction("r", diningAreas, diningTables, async () => this.load(scope));
  }

  /**
   * Neither checks the scope nor opens a transaction: callers do both first, and the reads then
   * run inside theirs.
   */
  async load(scope: Scope): Promise<Floor> {
    const areas = await this.activeAreas(scope);
    const tables = await this.storeTables(scope);
    return {
      areas: areas.sort((a, b) => a.sortOrder - b.sortOrder),
      tables: tables.sort((a, b) => a.number - b.number),
    };
  }

  storeTables(scope: Scope): Promise<DiningTable[]> {
    return loadTables(this.db, scope);
  }

  private async activeAreas(scope: Scope): Promise<DiningArea[]> {
    const areas = await this.db.diningAreas.where(storeIndex).equals(keyOf(scope)).toArray();
    // An area needs a truthy flag to count, whereas `getDecor` and `isPresent` drop only a record
    // whose flag is exactly false.
    return areas.filter(({ active }) => active);
  }

  async getDecor(scope: Scope): Promise<FloorDecor[]> {
    const pieces = await this.db.floorDecor.where(storeIndex).equals(keyOf(scope)).toArray();
    // A piece stored without an `active` flag counts as present.
    return pieces.filter(({ active }) => active !== false);
  }

  /** The first floor of a store that never had one. */
  async applyTemplate(scope: Scope, templateId: string, now: IsoTime): Promise<Floor> {
    const { areas, tables } = instantiateFloorTemplate(templateId, scope, now, generateUuid);
    const { diningAreas, diningTables } = this.db;
    return this.db.transaction("rw", diningAreas, diningTables, async () => {
      // Counts switched-off areas too, so a store whose areas were all switched off is still
      // refused. Counting inside the transaction keeps two calls from both finding the store
      // empty.
      if ((await diningAreas.where(storeIndex).equals(keyOf(scope)).count()) > 0) {
        throw new Error("Esta tienda ya tiene un salón configurado");
      }
      // `bulkAdd` fails on an id that already exists instead of overwriting it, and a failure in
      // either call leaves neither areas nor tables behind.
      await diningAreas.bulkAdd(areas);
      await diningTables.bulkAdd(tables);
      return this.load(scope);
    });
  }

  saveArea(
    scope: Scope,
    input: Pick<DiningArea, "id" | "name" | "sortOrder">,
    now: IsoTime,
  ): Promise<DiningArea> {
    // Only these three fields are taken over, so anything else the caller's object carries isn't
    // stored.
    const { id, name, sortOrder } = input;
    return this.change(scope, async () => {
      const problem = validateAreaName(name, id, await this.activeAreas(scope));
      if (problem) throw new Error(problem);
      const stored = await this.db.diningAreas.get(id);
      // An unknown id makes a new area. A known one must be present in this scope, so saving can't
      // bring back a removed area or take over one of another store.
      if (stored && !isPresent(stored, scope)) throw new Error(missingAreaText);
      // The stored record is spread first: fields that the input doesn't cover survive, because
      // `put` replaces the whole record.
      const area = {
        ...stored,
        ...ownerOf(scope),
        id,
        name: name.trim(),
        sortOrder,
        active: true,
        updatedAt: now,
      };
      await this.db.diningAreas.put(area);
      return area;
    });
  }

  /** The named areas come first, the others keep their order behind them. */
  reorderAreas(scope: Scope, areaIds: readonly DiningAreaId[], now: IsoTime): Promise<void> {
    return this.change(scope, async () => {
      const { areas } = await this.load(scope);
      const named = areaIds.map((areaId) => {
        const area = areas.find(({ id }) => id === areaId);
        if (!area) throw new Error(missingAreaText);
        return area;
      });
      // `includes` compares by identity, which works because `named` holds the very objects found
      // in `areas`.
      const ordered = [...named, ...areas.filter((area) => !named.includes(area))];
      // Only areas whose place changes are written. With A, B, C at 0, 1, 2 and B named, the order
      // becomes B, A, C: B gets 0, A gets 1, and C stays untouched with its old `updatedAt`.
      const moved = ordered
        .map((area, place) => ({ area, place }))
        .filter(({ area, place }) => area.sortOrder !== place);
      await this.db.diningAreas.bulkPut(
        moved.map(({ area, place }) => ({ ...area, sortOrder: place, updatedAt: now })),
      );
    });
  }

  /** Takes away an area with everything that stands in it, unless somebody eats there. */
  removeArea(scope: Scope, areaId: DiningAreaId, now: IsoTime): Promise<void> {
    return this.change(scope, async () => {
      const { areas, tables } = await this.load(scope);
      const area = areas.find(({ id }) => id === areaId);
      if (!area) throw new Error(missingAreaText);
      if (areas.length < 2) throw new Error("Debe quedar al menos una zona en el salón");
      const ofArea = tables.filter((table) => table.areaId === areaId);
      // Read in the same transaction as the writes below, so no account can be opened on this
      // device between the check and the removal.
      const busyIds = await tablesWithLiveOrders(this.db, scope);
      const busy = ofArea.filter(({ id }) => busyIds.has(id)).map(({ label }) => label);
      if (busy.length > 0) {
        throw new Error(
          `No se puede quitar la zona ${area.name}: ${busy.join(", ")} tiene una cuenta abierta`,
        );
      }
      const decor = (await this.getDecor(scope)).filter((piece) => piece.areaId === areaId);
      // Tables, decor and area get the same flag and time, and the shared transaction switches off
      // all of them or none.
      const removed = { active: false, updatedAt: now };
      await this.db.diningTables.bulkPut(ofArea.map((table) => ({ ...table, ...removed })));
      await this.db.floorDecor.bulkPut(decor.map((piece) => ({ ...piece, ...removed })));
      await this.db.diningAreas.put({ ...area, ...removed });
    });
  }

  /** Tables that hold an open account. */
  saveTable(scope: Scope, input: TableFields, now: IsoTime): Promise<DiningTable> {
    return this.change(scope, async () => {
      const stored = await this.db.diningTables.get(input.id);
      // The stored seats are filled in before validation, so seats that are carried over are
      // checked against the new shape and fields as well.
      const fields = { ...withStoredSeats(input, stored), label: input.label.trim() };
      const problem = validateTable(
        fields,
        await this.storeTables(scope),
        await this.activeAreas(scope),
      );
      if (problem) throw new Error(problem);
      if (stored && !isPresent(stored, scope)) throw new Error(missingTableText);
      // The old `seatsBySide` is left out here, so it survives only if `withStoredSeats` put it
      // into `fields`. A new table starts as not needing cleaning.
      const { seatsBySide: _sides, ...rest } = stored ?? { needsCleaning: false };
      // Later spreads win: input over stored fields, then owner and flags over both. A save that
      // doesn't mention `needsCleaning` keeps the stored value.
      const table = withoutUndefined({
        ...rest,
        ...fields,
        needsCleaning: input.needsCleaning ?? rest.needsCleaning,
        ...ownerOf(scope),
        active: true,
        updatedAt: now,
      }) as DiningTable;
      await this.db.diningTables.put(table);
      return table;
    });
  }

  removeTable(scope: Scope, tableId: DiningTableId, now: IsoTime): Promise<void> {
    return this.change(scope, async () => {
      const table = await this.db.diningTables.get(tableId);
      if (!table || !isPresent(table, scope)) throw new Error(missingTableText);
      if ((await tablesWithLiveOrders(this.db, scope)).has(tableId)) {
        throw new Error(`No se puede quitar ${table.label}: tiene una cuenta abierta`);
      }
      // The record keeps its `joinGroupId`. `joinGroupOf` skips inactive tables, so a single
      // partner left behind counts as not joined.
      await this.db.diningTables.put({ ...table, active: false, updatedAt: now });
    });
  }

  saveDecor(scope: Scope, input: DecorFields, now: IsoTime): Promise<FloorDecor> {
    return this.change(scope, async () => {
      const problem = validateDecor(input, await this.activeAreas(scope));
      if (problem) throw new Error(problem);
      const stored = await this.db.floorDecor.get(input.id);
      if (stored && !isPresent(stored, scope)) throw new Error(missingDecorText);
      // A field left out of the input keeps its stored value, while one given as undefined
      // overrides it and is then dropped from the record.
      const piece = withoutUndefined({
        ...stored,
        ...input,
        ...ownerOf(scope),
        active: true,
        updatedAt: now,
      }) as FloorDecor;
      await this.db.floorDecor.put(piece);
      return piece;
    });
  }

  removeDecor(scope: Scope, decorId: string, now: IsoTime): Promise<void> {
    return this.change(scope, async () => {
      const piece = await this.db.floorDecor.get(decorId);
      if (!piece || !isPresent(piece, scope)) throw new Error(missingDecorText);
      await this.db.floorDecor.put({ ...piece, active: false, updatedAt: now });
    });
  }

  async joinTables(
    scope: Scope,
    hostTableId: DiningTableId,
    otherTableId: DiningTableId,
    now: IsoTime,
  ): Promise<void> {
    assertScope(scope);
    await this.db.transaction("rw", this.db.diningTables, async () => {
      const tables = await this.storeTables(scope);
      // The fresh id is used only if the host has no company yet. A host already joined with
      // others passes on its own group id, so a third table enters the same group.
      const joined = joinTableRecords(tables, hostTableId, otherTableId, generateUuid(), now);
      await this.db.diningTables.bulkPut(joined);
    });
  }

  async splitTables(scope: Scope, joinGroupId: string, now: IsoTime): Promise<void> {
    assertScope(scope);
    await this.db.transaction("rw", this.db.diningTables, async () => {
      const tables = await this.storeTables(scope);
      // Parts the whole group at once. The records come back without `joinGroupId`, and `bulkPut`
      // replaces them entirely, which removes the stored field. An id that no table carries writes
      // nothing.
      await this.db.diningTables.bulkPut(splitTableRecords(tables, joinGroupId, now));
    });
  }

  /** Parts the tables that were joined with this one, once none of them has an account any more. */
  releaseTable(scope: Scope, tableId: DiningTableId, now: IsoTime): Promise<void> {
    // Calls the imported function of the same name, not this method.
    return this.change(scope, () => releaseTable(this.db, scope, tableId, now));
  }

  /** One change of the floor; those that it calls join it. */
  async change<Result>(scope: Scope, run: () => Promise<Result>): Promise<Result> {
    assertScope(scope);
    const { diningAreas, diningTables, floorDecor, openOrders } = this.db;
    // Dexie lets `run` touch only the four stores listed here. A nested `change` asks for the same
    // stores and mode, so it runs in the outer transaction and is undone with it.
    return this.db.transaction("rw", diningAreas, diningTables, floorDecor, openOrders, run);
  }
}

/**
 * Compound index: `keyOf` must give its values in this same order, tenant first, or lookups find
 * nothing.
 */
const storeIndex = "[tenantId+storeId]";
const keyOf = ({ tenantId, storeId }: Scope) => [tenantId, storeId];
/**
 * Copies just the two ids, so a wider object passed as scope doesn't spill its other fields into a
 * record.
 */
const ownerOf = ({ tenantId, storeId }: Scope): Scope => ({ tenantId, storeId });

/**
 * Guards every write to a record looked up by id alone, since such a lookup isn't limited to the
 * store.
 */
const isPresent = (record: Scope & { readonly active?: boolean }, scope: Scope): boolean =>
  record.active !== false && isInScope(record, scope);

/** Whoever saves without saying where the chairs stand leaves them there, as long as the table has such sides. */
function withStoredSeats(input: TableFields, stored: DiningTable | undefined): TableFields {
  if (input.seatsBySide || !stored?.seatsBySide || !hasSeatsBySide(input.shape)) return input;
  // Four seats saved again as four keep their sides. Four changed to six lose them, since the old
  // distribution no longer adds up to the new count.
  return input.seats === stored.seats ? { ...input, seatsBySide: stored.seatsBySide } : input;
}

/**
 * Removes keys whose value is undefined; null, false and 0 stay.
 */
const withoutUndefined = <Fields extends object>(fields: Fields): Fields =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as Fields;
