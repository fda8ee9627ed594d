import { useSession } from "#app/session";
import { activeDeviceIdentity } from "#core/device/deviceIdentity";

/** Whose orders these are, and who changes them now. */
export function useServiceActor() {
  const { user, storeId } = useSession();
  const scope = { tenantId: storeId, storeId };
  const actor = () => ({ actorId: user.id, now: new Date().toISOString() });
  /** What the input of a line says of the person who enters it. */
  const author = () => ({
    createdBy: user.id,
    deviceId: activeDeviceIdentity().deviceId,
    now: new Date().toISOString(),
  });
  return { scope, actor, author };
}
