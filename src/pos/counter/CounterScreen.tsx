import { useState } from "react";
import { canChargeOnFormFactor } from "#access/deviceState/chargingRules";
import { useFormFactor } from "#app/widgets/formFactor";
import { PosCounter, type PosCounterProps } from "./PosCounter";
import { type PhoneWays, PosPhonePanel } from "./ticketPanel/PosPhonePanel";

/** Rings up and charges. A phone only says where that is done, but a ticket in progress stays on any window. */
export function CounterScreen(screen: PosCounterProps & PhoneWays) {
  const { onOpenModule, canOpen, onCartChange, ...props } = screen;
  const { formFactor } = useFormFactor();
  const [hasLines, setHasLines] = useState(false);

  if (!canChargeOnFormFactor(formFactor) && !hasLines) {
    return (
      <PosPhonePanel
        onOpenModule={onOpenModule}
        canOpen={canOpen}
        onBackToApps={props.onBackToApps}
      />
    );
  }
  return (
    <PosCounter
      {...props}
      onCartChange={(isInProgress) => {
        setHasLines(isInProgress);
        onCartChange(isInProgress);
      }}
    />
  );
}
