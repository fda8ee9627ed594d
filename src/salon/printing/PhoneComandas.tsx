import { useEffect } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useFormFactor } from "#app/widgets/formFactor";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import { useNow } from "#app/widgets/useNow";
import type { TenantId } from "#core/db/records/ids";
import { PreBillModal } from "#documents/tickets/PreBillModal";
import { unprintedText } from "./useComandaQueue";

/**
 * A till of a restaurant, whatever its screen shows and whoever is signed in: it hears at once what phones send, and shows
 * what no ticket printer took.
 */
export function PhoneComandas({ storeId }: { storeId: TenantId }) {
  const { phoneTickets } = serviceRegistry;
  useEffect(() => serviceRegistry.salonRing.listen(), []);
  const now = useNow(5_000); // that no till printed it is told by the time alone
  const shown = useLiveQuery(() => phoneTickets.getShown(), [now]);
  // Nobody carries a paper from an owner's phone to the kitchen.
  const isPhone = useFormFactor().formFactor === "PHONE";
  if (!shown || isPhone) return null;
  const finish = () => void phoneTickets.finishShown(shown.id);
  return (
    <PreBillModal
      key={shown.id}
      storeId={storeId}
      blocks={shown.blocks}
      title="Comanda"
      closeLabel="Cerrar la comanda"
      printLabel="Imprimir comanda"
      untilPrinted={unprintedText}
      comesByItself
      onPrinted={finish}
      onClose={finish}
    />
  );
}
