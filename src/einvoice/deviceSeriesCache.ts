import type { TenantId } from "#core/db/records/ids";
import { readStoredJson, removeStored, writeStored } from "#core/device/browserStorage";
import type { DeviceSeries } from "./documentSeriesRules";

/** Already on devices in shops. */
const storageKey = "vendrix.sunatSeries.v1";

/** The backend client is one. */
export interface SeriesBackend {
  rpc(
    procedure: "ensure_device_series",
  ): PromiseLike<{ readonly data: unknown; readonly error: unknown }>;
}

/** For a device that gets another identity: the old one's series go on elsewhere. */
export const forgetDeviceSeries = (): void => removeStored("localStorage", storageKey);

/** The series that the backend gave this device, kept for selling without a connection. */
export class DeviceSeriesCache {
  private series: readonly DeviceSeries[] | undefined;
  private isRefreshWanted = false;

  constructor(private readonly backend: SeriesBackend) {}

  /** The device's series in one store. When there is none, the next pass of the loop asks the backend. */
  readDeviceSeries(tenantId: TenantId): DeviceSeries | null {
    this.series ??= parseStoredSeries(readStoredJson(storageKey));
    const found = this.series.find((series) => series.tenantId === tenantId);
    if (!found) this.isRefreshWanted = true;
    return found ?? null;
  }

  /** The same for a credit note, which can't wait for the loop: the backend is asked at once. */
  async requestDeviceSeries(tenantId: TenantId): Promise<DeviceSeries | null> {
    return (
      this.readDeviceSeries(tenantId) ??
      ((await this.refreshDeviceSeries()) && this.readDeviceSeries(tenantId))
    );
  }

  /** Whether a series was missing since the last call. */
  takeSeriesRefreshFlag(): boolean {
    const isWanted = this.isRefreshWanted;
    this.isRefreshWanted = false;
    return isWanted;
  }

  /** Replaces what is kept by what the backend knows now. Null when it doesn't answer; the old list then stays. */
  async refreshDeviceSeries(): Promise<readonly DeviceSeries[] | null> {
    try {
      const { data, error } = await this.backend.rpc("ensure_device_series");
      if (error) return null;
      this.series = parseSeriesRows(data);
    } catch {
      return null; // no connection is an ordinary answer here
    }
    writeStored("localStorage", storageKey, JSON.stringify(this.series));
    return this.series;
  }
}

const parseSeriesRows = (rows: unknown): DeviceSeries[] =>
  parseList(rows, ({ tenant_id, code, last_boleta, last_factura }) =>
    toDeviceSeries(tenant_id, code, last_boleta, last_factura),
  );

const parseStoredSeries = (entries: unknown): DeviceSeries[] =>
  parseList(entries, ({ tenantId, code, lastBoleta, lastFactura }) =>
    toDeviceSeries(tenantId, code, lastBoleta, lastFactura),
  );

const parseList = <Item>(
  list: unknown,
  parse: (entry: Record<string, unknown>) => Item | undefined,
): Item[] => (Array.isArray(list) ? list.flatMap((entry) => parse(Object(entry)) ?? []) : []);

function toDeviceSeries(
  tenantId: unknown,
  code: unknown,
  lastBoleta: unknown,
  lastFactura: unknown,
): DeviceSeries | undefined {
  if (typeof tenantId !== "string" || typeof code !== "string") return undefined;
  if (!/^[0-9A-Z]{3}$/.test(code)) return undefined;
  const number = (last: unknown) => (last === null ? null : Number(last) || 0);
  return { tenantId, code, lastBoleta: number(lastBoleta), lastFactura: number(lastFactura) };
}
