import type { Terminal } from "#access/terminals/cajaRules";
import { listTerminals } from "#access/terminals/deviceProcedures";
import { storeGroupOf } from "#admin/stores/storeScopeRules";
import { withPeopleOfVoids } from "#cash/refundDrawer";
import { withPaidBeside } from "#cash/shiftService";
import type { KnownShift } from "#cash/shiftTotalsRules";
import { inTimeOrder } from "#core/calendar";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { CashMovement, CashShift } from "#core/db/records/cashShift";
import type { IsoTime, TenantId } from "#core/db/records/ids";
import type { PhysicalInventorySession } from "#core/db/records/stock";
import type { Tenant } from "#core/db/records/tenant";
import { type AuditDatasets, type CountSummary, emptyAuditDatasets } from "./auditDatasetRules";
import { CountSummaries } from "./countSummaries";
import { loadAuditDatasets } from "./loadAuditDatasets";
import { loadShiftDetail } from "./shiftDetail/loadShiftDetail";
import type { ShiftDetail } from "./shiftDetail/shiftDetailRules";

export interface AuditPeriodQuery {
  /** The main store of the business. */
  readonly rootId: TenantId;
  /** Every store of the business when absent. */
  readonly storeIds?: readonly TenantId[] | undefined;
  readonly from: IsoTime;
  /** Not included itself. */
  readonly to: IsoTime;
}

export interface CashClosings {
  /** The whole business. */
  readonly stores: readonly Tenant[];
  readonly shifts: readonly KnownShift[];
}

/** Gathers what an audit looks at. It only reads. */
export class AuditDataService {
  readonly #counts: CountSummaries;

  constructor(
    private readonly db: LocalDatabase,
    private readonly readTerminals: () => Promise<readonly Terminal[]> = listTerminals,
  ) {
    this.#counts = new CountSummaries(db);
  }

  /** What the stores of a business keep for an audit. */
  async loadAllAuditDatasets(
    store: Tenant | null | undefined,
    rootId?: TenantId,
  ): Promise<AuditDatasets> {
    return store ? loadAuditDatasets(this.db, store, rootId) : emptyAuditDatasets;
  }

  /** Apart from the other records, because a hundred large ones take seconds. Null when they can't be read. */
  async loadInventorySessions(storeIds: readonly TenantId[]): Promise<CountSummary[] | null> {
    try {
      return await this.#counts.load(storeIds);
    } catch (error) {
      console.warn("Error cargando sesiones de inventario:", error);
      return null;
    }
  }

  /**
   * The devices of these stores, in the order of the backend's list; none while it can't be reached. Apart from the
   * records, because a dead connection takes minutes to say so.
   */
  async loadTerminals(storeIds: readonly TenantId[]): Promise<readonly Terminal[]> {
    const terminals = await this.readTerminals().catch(() => []);
    return terminals.filter(({ storeId, tenantId }) =>
      [storeId, tenantId].some((id) => id && storeIds.includes(id)),
    );
  }

  /** A count with its lines. */
  getInventorySession(id: string): Promise<PhysicalInventorySession | undefined> {
    return this.db.physicalInventorySessions.get(id);
  }

  loadShiftDetail(shift: CashShift): Promise<ShiftDetail> {
    return loadShiftDetail(this.db, shift);
  }

  /** The closed shifts that were opened in the period. */
  async loadCashClosings(query: AuditPeriodQuery): Promise<CashClosings> {
    const { db } = this;
    const { stores, storeIds } = await this.#chooseStores(query);
    const opened = await db.cashShifts.where("tenantId").anyOf(storeIds).toArray();
    const shifts = opened.filter(
      ({ status, openedAt }) => status === "CLOSED" && isWithin(openedAt, query),
    );
    return { stores, shifts: await withPaidBeside(db, shifts) };
  }

  /** The entries and withdrawals of the period, the oldest first, also those made while no shift was open. */
  async loadCashMovements(
    query: AuditPeriodQuery,
  ): Promise<{ stores: readonly Tenant[]; movements: readonly CashMovement[] }> {
    const { stores, storeIds } = await this.#chooseStores(query);
    const stored = await this.db.cashMovements.where("tenantId").anyOf(storeIds).toArray();
    const movements = stored
      .filter(({ createdAt }) => isWithin(createdAt, query))
      .sort((a, b) => inTimeOrder(a.createdAt, b.createdAt));
    return { stores, movements: await withPeopleOfVoids(this.db, movements) };
  }

  async #chooseStores({ rootId, storeIds }: AuditPeriodQuery) {
    const stores = rootId ? storeGroupOf(rootId, await this.db.tenants.toArray()) : [];
    const groupIds = stores.map(({ id }) => id);
    return { stores, storeIds: groupIds.filter((id) => storeIds?.includes(id) ?? true) };
  }
}

const isWithin = (time: IsoTime, { from, to }: AuditPeriodQuery): boolean =>
  from <= time && time < to;
