/*
 * Gives the floor plan editor its live data and its write actions in one object. A live query
 * reads areas, tables and decor for the current store and feeds the returned plan; the actions
 * write through planEdit or salonFloor and leave the returned plan untouched, so a change shows
 * once the query delivers it. Reads and writes share one error text, which a failed call sets and
 * a successful write clears.
 */
import { useMemo, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { errorMessage } from "#app/widgets/errorMessage";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { IsoTime } from "#core/db/records/ids";
import type {
  DecorKind,
  DiningArea,
  DiningAreaId,
  DiningTable,
  DiningTableId,
  FloorDecor,
  TableShape,
} from "#core/db/records/salon";
import type { DecorFields, TableFields } from "../floorPieceRules";

interface Plan {
  readonly areas: readonly DiningArea[];
  readonly tables: readonly DiningTable[];
  readonly decor: readonly FloorDecor[];
}

export type PlanEditor = ReturnType<typeof usePlanEditor>;

const failedText = "No se pudo guardar el plano";
const emptyPlan: Plan = { areas: [], tables: [], decor: [] };
/**
 * Called inside the callbacks below, so a change carries the moment it is started, not the moment
 * of the last render. The text is in UTC.
 */
const timeNow = (): IsoTime => new Date().toISOString();

/** The floor plan as it is stored, and every change of it. Each is saved at once. */
export function usePlanEditor() {
  const { storeId } = useSession();
  const { planEdit, salonFloor } = serviceRegistry;
  // The memo keeps the same object until storeId changes. The live query depends on scope by
  // identity, and a new object on each render would count as a changed dependency.
  const scope = useMemo(() => ({ tenantId: storeId, storeId }), [storeId]);
  const [error, setError] = useState<string | null>(null);
  const plan = useLiveQuery(async (): Promise<Plan> => {
    try {
      const [floor, decor] = await Promise.all([
        salonFloor.getFloor(scope),
        salonFloor.getDecor(scope),
      ]);
      return { ...floor, decor };
    } catch (cause) {
      // A failed read ends with the empty plan instead of a rejection, so the result is not
      // undefined and isLoading becomes false while the error is shown.
      setError(errorMessage(cause, failedText));
      return emptyPlan;
    }
  }, [scope]);

  /** What the change answers, or undefined when it was refused. Nobody waits for the one before. */
  async function save<Result>(change: () => Promise<Result>): Promise<Result | undefined> {
    try {
      const result = await change();
      // Cleared only after the change has succeeded, so the message of an earlier failure stays
      // visible while a new attempt is still running.
      setError(null);
      return result;
    } catch (cause) {
      setError(errorMessage(cause, failedText));
      return undefined;
    }
  }
  // Turns a change into yes or no. A change may resolve to undefined even when it worked, which
  // save alone could not tell from a refusal, so success is replaced by true and the undefined of
  // a failure becomes false.
  const succeeds = async (change: () => Promise<unknown>): Promise<boolean> =>
    (await save(async () => {
      await change();
      return true;
    })) ?? false;

  return {
    ...(plan ?? emptyPlan),
    isLoading: plan === undefined,
    error,

    addArea: (name: string) => save(() => planEdit.addArea(scope, name, timeNow())),
    renameArea: (id: DiningAreaId, name: string) =>
      save(() => planEdit.renameArea(scope, id, name, timeNow())),
    moveArea: (id: DiningAreaId, by: -1 | 1) =>
      save(() => planEdit.moveArea(scope, id, by, timeNow())),
    removeArea: (id: DiningAreaId) => save(() => salonFloor.removeArea(scope, id, timeNow())),

    addTable: (areaId: DiningAreaId, shape: TableShape) =>
      save(() => planEdit.addTable(scope, areaId, shape, timeNow())),
    // The change travels on as a function of the table's fields rather than as finished values, so
    // this hook never has to know the current ones.
    changeTable: (id: DiningTableId, change: (table: TableFields) => Partial<TableFields>) =>
      succeeds(() => planEdit.changeTable(scope, id, change, timeNow())),
    moveTableToArea: (id: DiningTableId, areaId: DiningAreaId) =>
      save(() => planEdit.moveTableToArea(scope, id, areaId, timeNow())),
    duplicateTable: (id: DiningTableId) =>
      save(() => planEdit.duplicateTable(scope, id, timeNow())),
    removeTable: (id: DiningTableId) =>
      succeeds(() => salonFloor.removeTable(scope, id, timeNow())),

    addDecor: (areaId: DiningAreaId, kind: DecorKind) =>
      save(() => planEdit.addDecor(scope, areaId, kind, timeNow())),
    changeDecor: (id: FloorDecor["id"], change: (piece: DecorFields) => Partial<DecorFields>) =>
      succeeds(() => planEdit.changeDecor(scope, id, change, timeNow())),
    removeDecor: (id: FloorDecor["id"]) =>
      succeeds(() => salonFloor.removeDecor(scope, id, timeNow())),
  };
}
