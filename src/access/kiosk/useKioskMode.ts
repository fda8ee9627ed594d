import { useEffect, useState } from "react";
import { isAdminUser } from "#admin/staff/roleRules";
import {
  getKioskStatus,
  type KioskStatus,
  noteKioskBusiness,
  readKioskBusiness,
  readKioskFlag,
  startKioskMode,
  stopKioskMode,
} from "#app/host/kioskMode";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { useAction } from "#app/widgets/useAction";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import { useNow } from "#app/widgets/useNow";
import { foreignKioskText } from "./kioskRules";

const lookEveryMs = 5000;

/** Is the application pinned, and what can the person here do about it? For devices that have a kiosk mode. */
export function useKioskMode() {
  const { user, storeId, stores } = useSession();
  const { approvals } = serviceRegistry;
  const isAdmin = isAdminUser(user);
  const [enabled, setEnabled] = useState(readKioskFlag);
  const [status, setStatus] = useState<KioskStatus | null>(null);

  const [pinnedBy, setPinnedBy] = useState(readKioskBusiness);
  const refusal = enabled ? foreignKioskText(pinnedBy, user, stores) : null;

  async function refresh(): Promise<void> {
    setEnabled(readKioskFlag());
    setPinnedBy(readKioskBusiness());
    setStatus(await getKioskStatus());
  }

  const now = useNow(lookEveryMs);
  // biome-ignore lint/correctness/useExhaustiveDependencies: an approved request ends it from outside: it looks now and then.
  useEffect(() => void refresh().catch(() => {}), [now]);

  /** What this person asked for on this device, until it has been done or refused. */
  const findOpenRequest = async () => {
    const open = await approvals.getOpenRequestsFromDevice(storeId);
    return (
      open.find(
        ({ action, requestedById }) => action === "KIOSK_EXIT" && requestedById === user.id,
      ) ?? null
    );
  };
  const pending = useLiveQuery(findOpenRequest, [storeId, user.id]) ?? null;

  async function askToLeave(): Promise<void> {
    if (!storeId) throw new Error("Elija una tienda antes de pedir la salida.");
    if (await findOpenRequest()) return;
    await approvals.submitRequest({
      tenantId: storeId,
      action: "KIOSK_EXIT",
      payload: {},
      summary: "Salir del modo kiosco en este equipo",
      reason: "Salida del modo kiosco",
      requestedById: user.id,
      requestedByName: user.name,
    });
  }

  const change = useAction(async (act: () => Promise<unknown>) => {
    try {
      if (refusal) throw new Error(refusal);
      await act();
    } finally {
      await refresh();
    }
  }, "No se pudo cambiar el modo kiosco");

  return {
    enabled,
    status,
    pending,
    busy: change.isRunning,
    error: change.error,
    isAdmin,
    /** Why nobody of this person's business may free the device, or null. */
    refusal,
    enable: () =>
      change.run(async () => {
        if (!isAdmin) throw new Error("Solo un administrador activa el modo kiosco.");
        await startKioskMode();
        noteKioskBusiness(user.role === "SUPERADMIN" ? storeId : user.tenantId);
      }),
    /** An administrator leaves at once, everybody else asks for it. */
    exit: () => change.run(isAdmin ? stopKioskMode : askToLeave),
  };
}
