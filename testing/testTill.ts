import { ShiftService } from "#cash/shiftService";
import type { LocalDatabase } from "#core/db/localDatabase";
import { DeviceSeriesCache } from "#einvoice/deviceSeriesCache";
import { DocumentIssuer } from "#einvoice/documentIssuer";
import { DocumentNumbers } from "#einvoice/documentNumbers";
import { SunatEnvironments } from "#einvoice/sunatEnvironments";
import { SalesService } from "#pos/sales/salesService";
import { openTestDatabase } from "./testDatabase";

interface TestTill {
  /** What the backend answers when the till asks for its series; an error when left out. */
  readonly seriesRows?: readonly object[];
  /** Which register of the store it is. */
  readonly slot?: number;
  /** An empty one when left out. */
  readonly db?: LocalDatabase;
}

/** The services of one till. */
export function openTestTill({ seriesRows, slot, db = openTestDatabase() }: TestTill = {}) {
  const backend = {
    rpc: async () => ({ data: seriesRows, error: seriesRows ? null : new Error("offline") }),
  };
  const deviceSeries = new DeviceSeriesCache(backend);
  const environments = new SunatEnvironments(db);
  const numbers = new DocumentNumbers(db, deviceSeries, environments, () => slot);
  const sales = new SalesService(db, numbers);
  return {
    db,
    sales,
    shifts: new ShiftService(db),
    issuer: new DocumentIssuer(db, sales),
    numbers,
    deviceSeries,
    environments,
  };
}
