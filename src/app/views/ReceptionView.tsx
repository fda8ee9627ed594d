import { PackageCheck } from "lucide-react";
import { type ReactNode, useState } from "react";
import { ReceptionPhoneScreen } from "#purchasing/reception/phone/ReceptionPhoneScreen";
import { ReceptionScreen } from "#purchasing/reception/ReceptionScreen";
import { LeaveQuestion } from "../lifecycle/LeaveQuestion";
import type { ViewContext } from "./viewContext";

export const ReceptionView = ({ context }: { context: ViewContext }) => (
  <HeldReception>
    {(onBegunChange) => (
      <ReceptionScreen
        products={context.products}
        rawMaterials={context.rawMaterials}
        onRefresh={context.reloadInventory}
        onBegunChange={onBegunChange}
        onBackToApps={context.onBackToApps}
      />
    )}
  </HeldReception>
);

export const ReceptionPhoneView = ({ context }: { context: ViewContext }) => (
  <HeldReception>
    {(onBegunChange) => (
      <ReceptionPhoneScreen
        products={context.products}
        rawMaterials={context.rawMaterials}
        onRefresh={context.reloadInventory}
        onBegunChange={onBegunChange}
      />
    )}
  </HeldReception>
);

interface HeldReceptionProps {
  children: (onBegunChange: (isBegun: boolean) => void) => ReactNode;
}

/** A document that isn't registered yet ends with the screen: whoever leaves then is asked first. */
function HeldReception({ children }: HeldReceptionProps) {
  const [isBegun, setIsBegun] = useState(false);
  return (
    <>
      {children(setIsBegun)}
      <LeaveQuestion isHolding={isBegun} label="Salir sin registrar" icon={PackageCheck}>
        La recepción tiene datos sin registrar. Si sales ahora, se pierden.
      </LeaveQuestion>
    </>
  );
}
