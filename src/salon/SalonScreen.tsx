import { X } from "lucide-react";
import { type ComponentProps, useEffect, useEffectEvent, useState } from "react";
import { useSession } from "#app/session";
import { IconButton } from "#app/widgets/IconButton";
import { Notice } from "#app/widgets/Notice";
import type { CashShift } from "#core/db/records/cashShift";
import type { Customer } from "#core/db/records/customer";
import type { Product } from "#core/db/records/product";
import { isWaiterDevice } from "#core/device/deviceState";
import { OrderPanel, type SalonTarget } from "./account/OrderPanel";
import { type ConfigPage, MenuConfigPages } from "./config/MenuConfigPages";
import { KitchenDisplay } from "./display/KitchenDisplay";
import { useDisplayOpen } from "./display/useDisplayOpen";
import { useReadyDishes } from "./display/useReadyDishes";
import { FloorPage } from "./FloorPage";
import { FloorPlanEditor } from "./floor/editor/FloorPlanEditor";
import { useAreaBoard } from "./floor/useAreaBoard";
import { useSalonFloor } from "./floor/useSalonFloor";
import { useCategoryAutoMerge } from "./kitchen/useCategoryAutoMerge";
import { usePrintFailures } from "./printing/usePrintFailures";
import { TemplateChooser } from "./TemplateChooser";
import { useStaff } from "./waiters/useStaff";
import { useWaiterSession } from "./waiters/useWaiterSession";

interface SalonScreenProps {
  products: readonly Product[];
  customers: readonly Customer[];
  currentShift: CashShift | null;
  onRequestOpenShift: () => void;
  /** Resolves once `products` holds what was stored. */
  onProductsChanged: () => Promise<void>;
  onSaveTenant: ComponentProps<typeof MenuConfigPages>["onSaveTenant"];
  onBackToApps: () => void;
}

/** Where tables are served: the floor, or the account that was opened from it. */
export function SalonScreen(props: SalonScreenProps) {
  const { user, isReadOnly } = useSession();
  const session = useWaiterSession();
  const staff = useStaff();
  // Read here, they are there at once above tables and accounts, and push nothing away under the finger.
  const printFailures = usePrintFailures();
  const ready = useReadyDishes(session);
  const floor = ready.markTables(useSalonFloor());
  const waiterNames = new Map([
    ...floor.waiterNames,
    ...staff.map(({ id, name }) => [id, name] as const),
  ]);
  const board = useAreaBoard(floor);
  const [configPage, setConfigPage] = useState<ConfigPage | null>(null);
  const [isKitchenShown, setIsKitchenShown] = useDisplayOpen();
  const [areOrdersShown, setAreOrdersShown] = useState(false);
  const [target, setTarget] = useState<SalonTarget | null>(null);
  // What a waiter's device changes in the menu or in the kitchens, the backend doesn't take.
  const canConfigure =
    !isReadOnly && !isWaiterDevice() && (user.role === "ADMIN" || user.role === "SUPERADMIN");
  const mergedCategories = useCategoryAutoMerge(props.products, canConfigure);

  const release = useEffectEvent(floor.releaseAfterOrder);
  const openedOrderId = target?.kind === "ORDER" ? target.orderId : null;
  useEffect(() => {
    // Also when somebody leaves the salon out of the account.
    if (openedOrderId) return () => void release(openedOrderId);
  }, [openedOrderId]);

  if (configPage === "PLAN" && canConfigure) {
    return (
      <FloorPlanEditor
        onBack={() => {
          setConfigPage(null);
          board.clearSelection();
        }}
      >
        <TemplateChooser canConfigure isBusy={floor.isBusy} onApply={floor.applyTemplate} />
      </FloorPlanEditor>
    );
  }
  if (configPage && configPage !== "PLAN" && canConfigure) {
    return (
      <MenuConfigPages
        page={configPage}
        products={props.products}
        onProductsChanged={props.onProductsChanged}
        onSaveTenant={props.onSaveTenant}
        onNavigate={setConfigPage}
      />
    );
  }
  if (isKitchenShown) {
    return (
      <KitchenDisplay
        products={props.products}
        waiterNames={waiterNames}
        actorId={session.actor.id}
        onBack={() => setIsKitchenShown(false)}
      />
    );
  }
  if (target) {
    return (
      <OrderPanel
        target={target}
        places={floor.views}
        actorId={session.actor.id}
        products={props.products}
        customers={props.customers}
        currentShift={props.currentShift}
        waiterNames={waiterNames}
        printFailures={printFailures}
        onRequestOpenShift={props.onRequestOpenShift}
        onClose={() => {
          setTarget(null);
          board.clearSelection();
        }}
      />
    );
  }

  return (
    <FloorPage
      floor={floor}
      board={board}
      ready={ready}
      printFailures={printFailures}
      session={session}
      waiterNames={waiterNames}
      products={props.products}
      currentShift={props.currentShift}
      areOrdersShown={areOrdersShown}
      onShowOrders={setAreOrdersShown}
      onShowKitchen={() => setIsKitchenShown(true)}
      onConfigure={canConfigure ? setConfigPage : undefined}
      onOpenTarget={setTarget}
      onBack={props.onBackToApps}
    >
      {mergedCategories.notice && (
        <Notice
          action={<IconButton icon={X} label="Cerrar aviso" onClick={mergedCategories.dismiss} />}
        >
          {mergedCategories.notice}
        </Notice>
      )}
    </FloorPage>
  );
}
