import { PackageCheck } from "lucide-react";
import { useState } from "react";
import { ReceptionScreen } from "#purchasing/reception/ReceptionScreen";
import { LeaveQuestion } from "../lifecycle/LeaveQuestion";
import { useUnloadWarning } from "../lifecycle/useUnloadWarning";
import { sendThen } from "./sendThen";
import type { ViewContext } from "./viewContext";

/** A document that isn't registered yet ends with the screen: whoever leaves then is asked first. */
export function ReceptionView({ context }: { context: ViewContext }) {
  const [isBegun, setIsBegun] = useState(false);
  useUnloadWarning(isBegun);

  return (
    <>
      <ReceptionScreen
        products={context.products}
        rawMaterials={context.rawMaterials}
        onRefresh={sendThen(context.reloadInventory)}
        onBegunChange={setIsBegun}
        onBackToApps={context.onBackToApps}
      />
      <LeaveQuestion isHolding={isBegun} label="Salir sin registrar" icon={PackageCheck}>
        La recepción tiene datos sin registrar. Si sales ahora, se pierden.
      </LeaveQuestion>
    </>
  );
}
