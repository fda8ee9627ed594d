import { useEffect, useState } from "react";
import { PhysicalInventoryScreen } from "#stock/count/PhysicalInventoryScreen";
import { setSaleInProgress } from "../boot/saleInProgress";
import type { ViewContext } from "./viewContext";

export function PhysicalInventoryView({ context }: { context: ViewContext }) {
  const [isCounting, setIsCounting] = useState(false);

  // As with a ticket, the page doesn't reload itself under somebody who counts.
  useEffect(() => {
    setSaleInProgress(isCounting);
    return () => setSaleInProgress(false);
  }, [isCounting]);

  return (
    <PhysicalInventoryScreen
      products={context.products}
      onCountingChange={setIsCounting}
      onBackToApps={context.onBackToApps}
    />
  );
}
