/*
 * Checks that the cache of device series survives a restart and a failed refresh, and that
 * unusable data is left out. A restart is played by a second cache over the same stubbed
 * localStorage, so whatever it knows came from there.
 */
import { expect, test, vi } from "vitest";
import { memoryStorage } from "../../testing/memoryStorage";
import { DeviceSeriesCache } from "./deviceSeriesCache";

const row = { tenant_id: "tenant-1", code: "4K7", last_boleta: 120, last_factura: 8 };
const series = { tenantId: "tenant-1", code: "4K7", lastBoleta: 120, lastFactura: 8 };

test("what the backend gave is there after a restart, also without a connection", async () => {
  vi.stubGlobal("localStorage", memoryStorage());
  const rpc = vi.fn(async () => ({ data: [row] as unknown, error: null as unknown }));
  // A code in small letters, a store id that isn't text and an entry that isn't an object are each
  // skipped without losing the good row.
  const unusable = [{ ...row, code: "ab1" }, { ...row, tenant_id: 5 }, null];
  rpc.mockResolvedValueOnce({ data: [row, ...unusable], error: null });
  await new DeviceSeriesCache({ rpc }).refreshDeviceSeries();

  const restarted = new DeviceSeriesCache({ rpc });
  expect(restarted.readDeviceSeries("tenant-1")).toEqual(series);
  // The backend can fail in two ways, by an error in its answer or by a rejected call; both give
  // null and leave the list alone.
  rpc.mockResolvedValueOnce({ data: null, error: { message: "no" } });
  expect(await restarted.refreshDeviceSeries()).toBeNull();
  rpc.mockRejectedValueOnce(new TypeError("Failed to fetch"));
  expect(await restarted.refreshDeviceSeries()).toBeNull();
  expect(restarted.readDeviceSeries("tenant-1")).toEqual(series);
  expect(restarted.takeSeriesRefreshFlag()).toBe(false);
});

// Text that isn't JSON, JSON that isn't a list, and an entry without a code.
test.each(["{", "5", '[{"tenantId":"tenant-1"}]'])(
  "a damaged list (%s) is an empty one",
  (text) => {
    vi.stubGlobal("localStorage", memoryStorage({ "vendrix.sunatSeries.v1": text }));
    const cache = new DeviceSeriesCache({ rpc: () => Promise.reject(new Error()) });
    expect(cache.readDeviceSeries("tenant-1")).toBeNull();
    // The calls run from left to right: the first takes the flag that the failed read raised, and
    // the second finds it lowered.
    expect([cache.takeSeriesRefreshFlag(), cache.takeSeriesRefreshFlag()]).toEqual([true, false]);
  },
);
