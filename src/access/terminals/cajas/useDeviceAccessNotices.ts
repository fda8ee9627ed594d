/*
 * Merges two sources into one list of waiting devices: pending access requests, and listed
 * terminals that are pending without such a request. Each becomes a notice that carries its own
 * decide function, so the caller answers both kinds alike. Requests are read again as time ticks
 * on, while the terminals come from the caller's list.
 */
import {
  decideDeviceAccessRequest,
  describeDeviceAccessRequests,
} from "#access/notifications/deviceAccessRequests";
import { loadPendingRequests } from "#access/notifications/useNotifications";
import { useSession } from "#app/session";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import { useNow } from "#app/widgets/useNow";
import type { IsoTime, TenantId } from "#core/db/records/ids";
import { deviceFingerprint } from "#core/device/deviceInfo";
import type { Terminal } from "../cajaRules";
import type { TerminalControls } from "../useTerminals";

/**
 * In milliseconds, so ten seconds; it is the pace at which now moves on and the requests are
 * looked up again.
 */
const lookEveryMs = 10_000;

/** A device that waits to be let in: it asked for it, or only stands on the list. */
export interface DeviceNotice {
  readonly id: string;
  /** Who asks from where, or the name of the device. */
  readonly title: string;
  readonly deviceName: string;
  /** By which it is recognised: its own screen shows it. */
  readonly code: string;
  readonly person: string;
  readonly at: IsoTime;
  /** The account is a waiter's: the device will take orders and charge nothing. */
  readonly isWaiter: boolean;
  readonly decide: (approve: boolean) => Promise<void>;
}

/** The newest first. */
export function useDeviceAccessNotices(
  storeIds: readonly TenantId[],
  listed: readonly Terminal[],
  terminals: TerminalControls,
): readonly DeviceNotice[] {
  const { user, storeId } = useSession();
  const now = useNow(lookEveryMs);
  // now is among the dependencies on purpose: each tick reruns the query, and without it a new
  // request might not show up while the screen stays open.
  const requests =
    useLiveQuery(async () => {
      const pending = await loadPendingRequests(storeIds, now);
      const asking = pending.filter(({ action }) => action === "DEVICE_ACCESS");
      return describeDeviceAccessRequests(asking, now);
    }, [storeIds.join(), now]) ?? [];

  const asked = requests.map((request): DeviceNotice => {
    // A request that doesn't say it is for a waiter counts as one for a till.
    const { id, summary, payload, requestedByName, requestedAt, waiterAccess = false } = request;
    return {
      id,
      title: summary,
      deviceName: typeof payload.deviceName === "string" ? payload.deviceName : summary,
      code: deviceFingerprint(request.deviceId),
      person: requestedByName,
      at: requestedAt,
      isWaiter: waiterAccess,
      // The refresh isn't awaited: the answer counts as given once the decision is through, and
      // the terminals catch up after it.
      async decide(approve) {
        await decideDeviceAccessRequest(id, approve, user, undefined);
        void terminals.refresh();
      },
    };
  });
  // Keeps a device from showing twice: if terminal "t1" is pending and a request has deviceId
  // "t1", only the request is turned into a notice.
  const askingDevices = requests.map(({ deviceId }) => deviceId);
  const waiting = listed
    .filter(({ id, status }) => status === "PENDING" && !askingDevices.includes(id))
    .map((terminal): DeviceNotice => {
      const { id, fingerprint, deviceName, tenantId, requestedBy, requestedAt, registeredAt } =
        terminal;
      // A terminal without a store is approved into the one in session.
      const approval = { deviceName, tenantId: tenantId ?? storeId };
      return {
        id,
        title: deviceName,
        deviceName,
        code: fingerprint ?? "",
        person: requestedBy ?? "",
        at: requestedAt ?? registeredAt,
        isWaiter: false,
        // Refusing a listed terminal sets it to REVOKED rather than deleting it, and it then no
        // longer passes the PENDING filter above.
        decide: (approve) =>
          approve ? terminals.approve(id, approval) : terminals.updateStatus(id, "REVOKED"),
      };
    });
  return [...asked, ...waiting].sort((a, b) => (a.at < b.at ? 1 : -1));
}
