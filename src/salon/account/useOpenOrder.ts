import { useMemo, useRef, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { errorMessage } from "#app/widgets/errorMessage";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { Cents } from "#core/db/money/cents";
import type { UserId } from "#core/db/records/ids";
import type { OpenOrderId, OrderLine, OrderLineId } from "#core/db/records/salon";
import { type Actor, isLiveOrder, type SeatingChange } from "../orders/openOrderRules";
import { activeLines, unpaidLines } from "../orders/orderLineRules";
import { type ChosenProduct, inOrderOfEntry, type Menu } from "./orderEntryRules";

const noLines: readonly OrderLine[] = [];
const nothingBilled: ReadonlySet<OrderLineId> = new Set();

/** An account while somebody works on it. A counter order begins with its first dish. */
export function useOpenOrder(firstOrderId: OpenOrderId | null, actorId: UserId) {
  const { storeId, isReadOnly } = useSession();
  const scope = { tenantId: storeId, storeId };
  const { openOrders, orderEntry } = serviceRegistry;
  const [orderId, setOrderId] = useState(firstOrderId);
  const [failure, setFailure] = useState<string | null>(null);
  const loaded = useLiveQuery(async () => {
    const nothing = { order: null, lines: [], billedLineIds: nothingBilled, problem: null };
    if (!orderId) return nothing;
    const place = { tenantId: storeId, storeId };
    try {
      const account = await openOrders.getOrder(place, orderId);
      const billedLineIds = await openOrders.getBilledLineIds(place, orderId);
      return { ...account, billedLineIds, problem: null };
    } catch (cause) {
      return { ...nothing, problem: errorMessage(cause) };
    }
  }, [storeId, orderId]);
  const { order = null, lines = noLines, billedLineIds = nothingBilled } = loaded ?? {};
  const isLive = order !== null && isLiveOrder(order);
  const pending = useMemo(() => inOrderOfEntry(unpaidLines(lines), lines), [lines]);
  const paid = useMemo(() => inOrderOfEntry(activeLines(lines), lines), [lines]);

  // Taps come faster than the account is stored: the second dish belongs to the order that the first one opens.
  const last = useRef<Promise<unknown>>(Promise.resolve());
  const currentId = useRef(firstOrderId);

  /** Comes after every earlier change. Fails with the sentence to show. */
  async function store<Result>(work: (actor: Actor) => Promise<Result>): Promise<Result> {
    const result = last.current.then(() => work({ actorId, now: new Date().toISOString() }));
    last.current = result.catch(() => {});
    const stored = await result;
    setFailure(null);
    return stored;
  }

  const storeOrder = <Result>(work: (orderId: OpenOrderId, actor: Actor) => Promise<Result>) =>
    store(async (actor) => {
      if (!currentId.current) throw new Error("La cuenta no existe en esta tienda");
      return work(currentId.current, actor);
    });

  /** Resolves whether it succeeded. The reason why not is shown until the next change. */
  async function attempt(work: () => Promise<unknown>): Promise<boolean> {
    try {
      await work();
      return true;
    } catch (cause) {
      setFailure(errorMessage(cause, "No se pudo guardar el cambio"));
      return false;
    }
  }

  return {
    order,
    /** Also what was paid, voided or replaced. */
    allLines: lines,
    /** What is owed, in the order in which it was asked for. */
    pending,
    /** The same, or what was paid once the account is closed. */
    listed: isLive ? pending : paid,
    isLoading: loaded === undefined,
    isLive,
    /** The guests have seen these on paper: taking one off needs a supervisor. */
    billedLineIds,
    canAdd: !isReadOnly && (isLive || (firstOrderId === null && order === null)),
    error: failure ?? loaded?.problem ?? null,

    attempt,
    addProduct: (chosen: ChosenProduct, menu: Menu) =>
      attempt(() =>
        store(async (actor) => {
          const id = await orderEntry.add(scope, currentId.current, chosen, menu, actor);
          currentId.current = id;
          setOrderId(id);
        }),
      ),
    changeQuantity: (line: OrderLine, more: number, price: Cents | undefined) =>
      attempt(() => store((actor) => orderEntry.changeQuantity(scope, line, more, actor, price))),
    changeWeight: (line: OrderLine, quantity: number, price: Cents | undefined) =>
      attempt(() => store((actor) => orderEntry.changeWeight(scope, line, quantity, actor, price))),
    changeNote: (line: OrderLine, note: string) =>
      attempt(() => store((actor) => orderEntry.changeNote(scope, line, note, actor))),
    requestBill: () =>
      attempt(() => storeOrder((id, actor) => openOrders.requestBill(scope, id, actor))),

    markTakeaway: (isTakeaway: boolean) =>
      attempt(() =>
        storeOrder((id, actor) => openOrders.markTakeaway(scope, id, isTakeaway, actor)),
      ),

    /** What is owed, with all that was touched before. What is drawn can be a moment behind. */
    loadPending: (): Promise<readonly OrderLine[]> =>
      storeOrder(async (id) => unpaidLines((await openOrders.getOrder(scope, id)).lines)).catch(
        () => pending,
      ),
    /** As it is stored, too. */
    async isClosed(): Promise<boolean> {
      const { current: id } = currentId;
      return !id || !isLiveOrder((await openOrders.getOrder(scope, id)).order);
    },

    // Dialogs show themselves why these fail.
    storeOrder,
    updateSeating: (seating: SeatingChange) =>
      storeOrder((id, actor) => openOrders.updateSeating(scope, id, seating, actor)),
    voidOrder: () => storeOrder((id, actor) => openOrders.voidOrder(scope, id, actor)),
  };
}

export type OpenOrderState = ReturnType<typeof useOpenOrder>;
