import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { useAction } from "#app/widgets/useAction";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import { billingFailure } from "./useCompanyBillingConfig";

/** The key with which this device signs the store's documents. */
export function useDeviceSigningKey() {
  const { storeId } = useSession();
  const { companyBilling } = serviceRegistry;
  const [label, setLabel] = useState("");
  const [notice, setNotice] = useState<string | null>(null);
  const status = useLiveQuery(
    () => companyBilling.readSigningStatus(storeId).catch(() => null),
    [storeId],
  );
  const enable = useAction(async () => {
    setNotice(null);
    disable.clearError();
    await companyBilling.enableSigning(storeId, label);
    setLabel("");
    setNotice("Firma habilitada en esta caja");
  }, billingFailure);
  const disable = useAction(async () => {
    setNotice(null);
    enable.clearError();
    await companyBilling.disableSigning(storeId);
    setNotice("Firma quitada de esta caja. Los comprobantes se firman en el servidor");
  }, billingFailure);
  return {
    status: status ?? null,
    /** What somebody types as the till's name. */
    label,
    setLabel,
    enable,
    disable,
    isWorking: enable.isRunning || disable.isRunning,
    error: enable.error ?? disable.error,
    notice,
  };
}
