import { noteKioskBusiness, readKioskBusiness } from "#app/host/kioskMode";
import { type LocalDatabase, localDb } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import { storeGroupIds } from "#core/db/storeGroup";
import { readStored, readStoredJson, removeStored, writeStored } from "#core/device/browserStorage";
import { activeDeviceBusinessId, selectBusinessKey } from "#core/device/deviceIdentity";
import {
  type DeviceState,
  readDeviceState,
  waitingBusinessId,
  writeDeviceState,
} from "#core/device/deviceState";
import { getDeviceStatusWithRetry, unregisteredDeviceState } from "../deviceAccess/deviceStatus";
import { remoteAdminTenantId } from "../remoteAdmin/remoteAdminMarker";
import { clearLocalSession } from "../session/localSession";
import type { WipeOutcome } from "../session/wipeTenantIfIdle";

export interface DeviceSnapshot {
  readonly deviceState: DeviceState;
  /** Nothing is known of this device yet, and the backend is being asked. */
  readonly isTerminalChecking: boolean;
  readonly isCloudReachable: boolean;
  /** What became of the business's data when this device was last taken out of it. */
  readonly wipeOutcome: WipeOutcome | null;
}

const checkEveryMs = 60_000;
const checkWaitMs = 8000;

/** What the backend says about this device, kept up to date, and what follows from it for the data on it. */
export class DeviceRegistration {
  #snapshot: DeviceSnapshot;
  #check: Promise<void> | null = null;
  readonly #listeners = new Set<() => void>();

  constructor(
    private readonly db: LocalDatabase = localDb,
    private readonly askBackend = getDeviceStatusWithRetry,
  ) {
    const known = readDeviceState();
    this.#snapshot = {
      deviceState: known ?? unregisteredDeviceState(),
      isTerminalChecking: !known,
      isCloudReachable: true,
      wipeOutcome: null,
    };
  }

  getSnapshot = (): DeviceSnapshot => this.#snapshot;

  subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };

  /** Asks now, every minute, and whenever there is a reason to. Answers the way to stop. */
  watch(): () => void {
    const over = new AbortController();
    const check = () => void this.check();
    void this.#holdStart(this.check());
    const timer = setInterval(check, checkEveryMs);
    window.addEventListener("online", check, over);
    const checkWhenSeen = () => document.visibilityState === "visible" && check();
    document.addEventListener("visibilitychange", checkWhenSeen, over);
    return () => {
      clearInterval(timer);
      over.abort();
    };
  }

  /** Asks the backend now, or joins whoever is asking already. */
  check(): Promise<void> {
    this.#check ??= this.#askForIdentityInUse().finally(() => {
      this.#check = null;
    });
    return this.#check;
  }

  /** Takes over what the backend has just said. What belongs to a business that the device has left goes with it. */
  async accept(state: DeviceState): Promise<void> {
    const before = readDeviceState();
    const own = businessOf(state);
    const isLeaving = wasDeleted(before, state) || isWipeDue(state);
    // Noted before the state is: whatever happens in between, the wipe isn't forgotten.
    if (isLeaving) rememberWipe(own);
    if (state.status === "APPROVED") rememberWipe(null);
    const isMoved = wasMoved(before, state);
    const former = formerBusinesses().filter((businessId) => businessId !== own);
    if (isMoved && before?.businessId) former.push(before.businessId);
    // The next question may be about another business, for which the device goes on.
    if (isLeaving && own) former.push(own);
    rememberFormer(former);
    writeDeviceState(state);
    if (isMoved && !remoteAdminTenantId()) await clearLocalSession(this.db);
    const { wipeOutcome } = this.#snapshot;
    const isAtHome = state.status === "APPROVED" && former.length === 0;
    this.#publish({ deviceState: state, wipeOutcome: isAtHome ? null : wipeOutcome });
    await this.#passOnKiosk(before, state);

    const leaving = isLeaving && !own ? [...former, null] : former;
    // A manager who works here from afar still needs the data, and sends what was left behind.
    if (leaving.length > 0 && !remoteAdminTenantId()) await this.#wipe(leaving);
  }

  async #wipe(storeIds: readonly (TenantId | null)[]): Promise<void> {
    const { wipeTenantIfIdle } = await import("../session/wipeTenantIfIdle"); // few devices ever need it
    let pendingCount = 0;
    for (const storeId of storeIds) {
      const outcome = await wipeTenantIfIdle(storeId, this.db);
      pendingCount += outcome.pendingCount;
      if (!outcome.wiped) continue;
      rememberFormer(formerBusinesses().filter((businessId) => businessId !== storeId));
      if (storeId === rememberedWipe()) rememberWipe(null);
    }
    this.#publish({ wipeOutcome: { wiped: pendingCount === 0, pendingCount } });
  }

  /** Uses the identity that this device has in a business, or the one with which it waits for people. */
  async selectBusiness(businessId: TenantId | null): Promise<void> {
    if (await this.#switchTo(businessId)) await this.#holdStart(this.check());
  }

  /** Answers whether it is another one than before. */
  async #switchTo(businessId: TenantId | null): Promise<boolean> {
    if (!(await selectBusinessKey(businessId ?? waitingBusinessId()))) return false;
    const known = readDeviceState();
    const deviceState = known ?? unregisteredDeviceState();
    this.#publish({ deviceState, isTerminalChecking: !known, wipeOutcome: null });
    return true;
  }

  /** A pinned device that is moved to another business obeys that one; one that was deleted, any administrator. */
  async #passOnKiosk(before: DeviceState | null, after: DeviceState): Promise<void> {
    const pinnedBy = readKioskBusiness();
    if (!pinnedBy || !before?.tenantId || !after.tenantId) return;
    const isDeleted = wasDeleted(before, after);
    if (!isDeleted && before.tenantId === after.tenantId) return;
    const stores = await storeGroupIds(this.db, before.tenantId);
    if (stores.includes(pinnedBy)) noteKioskBusiness(isDeleted ? null : after.tenantId);
  }

  /** The start screen waits for an answer, but not for ever. */
  async #holdStart(check: Promise<void>): Promise<void> {
    const goOn = () => this.#publish({ isTerminalChecking: false });
    const timer = setTimeout(goOn, checkWaitMs);
    await check;
    clearTimeout(timer);
    goOn();
  }

  async #askForIdentityInUse(): Promise<void> {
    let businessId: TenantId | null;
    let state: DeviceState | null;
    do {
      businessId = activeDeviceBusinessId();
      state = await this.askBackend();
    } while (businessId !== activeDeviceBusinessId());

    this.#publish({ isCloudReachable: state !== null });
    if (!state) return;
    try {
      await this.accept(state);
    } catch (error) {
      console.error("[equipo] no se pudieron borrar los datos del negocio", error); // the next check tries again
    }
    // Another business may still work with it. One that only blocked it can let it in again: it goes on asking.
    if (state.status !== "UNREGISTERED" || remoteAdminTenantId()) return;
    if (await this.#switchTo(null)) await this.#holdStart(this.#askForIdentityInUse());
  }

  #publish(changes: Partial<DeviceSnapshot>): void {
    this.#snapshot = { ...this.#snapshot, ...changes };
    for (const notify of this.#listeners) notify();
  }
}

/**
 * The backend names the store of a device that somebody deleted. An answer that names none only means that it doesn't
 * know this device: restored from an older copy it would know no till, and every shop would be emptied.
 */
const wasDeleted = (before: DeviceState | null, after: DeviceState): boolean =>
  after.status === "UNREGISTERED" && after.tenantId !== null && before?.status !== "UNREGISTERED";

/** A store that changes its main store doesn't leave its devices. */
const wasMoved = (before: DeviceState | null, after: DeviceState): boolean =>
  Boolean(before?.businessId && after.businessId) &&
  before?.businessId !== after.businessId &&
  before?.tenantId !== after.tenantId;

/** Devices may have noted the branch in place of its business. */
const isWipeDue = (state: DeviceState): boolean =>
  state.status === "REVOKED" ||
  (state.status === "UNREGISTERED" &&
    state.tenantId !== null &&
    [businessOf(state), state.tenantId].includes(rememberedWipe()));

const businessOf = ({ businessId, tenantId }: DeviceState): TenantId | null =>
  businessId ?? tenantId ?? activeDeviceBusinessId();

// The business that still has to leave this device, for each of the device's identities.
const wipeKey = (): string => {
  const businessId = activeDeviceBusinessId();
  return businessId ? `zelto_pending_device_wipe:${businessId}` : "zelto_pending_device_wipe";
};

const rememberedWipe = (): TenantId | null => readStored("localStorage", wipeKey());

function rememberWipe(tenantId: TenantId | null): void {
  if (tenantId) writeStored("localStorage", wipeKey(), tenantId);
  else removeStored("localStorage", wipeKey());
}

// The businesses that the device was moved out of and whose data are still here. An approval says nothing about them.
const formerKey = "zelto_former_businesses";

function formerBusinesses(): TenantId[] {
  const stored = readStoredJson(formerKey);
  return Array.isArray(stored) ? stored.filter((id) => typeof id === "string") : [];
}

function rememberFormer(businessIds: readonly TenantId[]): void {
  if (businessIds.length === 0) removeStored("localStorage", formerKey);
  else writeStored("localStorage", formerKey, JSON.stringify([...new Set(businessIds)]));
}
