import { PackageSearch } from "lucide-react";
import { useState } from "react";
import { PurchaseOrdersScreen } from "#purchasing/orders/PurchaseOrdersScreen";
import { LeaveQuestion } from "../lifecycle/LeaveQuestion";
import { guardNavigation } from "../widgets/navigationGuard";
import type { ViewContext } from "./viewContext";

/** What was typed into an order ends with its page: whoever leaves it then is asked first. */
export function PurchaseOrdersView({ context }: { context: ViewContext }) {
  const [isChanged, setIsChanged] = useState(false);
  return (
    <>
      <PurchaseOrdersScreen
        onChangedChange={setIsChanged}
        onLeaveOrder={guardNavigation}
        onBackToApps={context.onBackToApps}
      />
      <LeaveQuestion isHolding={isChanged} label="Salir sin guardar" icon={PackageSearch}>
        El pedido tiene cambios sin guardar. Si sales ahora, se pierden.
      </LeaveQuestion>
    </>
  );
}
