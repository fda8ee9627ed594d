import { Lock } from "lucide-react";
import { Fragment } from "react";
import { deviceAllowsView, waiterDeviceText } from "#admin/modules/modulePermissionRules";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { EmptyState } from "#app/widgets/EmptyState";
import { useFormFactor } from "#app/widgets/formFactor";
import { cachedDeviceClass } from "#core/device/deviceState";
import { canOpenView } from "./canOpenView";
import { ModuleLoadingSkeleton } from "./ModuleLoadingSkeleton";
import { moduleRegistry } from "./moduleRegistry";
import type { ViewContext } from "./viewContext";

interface ViewOutletProps {
  currentView: string;
  context: ViewContext;
}

/** The open module, or why it can't be opened. */
export function ViewOutlet({ currentView, context }: ViewOutletProps) {
  const { formFactor } = useFormFactor();
  const { user, storeId } = useSession();
  const { isReady, hasAllSales, onNavigate } = context;
  const view = moduleRegistry.get(currentView);

  if (!deviceAllowsView(cachedDeviceClass(), currentView)) {
    return (
      <EmptyState
        icon={Lock}
        title="Módulo Restringido"
        description={`${waiterDeviceText} Abre este módulo en una caja o en otra computadora.`}
        action={<ActionButton label="Volver al inicio" onClick={context.onBackToApps} />}
      />
    );
  }
  if (!view || !canOpenView(currentView, user)) {
    return (
      <EmptyState
        icon={Lock}
        title="Módulo Restringido"
        description="No tienes permisos asignados para acceder a este módulo. Solicita acceso a tu administrador en Personal & Cajeros."
        action={<ActionButton label="Volver al Punto de Venta" onClick={() => onNavigate("POS")} />}
      />
    );
  }
  // Half a history would show wrong totals.
  if (!isReady || (view.needsAllSales && !hasAllSales)) return <ModuleLoadingSkeleton />;
  const render = (formFactor === "PHONE" && view.renderPhone) || view.render;
  return <Fragment key={`${view.id} ${storeId}`}>{render(context)}</Fragment>;
}
