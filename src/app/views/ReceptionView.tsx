import { PackageCheck } from "lucide-react";
import { useState } from "react";
import { ConfirmDialog } from "#app/widgets/ConfirmDialog";
import { useAction } from "#app/widgets/useAction";
import { ReceptionScreen } from "#purchasing/reception/ReceptionScreen";
import { useHeldNavigation } from "../lifecycle/useHeldNavigation";
import { useUnloadWarning } from "../lifecycle/useUnloadWarning";
import { sendThen } from "./sendThen";
import type { ViewContext } from "./viewContext";

/** A document that isn't registered yet ends with the screen: whoever leaves then is asked first. */
export function ReceptionView({ context }: { context: ViewContext }) {
  const [isBegun, setIsBegun] = useState(false);
  const { held, stay } = useHeldNavigation(isBegun);
  useUnloadWarning(isBegun);
  const leave = useAction(async () => held?.proceed());

  return (
    <>
      <ReceptionScreen
        products={context.products}
        rawMaterials={context.rawMaterials}
        onRefresh={sendThen(context.reloadInventory)}
        onBegunChange={setIsBegun}
        onBackToApps={context.onBackToApps}
      />
      {held && (
        <ConfirmDialog
          title="¿Salir sin registrar?"
          icon={PackageCheck}
          confirmLabel="Salir sin registrar"
          isDanger
          action={leave}
          onClose={stay}
        >
          La recepción tiene datos sin registrar. Si sales ahora, se pierden.
        </ConfirmDialog>
      )}
    </>
  );
}
