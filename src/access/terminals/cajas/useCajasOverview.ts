/*
 * Gathers the state of the tills for the screen and its hooks: the listed terminals, their groups
 * by store, the open shifts and the staff names. The stores are the group around the store in
 * session, and their ids narrow everything except the overview, which is fetched for the session's
 * store alone.
 */
import { useEffect, useState } from "react";
import { storeGroupOf } from "#admin/stores/storeScopeRules";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { CashShift } from "#core/db/records/cashShift";
import type { UserId } from "#core/db/records/ids";
import {
  type CajaOverview,
  groupCajasByStore,
  openShiftByTerminal,
  type Terminal,
} from "../cajaRules";
import { type TerminalControls, useFreshTerminals } from "../useTerminals";

/**
 * One constant array, so the fallback keeps the same identity from render to render.
 */
const noShifts: readonly CashShift[] = [];

export type CajasOverview = ReturnType<typeof useCajasOverview>;

/** The tills of a business as they are now. */
export function useCajasOverview(terminals: TerminalControls, thisDevice: Terminal) {
  const { storeId, stores: knownStores } = useSession();
  const { allTerminals } = terminals;
  const stores = storeGroupOf(storeId, knownStores);
  const storeIds = stores.map(({ id }) => id);
  // While allTerminals is still missing this is an empty list, not an error.
  const listed = (allTerminals ?? []).filter(({ tenantId }) => storeIds.includes(tenantId ?? ""));
  const now = useFreshTerminals(terminals, thisDevice);

  const [overview, setOverview] = useState<CajaOverview | null>(null);
  // Asks again whenever the terminals or the store change, so the figures follow an approval or a
  // removal. A failed request leaves the earlier figures standing.
  useEffect(() => {
    if (!allTerminals) return;
    // Set by the cleanup, so a late answer for an earlier store can't overwrite a newer one.
    let isOver = false;
    serviceRegistry.terminals.getCajaOverview(storeId).then(
      (found) => !isOver && setOverview(found),
      () => {}, // the last one stays
    );
    return () => {
      isOver = true;
    };
  }, [allTerminals, storeId]);

  // storeIds is a new array on each render; its joined text is what tells the query whether the
  // stores really changed.
  const openShifts =
    useLiveQuery(
      () => serviceRegistry.terminals.getOpenShifts(storeIds),
      [storeIds.join()],
      noShifts,
    ) ?? noShifts;
  const staff = useLiveQuery(
    () => serviceRegistry.users.getUsersByTenants(storeIds),
    [storeIds.join()],
  );

  return {
    now,
    stores,
    storeIds,
    listed,
    overview,
    groups: groupCajasByStore(listed, stores),
    openShifts,
    shiftsByTerminal: openShiftByTerminal(openShifts),
    /** Whose phone a waiter's device is. */
    nameOf: (waiter: UserId | null | undefined): string =>
      staff?.find(({ id }) => id === waiter)?.name ?? "",
  };
}
