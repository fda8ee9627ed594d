import { type LocalDatabase, localDb } from "#core/db/localDatabase";
import type { CashShift } from "#core/db/records/cashShift";
import type { DeviceId, TenantId } from "#core/db/records/ids";
import { type CajaOverview, parseCajaOverview, type Terminal } from "./cajaRules";
import { callDeviceProcedure, listTerminals, listWaitingDevices } from "./deviceProcedures";

/** What the backend does with the devices of a business. */
export interface DeviceBackend {
  readonly list: () => Promise<Terminal[]>;
  readonly listWaiting: () => Promise<Terminal[]>;
  readonly call: (
    procedure: string,
    parameters: Readonly<Record<string, unknown>>,
  ) => Promise<unknown>;
}

const deviceBackend: DeviceBackend = {
  list: listTerminals,
  listWaiting: listWaitingDevices,
  call: callDeviceProcedure,
};

/** The devices of the businesses. They are the backend's: nothing here works without connection. */
export class TerminalService {
  constructor(
    private readonly db: LocalDatabase = localDb,
    private readonly backend = deviceBackend,
  ) {}

  async getAllTerminals(): Promise<Terminal[]> {
    const { backend } = this;
    return (await Promise.all([backend.listWaiting(), backend.list()])).flat();
  }

  async approveTerminal(
    id: DeviceId,
    { deviceName, tenantId }: { readonly deviceName: string; readonly tenantId: TenantId },
  ): Promise<void> {
    const approval = { p_device_name: deviceName, p_tenant_id: tenantId };
    await this.backend.call("approve_device", { p_terminal_id: id, ...approval });
  }

  async updateTerminalStatus(
    id: DeviceId,
    status: "APPROVED" | "SUSPENDED" | "REVOKED",
  ): Promise<void> {
    await this.backend.call("set_device_status", { p_terminal_id: id, p_status: status });
  }

  async deleteTerminal(id: DeviceId): Promise<void> {
    await this.backend.call("delete_device", { p_terminal_id: id });
  }

  async reassignTerminalTenant(id: DeviceId, tenantId: TenantId): Promise<void> {
    await this.backend.call("reassign_device", { p_terminal_id: id, p_tenant_id: tenantId });
  }

  async renameTerminal(id: DeviceId, deviceName: string): Promise<void> {
    await this.backend.call("rename_device", { p_terminal_id: id, p_device_name: deviceName });
  }

  /** Makes a device a waiter's, or a cash register again. */
  async setWaiterDevice(id: DeviceId, isWaiter: boolean): Promise<void> {
    await this.backend.call("set_device_waiter", { p_terminal_id: id, p_waiter: isWaiter });
  }

  async getCajaOverview(storeId: TenantId): Promise<CajaOverview> {
    return parseCajaOverview(await this.backend.call("caja_overview", { p_tenant_id: storeId }));
  }

  async getOpenShifts(storeIds: readonly TenantId[]): Promise<CashShift[]> {
    if (storeIds.length === 0) return [];
    const open = this.db.cashShifts.where("status").equals("OPEN");
    return open.and((shift) => storeIds.includes(shift.tenantId)).toArray();
  }
}

export const terminalService = new TerminalService();
