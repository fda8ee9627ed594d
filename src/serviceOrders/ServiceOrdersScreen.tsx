import { useState } from "react";
import { isAdminUser } from "#admin/staff/roleRules";
import { useSession } from "#app/session";
import { usePageBack } from "#app/widgets/usePageBack";
import type { Customer } from "#core/db/records/customer";
import type { Product } from "#core/db/records/product";
import type { Sale } from "#core/db/records/sale";
import type { ServiceOrderId } from "#core/db/records/serviceOrder";
import { ServiceOrderBoard } from "./board/ServiceOrderBoard";
import { type ServiceCash, ServiceOrderDetail } from "./detail/ServiceOrderDetail";
import { ServiceIntakeWizard } from "./intake/ServiceIntakeWizard";
import { useServicePhotoSync } from "./photos/useServicePhotoSync";
import { ServiceSettingsPage } from "./settings/ServiceSettingsPage";
import { ServiceSummaryView } from "./summary/ServiceSummaryView";
import { useUnlockKey } from "./unlock/useUnlockKey";

interface ServiceOrdersScreenProps {
  products: readonly Product[];
  customers: readonly Customer[];
  /** All of them, or null while some are on their way. */
  sales: readonly Sale[] | null;
  cash: ServiceCash;
  /** Resolves once the frame knows the store's new record. */
  onStoreChanged: () => Promise<void>;
  onBack: () => void;
}

type OpenPage =
  | { readonly kind: "BOARD" | "NEW" | "SETTINGS" | "SUMMARY" }
  | {
      readonly kind: "DETAIL";
      readonly orderId: ServiceOrderId;
      /** It was stored a moment ago. */
      readonly isNew?: boolean;
      /** What went wrong with it then. */
      readonly notice?: string | undefined;
    };

const board: OpenPage = { kind: "BOARD" };

/** The repair workshop: what came in, what is promised, what waits for its owner. */
export function ServiceOrdersScreen(props: ServiceOrdersScreenProps) {
  const { products, customers, cash, onBack } = props;
  const [page, setPage] = useState(board);
  const toBoard = () => setPage(board);
  const goBack = usePageBack(toBoard, page.kind !== "BOARD");

  const { user, isReadOnly } = useSession();
  useServicePhotoSync();
  useUnlockKey();
  const canChangeSettings = isAdminUser(user) && !isReadOnly;

  if (page.kind === "SUMMARY") return <ServiceSummaryView sales={props.sales} onBack={goBack} />;
  if (page.kind === "SETTINGS" && canChangeSettings) {
    return <ServiceSettingsPage onStoreChanged={props.onStoreChanged} onBack={goBack} />;
  }
  if (page.kind === "NEW") {
    return (
      <ServiceIntakeWizard
        customers={customers}
        products={products}
        onBack={goBack}
        onCancel={toBoard}
        onCreated={(orderId, notice) => setPage({ kind: "DETAIL", orderId, isNew: true, notice })}
      />
    );
  }
  if (page.kind === "DETAIL") {
    return (
      <ServiceOrderDetail
        key={page.orderId}
        orderId={page.orderId}
        isNew={page.isNew}
        notice={page.notice}
        products={products}
        customers={customers}
        cash={cash}
        onBack={goBack}
        onOpenOrder={(orderId) => setPage({ kind: "DETAIL", orderId, isNew: true })}
      />
    );
  }
  return (
    <ServiceOrderBoard
      onBack={onBack}
      onSettings={canChangeSettings ? () => setPage({ kind: "SETTINGS" }) : undefined}
      onSummary={() => setPage({ kind: "SUMMARY" })}
      onNew={() => setPage({ kind: "NEW" })}
      onOpen={(orderId) => setPage({ kind: "DETAIL", orderId })}
    />
  );
}
