/*
 * Loads the shift's orders, turns them into cards and shows them with totals and filters. The data
 * goes one way: records and name tables become cards, the filter picks from these, and a click
 * hands the order and its table label to onOpen. The filter lives here, because the summary, the
 * chips and the list all depend on it.
 */
import { ClipboardList, SearchX } from "lucide-react";
import { useState } from "react";
import { EmptyState } from "#app/widgets/EmptyState";
import { Loading } from "#app/widgets/Loading";
import { Notice } from "#app/widgets/Notice";
import type { IsoTime, UserId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { OpenOrderId } from "#core/db/records/salon";
import { tableTitle } from "../floor/tableJoinRules";
import type { TableView } from "../floor/tableViewRules";
import { ShiftOrderCard } from "./ShiftOrderCard";
import { ShiftOrderFilters } from "./ShiftOrderFilters";
import { ShiftOrderSummary } from "./ShiftOrderSummary";
import styles from "./ShiftOrdersView.module.css";
import {
  buildShiftOrderCards,
  everyShiftOrder,
  filterShiftOrders,
  matchesShiftOrderGroup,
  shiftOrderWaiters,
} from "./shiftOrderRules";
import { useShiftOrders } from "./useShiftOrders";

interface ShiftOrdersViewProps {
  shiftOpenedAt: IsoTime | undefined;
  views: readonly TableView[];
  products: readonly Product[];
  waiterNames: ReadonlyMap<UserId, string>;
  /** A waiter finds his own orders first. */
  ownWaiterId: UserId | undefined;
  hidesSales: boolean;
  onOpen: (orderId: OpenOrderId, tableLabel: string | undefined) => void;
}

/** Every order since the shift began, whatever became of it. */
export function ShiftOrdersView(props: ShiftOrdersViewProps) {
  const { views, products, waiterNames, ownWaiterId, hidesSales, onOpen } = props;
  const shift = useShiftOrders(props.shiftOpenedAt);
  // ownWaiterId is just the starting choice. The filter is state from then on, so somebody can
  // switch to "ALL" and isn't pulled back by the next render.
  const [filter, setFilter] = useState({ ...everyShiftOrder, waiterId: ownWaiterId ?? "ALL" });

  // Nothing yet means loading, and a result without data carries an error. Both exits stand below
  // the hooks, which have to run in the same order on every render.
  if (!shift) return <Loading label="Cargando los pedidos del turno..." />;
  if (!shift.data) return <Notice variant="danger">{shift.error}</Notice>;

  const { orders, lines, otherSaleIds, voidedSaleIds } = shift.data;
  const tableLabels = new Map(views.map((view) => [view.table.id, tableTitle(view)]));
  // Built from all orders before any filter. The waiter choices and the VOID chip come from these
  // cards, so choosing one waiter doesn't make the others disappear from the list.
  const cards = buildShiftOrderCards(orders, lines, {
    tableLabels,
    productNames: new Map(products.map(({ id, name }) => [id, name])),
    waiterNames,
    otherSaleIds,
    voidedSaleIds,
  });
  // The list follows the whole filter, but the summary is filtered again with group "ALL": kind
  // and waiter change the totals, a state chip doesn't. An empty list has two texts, for a shift
  // without orders and for a filter that matches none.
  const shown = filterShiftOrders(cards, filter);
  return (
    <section aria-label="Pedidos del turno" className={styles.view}>
      <ShiftOrderSummary
        cards={filterShiftOrders(cards, { ...filter, group: "ALL" })}
        hidesSales={hidesSales}
      />
      <ShiftOrderFilters
        filter={filter}
        onChange={setFilter}
        waiters={shiftOrderWaiters(cards)}
        hasVoid={cards.some((card) => matchesShiftOrderGroup(card, "VOID"))}
      />
      {cards.length === 0 && (
        <EmptyState icon={ClipboardList} title="Todavía no hay pedidos en este turno" />
      )}
      {cards.length > 0 && shown.length === 0 && (
        <EmptyState icon={SearchX} title="Ningún pedido coincide con los filtros" />
      )}
      {shown.length > 0 && (
        <ul aria-label="Cuentas del turno" className={styles.cards}>
          {shown.map((card) => (
            <li key={card.orderId}>
              <ShiftOrderCard card={card} onOpen={() => onOpen(card.orderId, card.tableLabel)} />
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}
