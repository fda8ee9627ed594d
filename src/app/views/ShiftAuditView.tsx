import { Wallet } from "lucide-react";
import { ActionButton } from "#app/widgets/ActionButton";
import { EmptyState } from "#app/widgets/EmptyState";
import { ShiftAuditScreen } from "#cash/shiftAudit/ShiftAuditScreen";
import { canOpenModule } from "../accessRules/viewRules";
import { serviceRegistry } from "../serviceRegistry";
import { useSession } from "../session";
import type { ViewContext } from "./viewContext";

export function ShiftAuditView({ context }: { context: ViewContext }) {
  const { currentShift, sales } = context;
  const { user } = useSession();
  if (!currentShift) {
    return (
      <EmptyState
        icon={Wallet}
        title="No hay un turno de caja abierto actualmente."
        action={
          <ActionButton
            label="Volver al Punto de Venta"
            onClick={() => context.onNavigate("POS")}
          />
        }
      />
    );
  }
  return (
    <ShiftAuditScreen
      shifts={serviceRegistry.shifts}
      shift={currentShift}
      sales={sales}
      onBackToPos={context.onBackToApps}
      backButtonLabel="Atras"
      onRequestCloseShift={context.onRequestCloseShift}
      onRequestCashMovement={context.onRequestCashMovement}
      onRequestChangePayment={context.onRequestChangePayment}
      onReprintSale={context.onReprintSale}
      canExportClosings={canOpenModule(user, "AUDIT_HUB")}
    />
  );
}
