import { type ReactNode, useState } from "react";
import { useSession } from "#app/session";
import { useBackClose } from "#app/widgets/backClose";
import { Loading } from "#app/widgets/Loading";
import { Notice } from "#app/widgets/Notice";
import { PageContainer } from "#app/widgets/PageContainer";
import { useMinuteClock } from "#app/widgets/useMinuteClock";
import type { CashShift } from "#core/db/records/cashShift";
import type { UserId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { KitchenTicket, OpenOrder } from "#core/db/records/salon";
import { isWaiterDevice } from "#core/device/deviceState";
import type { SalonTarget } from "./account/OrderPanel";
import { CounterOrderChips } from "./CounterOrderChips";
import type { ConfigPage } from "./config/MenuConfigPages";
import { DoubleChargeAlerts } from "./DoubleChargeAlerts";
import { ReadyAlertList } from "./display/ReadyAlertList";
import type { ReadyDishes } from "./display/useReadyDishes";
import { FloorView } from "./floor/FloorView";
import type { TableView } from "./floor/tableViewRules";
import type { AreaBoard } from "./floor/useAreaBoard";
import type { SalonFloor } from "./floor/useSalonFloor";
import { useTablePicker } from "./floor/useTablePicker";
import { LeftComandas } from "./printing/LeftComandas";
import { PrintFailuresBanner } from "./printing/PrintFailuresBanner";
import { SalonHeader } from "./SalonHeader";
import { SetupGuide } from "./SetupGuide";
import { ShiftOrdersView } from "./shiftOrders/ShiftOrdersView";
import { TemplateChooser } from "./TemplateChooser";
import type { WaiterSession } from "./waiters/useWaiterSession";
import { WaiterPickerDialog } from "./waiters/WaiterPickerDialog";

interface FloorPageProps {
  floor: SalonFloor;
  board: AreaBoard;
  ready: ReadyDishes;
  printFailures: readonly KitchenTicket[];
  session: WaiterSession;
  waiterNames: ReadonlyMap<UserId, string>;
  products: readonly Product[];
  currentShift: CashShift | null;
  /** The orders of the shift stand in place of the tables. */
  areOrdersShown: boolean;
  onShowOrders: (areShown: boolean) => void;
  onShowKitchen: () => void;
  /** Absent for whoever may not configure the salon. */
  onConfigure: ((page: ConfigPage) => void) | undefined;
  onOpenTarget: (target: SalonTarget) => void;
  onBack: () => void;
  /** Notices above the tables. */
  children: ReactNode;
}

/** The tables, and all that wants attention in the salon. */
export function FloorPage(props: FloorPageProps) {
  const { floor, board, ready, session, waiterNames, products, onConfigure, onOpenTarget } = props;
  const { areOrdersShown, onShowOrders } = props;
  const { user, isReadOnly } = useSession();
  const look = { now: useMinuteClock().toISOString(), waiterNames, balances: floor.balances };
  const [tableToOpen, setTableToOpen] = useState<TableView["table"] | null>(null);
  const picker = useTablePicker({
    floor,
    board,
    actorId: session.actor.id,
    isReadOnly,
    onOpenTable: ({ table }) => setTableToOpen(table),
  });
  useBackClose(areOrdersShown, () => onShowOrders(false));
  const isWaiter = user.role === "WAITER";
  const hasFloor = floor.areas.length > 0;

  const openOrder = ({ id }: OpenOrder, tableLabel?: string, then?: "PREBILL") =>
    onOpenTarget({ kind: "ORDER", orderId: id, tableLabel, then });

  return (
    <PageContainer>
      <SalonHeader
        session={session}
        hasFloor={hasFloor}
        areOrdersShown={areOrdersShown}
        onToggleOrders={() => onShowOrders(!areOrdersShown)}
        onShowKitchen={props.onShowKitchen}
        onConfigure={onConfigure}
        onNewCounterOrder={() => onOpenTarget({ kind: "COUNTER" })}
        onBack={props.onBack}
      />
      {!isWaiter && !isWaiterDevice() && <DoubleChargeAlerts floor={floor} />}
      <ReadyAlertList ready={ready} products={products} />
      <PrintFailuresBanner failures={props.printFailures} />
      {onConfigure && floor.isKnown && (
        <SetupGuide hasTables={floor.views.length > 0} products={products} onOpen={onConfigure} />
      )}
      {props.children}
      {floor.error && <Notice variant="danger">{floor.error}</Notice>}
      <LeftComandas />
      <CounterOrderChips
        orders={floor.counterOrders}
        unsentIds={floor.unsentIds}
        onOpen={openOrder}
      />
      {floor.isLoading && <Loading label="Cargando el salón..." />}
      {floor.isKnown && !hasFloor && (
        <TemplateChooser
          canConfigure={onConfigure !== undefined}
          isBusy={floor.isBusy}
          onApply={floor.applyTemplate}
        />
      )}
      {hasFloor && (
        <FloorView
          floor={floor}
          board={board}
          picker={picker}
          look={look}
          onOpenOrder={openOrder}
          shiftOrders={
            areOrdersShown && (
              <ShiftOrdersView
                key={session.actor.id}
                shiftOpenedAt={props.currentShift?.openedAt}
                views={floor.views}
                products={products}
                waiterNames={waiterNames}
                ownWaiterId={session.actor.role === "WAITER" ? session.actor.id : undefined}
                hidesSales={isWaiter || session.actor.role === "WAITER"}
                onOpen={(orderId, tableLabel) =>
                  onOpenTarget({ kind: "ORDER", orderId, tableLabel })
                }
              />
            )
          }
          onShowTables={() => onShowOrders(false)}
        />
      )}
      {tableToOpen && (
        <WaiterPickerDialog
          title={`Abrir ${tableToOpen.label}`}
          submitLabel="Abrir mesa"
          waiterId={session.actor.id}
          onConfirm={async (waiterId) => {
            const order = await floor.openTable(tableToOpen.id, waiterId);
            if (order) openOrder(order, tableToOpen.label);
            else board.select(tableToOpen);
          }}
          onClose={() => setTableToOpen(null)}
        />
      )}
    </PageContainer>
  );
}
