/*
 * Turns taps on the floor into actions, as a small state machine over a pending pick, a refusal
 * notice and a merge question. Without a pick, a tap opens a free table or toggles the selection;
 * with one, the tapped table is the target of a join, a move or a merge. A merge is carried out
 * only after its question is confirmed. The floor does the storing and reports success, and state
 * is cleared only then, so a failed action can be tried again.
 */
import { useState } from "react";
import type { UserId } from "#core/db/records/ids";
import type { DiningTableId, OpenOrderId } from "#core/db/records/salon";
import { tableTitle } from "./tableJoinRules";
import { pickRefusal, startPick, type TablePick } from "./tablePickRules";
import { isBusyTable, type TableView } from "./tableViewRules";
import type { AreaBoard } from "./useAreaBoard";
import type { SalonFloor } from "./useSalonFloor";

interface MergeQuestion {
  readonly sourceId: OpenOrderId;
  readonly targetId: OpenOrderId;
  readonly text: string;
  /** A manager has to agree. */
  readonly isBilled: boolean;
}

export type TablePicker = ReturnType<typeof useTablePicker>;

interface PickerContext {
  readonly floor: SalonFloor;
  readonly board: AreaBoard;
  /** In whose name accounts are moved. */
  readonly actorId: UserId;
  readonly isReadOnly: boolean;
  /** A free table was tapped. */
  readonly onOpenTable: (view: TableView) => void;
}

/** What a tap on a table means: it opens the table, selects it, or is the answer to "which one?". */
export function useTablePicker(context: PickerContext) {
  const { floor, board, actorId, isReadOnly, onOpenTable } = context;
  const [pick, setPick] = useState<TablePick | null>(null);
  const [notice, setNotice] = useState<string | null>(null);
  const [question, setQuestion] = useState<MergeQuestion | null>(null);

  // Pick, notice and question change together, so that no refusal or question of an earlier pick
  // outlives it.
  function startAnew(next: TablePick | null) {
    setPick(next);
    setNotice(null);
    setQuestion(null);
  }

  function end() {
    startAnew(null);
    board.clearSelection();
  }

  async function askToMerge(sourceId: OpenOrderId, targetId: OpenOrderId, text: string) {
    // Both accounts are checked, since a printed bill on either one matters. The question appears
    // only once this is known.
    const isBilled = await floor.isBillOut(sourceId, targetId);
    setQuestion({ sourceId, targetId, text, isBilled });
  }

  async function answer(current: TablePick, target: TableView) {
    const from = floor.views.find(({ table }) => table.id === current.fromTableId);
    const refusal = pickRefusal(current, from, target);
    // A null refusal also wipes the notice of the previous tap. After a refusal the pick stays, so
    // another table can be tapped.
    setNotice(refusal);
    if (refusal) return;
    const { id, label } = target.table;
    // Where the target has several accounts, the moved one is offered to the first.
    const [account] = target.orders;
    if (current.kind === "JOIN") {
      if (await floor.joinTables(current.fromTableId, id)) end();
    } else if (account) {
      const text = `${label} ya tiene cuenta. ¿Juntar la cuenta de ${current.fromLabel} con la de ${label}?`;
      await askToMerge(current.orderId, account.id, text);
    } else if (await floor.moveOrder(current.orderId, id, actorId)) end();
  }

  return {
    pick,
    notice,
    question,
    tap(tableId: DiningTableId) {
      const view = floor.views.find(({ table }) => table.id === tableId);
      // While a question is open taps are ignored, or its two accounts could stop matching the
      // pick.
      if (!view || question) return;
      floor.clearError();
      if (pick) void answer(pick, view);
      else if (!isBusyTable(view) && !isReadOnly) onOpenTable(view);
      else board.toggleSelected(tableId);
    },
    /** `accountNumber`: which of several accounts is moved. */
    start(kind: TablePick["kind"], view: TableView, accountNumber?: number) {
      const next = isReadOnly ? null : startPick(kind, view, accountNumber);
      if (!next) return;
      startAnew(next);
      board.clearSelection();
    },
    /** The latest account of a table becomes part of its first one. */
    async mergeAccounts(view: TableView) {
      const { orders } = view;
      const [first] = orders;
      const last = orders.at(-1);
      // With a single account, first and last are the same object and there is nothing to merge.
      // With three, the third goes into the first.
      if (isReadOnly || !first || !last || first === last) return;
      // This must come before asking: it resets the question, too, and would wipe the one set
      // below.
      end();
      const text = `¿Juntar la cuenta ${orders.length} de ${tableTitle(view)} con la cuenta 1?`;
      await askToMerge(last.id, first.id, text);
    },
    cancel: () => startAnew(null),
    // Only the question goes. A pick that led to it stays active, unlike with cancel.
    dismissMerge: () => setQuestion(null),
    /** `authorizedBy`: the manager who agreed, where a bill was printed. */
    async confirmMerge(authorizedBy?: UserId) {
      if (!question) return;
      const { sourceId, targetId } = question;
      if (await floor.mergeOrder(sourceId, targetId, actorId, authorizedBy)) end();
    },
  };
}
