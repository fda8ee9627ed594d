import { useMemo, useRef } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { lookForNews } from "#app/sync/lookForNews";
import { errorMessage } from "#app/widgets/errorMessage";
import { useAction } from "#app/widgets/useAction";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { IsoTime, UserId } from "#core/db/records/ids";
import type { DiningArea, DiningTableId, OpenOrder, OpenOrderId } from "#core/db/records/salon";
import type { Scope } from "#core/db/scopeRules";
import { activeDeviceIdentity } from "#core/device/deviceIdentity";
import { generateUuid } from "#core/uuid";
import { linesForKitchen } from "../kitchen/kitchenTicketRules";
import type { DoubleCharge } from "../orders/openOrderService";
import { applyTableJoins } from "./tableJoinRules";
import {
  buildTableViews,
  type OrderBalances,
  orderBalances,
  ordersWithoutTable,
  type TableView,
} from "./tableViewRules";

interface FloorData {
  readonly areas: readonly DiningArea[];
  readonly views: readonly TableView[];
  /** Open accounts that no table shows, the oldest first. */
  readonly counterOrders: readonly OpenOrder[];
  /** Of the open accounts, as their waiters were called then: somebody can have left since. */
  readonly waiterNames: ReadonlyMap<UserId, string>;
  readonly balances?: OrderBalances | undefined;
  /** Accounts with a dish that waits to be sent to the kitchen. */
  readonly unsentIds: ReadonlySet<OpenOrderId>;
  readonly doubleCharges: readonly DoubleCharge[];
}

export type SalonFloor = ReturnType<typeof useSalonFloor>;

const failedText = "No se pudo cargar el salón";
const timeNow = (): IsoTime => new Date().toISOString();

/** The tables of the store with their accounts, always as they are stored, and what can be done with them. */
export function useSalonFloor() {
  const { storeId } = useSession();
  const { openOrders, salonFloor } = serviceRegistry;
  const scope = useMemo(() => ({ tenantId: storeId, storeId }), [storeId]);
  const lastGood = useRef<FloorData>(undefined);
  const read = useLiveQuery(async () => {
    try {
      lastGood.current = await readFloor(scope);
      return { data: lastGood.current, error: null };
    } catch (cause) {
      return { data: lastGood.current, error: errorMessage(cause, failedText) };
    }
  }, [scope]);

  const change = useAction(async (operation: () => Promise<unknown>) => {
    await operation();
  }, failedText);

  /** Answers whether it succeeded; what it failed with becomes the error. */
  async function succeeds(operation: () => Promise<unknown>): Promise<boolean> {
    let isDone = false;
    await change.run(async () => {
      await operation();
      isDone = true;
    });
    return isDone;
  }

  /** Where the account was served: its tables part when nobody else eats there. */
  async function releaseTableOf({ tableId }: Pick<OpenOrder, "tableId">): Promise<void> {
    if (tableId) await salonFloor.releaseTable(scope, tableId, timeNow());
  }

  return {
    ...(read?.data ?? emptyFloor),
    isLoading: read === undefined,
    /** Without it nobody knows whether there are tables. */
    isKnown: read?.data !== undefined,
    isBusy: change.isRunning,
    error: change.error ?? read?.error ?? null,
    clearError: change.clearError,

    applyTemplate: (templateId: string) =>
      succeeds(() => salonFloor.applyTemplate(scope, templateId, timeNow())),

    /** The table's new account; null when somebody else has opened it meanwhile. */
    async openTable(tableId: DiningTableId, waiterId: UserId): Promise<OpenOrder | null> {
      await lookForNews();
      const order = await openOrders.openFreeTable({
        ...scope,
        id: generateUuid(),
        tableId,
        waiterId,
        deviceId: activeDeviceIdentity().deviceId,
        now: timeNow(),
      });
      return order;
    },

    moveOrder: (orderId: OpenOrderId, tableId: DiningTableId, actorId: UserId) =>
      succeeds(async () => {
        const { order } = await openOrders.getOrder(scope, orderId);
        await openOrders.moveToTable(scope, orderId, tableId, { actorId, now: timeNow() });
        await releaseTableOf(order);
      }),

    /** Whether joining these accounts takes a manager's yes. */
    isBillOut: (...orderIds: readonly OpenOrderId[]) => openOrders.isBillOut(scope, ...orderIds),

    mergeOrder: (
      sourceId: OpenOrderId,
      targetId: OpenOrderId,
      actorId: UserId,
      authorizedBy?: UserId,
    ) =>
      succeeds(async () => {
        const actor = { actorId, now: timeNow(), authorizedBy };
        const { source } = await openOrders.mergeOrders(scope, sourceId, targetId, actor);
        await releaseTableOf(source);
      }),

    joinTables: (tableId: DiningTableId, otherTableId: DiningTableId) =>
      succeeds(() => salonFloor.joinTables(scope, tableId, otherTableId, timeNow())),

    splitTables: (joinGroupId: string) =>
      succeeds(() => salonFloor.splitTables(scope, joinGroupId, timeNow())),

    /** Nobody looks at the account any more: it may be paid. */
    releaseAfterOrder: (orderId: OpenOrderId) =>
      succeeds(async () => releaseTableOf((await openOrders.getOrder(scope, orderId)).order)),
  };
}

const emptyFloor: FloorData = {
  ...{ areas: [], views: [], counterOrders: [], doubleCharges: [] },
  waiterNames: new Map(),
  unsentIds: new Set(),
};

async function readFloor(scope: Scope): Promise<FloorData> {
  const { openOrders, salonFloor } = serviceRegistry;
  const [{ areas, tables }, orders] = await Promise.all([
    salonFloor.getFloor(scope),
    openOrders.getLiveOrders(scope),
  ]);
  const { balances, unsentIds } = await readDishes(scope, orders);
  const doubleCharges = await openOrders.getDoubleCharges(scope).catch((cause) => {
    console.error("[salon]", cause);
    return [];
  });
  return {
    areas,
    balances,
    unsentIds,
    doubleCharges,
    views: applyTableJoins(buildTableViews(tables, orders, balances, unsentIds)),
    counterOrders: ordersWithoutTable(orders, tables),
    waiterNames: new Map(
      orders.flatMap(({ waiterId, waiterName }) =>
        waiterName ? [[waiterId, waiterName] as const] : [],
      ),
    ),
  };
}

/** Nothing when they can't be reckoned: a table shows no amount then, rather than a wrong one. */
async function readDishes(scope: Scope, orders: readonly OpenOrder[]) {
  try {
    const orderIds = orders.map(({ id }) => id);
    const lines = await serviceRegistry.openOrders.getLinesOfOrders(scope, orderIds);
    const unsentIds = new Set(linesForKitchen(lines).map(({ orderId }) => orderId));
    return { balances: orderBalances(lines), unsentIds };
  } catch (cause) {
    console.error("[salon]", cause);
    return { balances: undefined, unsentIds: new Set<OpenOrderId>() };
  }
}
