import { PackageCheck } from "lucide-react";
import { useState } from "react";
import { ReceptionPhoneScreen } from "#purchasing/reception/phone/ReceptionPhoneScreen";
import { ReceptionScreen } from "#purchasing/reception/ReceptionScreen";
import { LeaveQuestion } from "../lifecycle/LeaveQuestion";
import { useUnloadWarning } from "../lifecycle/useUnloadWarning";
import { sendThen } from "./sendThen";
import type { ViewContext } from "./viewContext";

/** A document that isn't registered yet ends with the screen: whoever leaves then is asked first. */
const Reception = ({ context, isPhone }: { context: ViewContext; isPhone: boolean }) => {
  const [isBegun, setIsBegun] = useState(false);
  useUnloadWarning(isBegun);
  const store = {
    products: context.products,
    rawMaterials: context.rawMaterials,
    onRefresh: sendThen(context.reloadInventory),
    onBegunChange: setIsBegun,
  };

  return (
    <>
      {isPhone ? (
        <ReceptionPhoneScreen {...store} />
      ) : (
        <ReceptionScreen {...store} onBackToApps={context.onBackToApps} />
      )}
      <LeaveQuestion isHolding={isBegun} label="Salir sin registrar" icon={PackageCheck}>
        La recepción tiene datos sin registrar. Si sales ahora, se pierden.
      </LeaveQuestion>
    </>
  );
};

export const ReceptionView = ({ context }: { context: ViewContext }) => (
  <Reception context={context} isPhone={false} />
);

export const ReceptionPhoneView = ({ context }: { context: ViewContext }) => (
  <Reception context={context} isPhone />
);
