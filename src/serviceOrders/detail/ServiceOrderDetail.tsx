/*
 * Loads one order and lays out all that can be done with it: status, charging, delivery, papers,
 * lines, unlock data and photos. The outer component waits for the data, and the inner one then
 * works with a detail that is surely there. The inner one holds the open dialog and the chosen
 * paper, because several sections change or show them. A read-only session and a closed order
 * limit what can be written, each in its own way.
 */
import { ArrowRightLeft, Pencil } from "lucide-react";
import { useMemo, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { Loading } from "#app/widgets/Loading";
import { Notice } from "#app/widgets/Notice";
import { PageContainer } from "#app/widgets/PageContainer";
import { PageHeader } from "#app/widgets/PageHeader";
import { useAction } from "#app/widgets/useAction";
import { useMinuteClock } from "#app/widgets/useMinuteClock";
import type { CashShift } from "#core/db/records/cashShift";
import type { Customer } from "#core/db/records/customer";
import type { Product } from "#core/db/records/product";
import type {
  ServiceEventKind,
  ServiceOrderEvent,
  ServiceOrderId,
} from "#core/db/records/serviceOrder";
import { OrderBadges, OrderStatusBadge } from "../board/OrderBadges";
import { OrderDebt } from "../charge/OrderDebt";
import { ServiceChargePanel } from "../charge/ServiceChargePanel";
import { CancelOrderAction } from "../delivery/CancelOrderAction";
import { ServiceStatusActions } from "../delivery/ServiceStatusActions";
import { ServiceLinesSection } from "../lines/ServiceLinesSection";
import { isUnclaimedDue } from "../orders/serviceDateRules";
import { describeServiceDevice } from "../orders/serviceOrderRules";
import { normalizeServiceSettings } from "../orders/serviceSettingsRules";
import { isClosedServiceStatus } from "../orders/serviceStatusRules";
import { StrayPartPayments } from "../outsideParts/StrayPartPayments";
import { ServiceDocumentsBar, type ServicePaper } from "../papers/ServiceDocumentsBar";
import { ServicePhotosPanel } from "../photos/ServicePhotosPanel";
import { UnlockPanel } from "../unlock/UnlockPanel";
import { useServiceActor } from "../useServiceActor";
import { orderWarnings } from "./orderWarningRules";
import { ServiceOrderDataPanel } from "./ServiceOrderDataPanel";
import styles from "./ServiceOrderDetail.module.css";
import { ServiceOrderEditDialog } from "./ServiceOrderEditDialog";
import { ServiceStatusDialog } from "./ServiceStatusDialog";
import { type ServiceOrderDetailData, useServiceOrderDetail } from "./useServiceOrderDetail";

/** What a charge at the workshop needs of the frame. */
export interface ServiceCash {
  /** The drawer that is open on this device. */
  readonly currentShift: CashShift | null;
  /** Whether one can be opened here. */
  readonly mayActAsTill: boolean;
  /** This person may let customers owe, in a store that does so. */
  readonly canUseCredit: boolean;
  readonly onRequestOpenShift: () => void;
  /** Leads to what customers owe, and left on account. */
  readonly onOpenCredit: () => void;
}

interface ServiceOrderDetailProps {
  orderId: ServiceOrderId;
  /** It was stored a moment ago. */
  isNew?: boolean | undefined;
  /** What went wrong with it then. */
  notice?: string | undefined;
  products: readonly Product[];
  customers: readonly Customer[];
  cash: ServiceCash;
  onBack: () => void;
  /** Opens another order, which was just made out of this one. */
  onOpenOrder: (orderId: ServiceOrderId) => void;
}

/**
 * Shared by the waiting page and the loaded one, so the way back reads the same in both.
 */
const backLabel = "Volver a órdenes";

/** The working page of one order. */
export function ServiceOrderDetail(props: ServiceOrderDetailProps) {
  const { orderId, onBack } = props;
  const { data, error } = useServiceOrderDetail(orderId);
  // Data wins over an error: if both are there, the order stays on screen and the error becomes a
  // notice in it. Only without data does the error take the place of the loading sign.
  if (data) return <LoadedOrder {...props} detail={data} loadError={error} />;
  return (
    <PageContainer>
      <PageHeader title="Orden de servicio" backLabel={backLabel} onBack={onBack} />
      {error ? <Notice variant="danger">{error}</Notice> : <Loading label="Cargando la orden..." />}
    </PageContainer>
  );
}

interface LoadedOrderProps extends ServiceOrderDetailProps {
  detail: ServiceOrderDetailData;
  /**
   * Set when loading failed although earlier data is still shown; null otherwise.
   */
  loadError: string | null;
}

/**
 * Kept apart from the loading page so that its hooks and state start only once there is a detail
 * to work with.
 */
function LoadedOrder(props: LoadedOrderProps) {
  const { detail, loadError, isNew, notice, onBack } = props;
  const { order } = detail;
  const { store, isReadOnly } = useSession();
  const { scope, actor } = useServiceActor();
  // Recomputed only when the stored settings change, not with each tick of the clock. The optional
  // access covers a session without a store.
  const settings = useMemo(
    () => normalizeServiceSettings(store?.serviceSettings),
    [store?.serviceSettings],
  );
  // Badges and the check for unclaimed devices use this same time, so they move on while the page
  // stays open.
  const now = useMinuteClock().toISOString();
  const isClosed = isClosedServiceStatus(order.status);
  // Governs the lines, the unlock data and the photos. The action row asks only for a session that
  // isn't read-only, because a closed order can still be printed, for instance.
  const canWrite = !isReadOnly && !isClosed;
  // Drawing either dialog also requires an order that isn't closed. If the order is closed while
  // one is open, it disappears even though this value is still set.
  const [dialog, setDialog] = useState<"STATUS" | "EDIT" | null>(null);
  // Lives here because delivery can end in the charge panel or in the status actions, while the
  // documents bar is what shows the paper.
  const [paper, setPaper] = useState<ServicePaper | null>(null);
  // Both ways of delivering call this, so the delivery paper opens after either one.
  const showDelivery = () => setPaper("DELIVERY");
  // Records that a paper was printed or a WhatsApp message was used. A failure shows among the
  // notices of the page, but a load error takes precedence over it.
  const note = useAction((kind: ServiceEventKind, payload: ServiceOrderEvent["payload"]) =>
    serviceRegistry.serviceOrders.addEvent(scope, order.id, kind, payload, actor()),
  );

  // The notice that the order was saved needs a new order, no problem reported with it and the
  // status RECIBIDO, so it goes away once the status changes. Charging, delivery and cancelling
  // get no closed flag from here; CancelOrderAction, for one, hides itself. Debt, warnings and
  // stray payments stand outside the action row and are rendered in read-only sessions too.
  // Warnings and problems use their own text as key, so texts within one list have to differ.
  return (
    <PageContainer>
      <PageHeader
        title={order.number}
        subtitle={`${describeServiceDevice(order.device)} de ${order.customerName}`}
        backLabel={backLabel}
        onBack={onBack}
        isReadOnly={isReadOnly}
      />
      <div className={styles.badges}>
        <OrderStatusBadge status={order.status} />
        <OrderBadges order={order} now={now} settings={settings} />
      </div>
      {isNew && !notice && order.status === "RECIBIDO" && (
        <Notice variant="success">
          Orden guardada. Imprime la copia del cliente y la etiqueta, o avísale por WhatsApp.
        </Notice>
      )}
      {!isReadOnly && (
        <div className={styles.actions}>
          {!isClosed && (
            <ActionButton
              label="Cambiar estado"
              icon={ArrowRightLeft}
              variant="secondary"
              onClick={() => setDialog("STATUS")}
            />
          )}
          <ServiceChargePanel
            detail={detail}
            products={props.products}
            customers={props.customers}
            cash={props.cash}
            onDelivered={showDelivery}
          />
          <ServiceStatusActions
            detail={detail}
            settings={settings}
            onDelivered={showDelivery}
            onOpenOrder={props.onOpenOrder}
          />
          <ServiceDocumentsBar
            detail={detail}
            settings={settings}
            isUnclaimed={isUnclaimedDue(order, now, settings)}
            paper={paper}
            onPaperChange={setPaper}
            onPrinted={(printed) => note.run("PRINT", { paper: printed })}
            onWhatsApp={(message) => note.run("WHATSAPP", { message })}
          />
          {!isClosed && (
            <ActionButton
              label="Editar datos"
              icon={Pencil}
              variant="secondary"
              onClick={() => setDialog("EDIT")}
            />
          )}
          <CancelOrderAction detail={detail} />
        </div>
      )}
      <OrderDebt detail={detail} cash={props.cash} />
      {orderWarnings(detail).map((warning) => (
        <Notice key={warning} variant="warning">
          {warning}
        </Notice>
      ))}
      <StrayPartPayments detail={detail} currentShift={props.cash.currentShift} />
      {[notice, loadError ?? note.error].map(
        (problem) =>
          problem && (
            <Notice key={problem} variant="danger">
              {problem}
            </Notice>
          ),
      )}
      <div className={styles.panels}>
        <div className={styles.main}>
          <ServiceLinesSection
            detail={detail}
            products={props.products}
            cash={props.cash}
            canWrite={canWrite}
          />
        </div>
        <div className={styles.side}>
          <ServiceOrderDataPanel detail={detail} />
          <UnlockPanel order={order} canWrite={canWrite} />
          <ServicePhotosPanel detail={detail} canWrite={canWrite} />
        </div>
      </div>
      {dialog === "STATUS" && !isClosed && (
        <ServiceStatusDialog order={order} onClose={() => setDialog(null)} />
      )}
      {dialog === "EDIT" && !isClosed && (
        <ServiceOrderEditDialog order={order} onClose={() => setDialog(null)} />
      )}
    </PageContainer>
  );
}
