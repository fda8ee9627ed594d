import { type LocalDatabase, localDb } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import { storeGroupIds } from "#core/db/storeGroup";
import { isNetworkFailure } from "../device/networkFailure";
import { fetchBusiness, reconcileCloudStores, registerLocalStores } from "./cloudStores";
import { findLostChanges } from "./lostChanges";
import { recoverLostRecords } from "./lostRecords";
import { type PullOptions, pullChanges } from "./pull";
import { pushChanges } from "./push";
import { runExclusively } from "./runExclusively";
import { applyWaiterScope } from "./waiterScope";

export interface SyncCycleOutcome {
  readonly success: boolean;
  /** The stores that took part; absent when it never came to sending. */
  readonly scope?: readonly TenantId[];
  /** Records stored by the backend, and records received from it. */
  readonly uploaded: number;
  readonly downloaded: number;
  /** Did records or the list of stores change here? */
  readonly dataChanged: boolean;
  readonly tenantsChanged: boolean;
  /** Stores that exist only here and could not be registered. */
  readonly skippedTenantIds: readonly TenantId[];
  readonly error?: string;
  readonly isNetworkError?: boolean;
  /** What the backend refused, ready to show. */
  readonly rowError?: string;
}

export const storeNotRegisteredText =
  "La tienda activa no está registrada en la nube o este equipo no está autorizado para ella: sus datos siguen solo en este equipo";

const nothing = {
  success: false,
  uploaded: 0,
  downloaded: 0,
  dataChanged: false,
  tenantsChanged: false,
  skippedTenantIds: [],
};

/** Brings a store and the rest of its business into step with the backend, after any cycle that is still at work. */
export const syncStore = (
  storeId: TenantId,
  db: LocalDatabase = localDb,
  options: PullOptions = {},
): Promise<SyncCycleOutcome> =>
  runExclusively(`zelto-sync:${db.name}`, () => runSyncCycle(storeId, db, options));

async function runSyncCycle(
  storeId: TenantId,
  db: LocalDatabase,
  options: PullOptions,
): Promise<SyncCycleOutcome> {
  try {
    const groupIds = await storeGroupIds(db, storeId);
    const business = await fetchBusiness(groupIds[0] ?? storeId, db);
    if (!business) {
      return { ...nothing, error: "No se pudo consultar la nube", isNetworkError: true };
    }

    const { closed, isChanged } = await reconcileCloudStores(db, business, groupIds);
    const cloudIds = business.stores.map(({ id }) => id);
    const localOnly = groupIds.filter((id) => !cloudIds.includes(id) && !closed.includes(id));
    const registered = await registerLocalStores(db, localOnly);
    const scope = [...cloudIds, ...registered];
    const progress = {
      ...nothing,
      dataChanged: isChanged,
      tenantsChanged: isChanged,
      skippedTenantIds: localOnly.filter((id) => !registered.includes(id)),
    };
    if (!scope.includes(storeId)) return { ...progress, error: storeNotRegisteredText };

    await applyWaiterScope(db, scope);
    await findLostChanges(db, scope);
    const { changedEntities, downloaded, ...pulled } = await pullChanges(scope, db, options);
    const received = {
      ...progress,
      downloaded,
      dataChanged: isChanged || changedEntities.size > 0,
      tenantsChanged: isChanged || changedEntities.has("tenants"),
    };
    if (!pulled.success) return { ...received, ...pulled };

    const { lost = [], changedEntities: answered, ...pushed } = await pushChanges(scope, db);
    const recovered = await recoverLostRecords(db, lost).catch(() => 0); // tried again by the next cycle
    return {
      ...received,
      ...pushed,
      scope,
      // Every sale comes back with a mark that it arrived: that is no news for the screens.
      dataChanged: received.dataChanged || recovered > 0 || hasNews(answered),
      tenantsChanged: received.tenantsChanged || answered.has("tenants"),
    };
  } catch (error) {
    const message = (error instanceof Error && error.message) || "Fallo de conexion";
    return { ...nothing, error: message, isNetworkError: isNetworkFailure(message) };
  }
}

const hasNews = (changedEntities: ReadonlySet<string>): boolean =>
  changedEntities.size > (changedEntities.has("sales") ? 1 : 0);
