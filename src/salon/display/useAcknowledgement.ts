import { useEffect, useEffectEvent, useState, useSyncExternalStore } from "react";
import { useSession } from "#app/session";
import type { StationId } from "#core/db/records/salon";
import { readDeviceState } from "#core/device/deviceState";
import { finishedSharedDishes } from "./kitchenCardRules";
import type { KitchenBoard } from "./useKitchenBoard";

/** Who is gone sooner only had a look. */
const lookMs = 10_000;

/**
 * Tells the devices that sent tickets that a kitchen sees them: they don't print them any more. So this counts only on
 * the store's own devices, never on a waiter's, and only while the page is in sight.
 */
export function useAcknowledgement(
  board: KitchenBoard,
  /** Null for every kitchen; undefined while it isn't known which one looks. */
  stationId: StationId | null | undefined,
): void {
  const { storeId, isReadOnly } = useSession();
  const isVisible = useSyncExternalStore(followVisibility, () => !document.hidden);
  const [isWatched, setIsWatched] = useState(false);
  const isInKitchen = isVisible && isWatched && !isReadOnly && stationId !== undefined;
  const { entries } = board;

  useEffect(() => {
    if (!isVisible) return;
    const timer = setTimeout(() => setIsWatched(true), lookMs);
    return () => clearTimeout(timer);
  }, [isVisible]);

  const answer = useEffectEvent(async () => {
    const device = readDeviceState();
    if (device?.status !== "APPROVED" || device.tenantId !== storeId) return;
    if (device.deviceClass === "WAITER") return;
    const unseen = entries.filter(
      ({ ticket }) => !ticket.ackedAt && (!stationId || ticket.stationId === stationId),
    );
    if (unseen.length > 0) await board.acknowledge(unseen.map(({ ticket }) => ticket.id));
    const finished = finishedSharedDishes(entries);
    if (finished.length > 0) await board.advance(finished, "READY");
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: whenever the tickets or the kitchen change
  useEffect(() => {
    if (isInKitchen) void answer();
  }, [entries, stationId, isInKitchen]);
}

function followVisibility(onChange: () => void) {
  document.addEventListener("visibilitychange", onChange);
  return () => document.removeEventListener("visibilitychange", onChange);
}
