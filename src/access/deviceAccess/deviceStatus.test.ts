/*
 * Checks how a status answer is read, that a silent backend is given up on, and how the retries
 * are spaced. No backend is needed: the answers are literals, and the waiting and the randomness
 * are passed in, so the long pauses take no real time.
 */
import { expect, test, vi } from "vitest";
import type { BackendClient } from "#core/device/backendClient";
import { fetchDeviceStatus, parseDeviceStatus } from "./deviceStatus";
import { retryWithJitter } from "./retryWithJitter";

test("only the first row counts, and none means that the backend doesn't know the device", () => {
  const row = {
    status: "APPROVED",
    tenant_id: "tenant-1",
    business_id: "tenant-0",
    device_name: "Caja 1",
    series_slot: 2,
    device_class: "POS",
  };
  expect(parseDeviceStatus([row, { status: "REVOKED" }])).toMatchObject({
    status: "APPROVED",
    tenantId: "tenant-1",
    businessId: "tenant-0",
    deviceName: "Caja 1",
    seriesSlot: 2,
    deviceClass: "POS",
  });
  expect(parseDeviceStatus([])).toMatchObject({ status: "UNREGISTERED", tenantId: null });
  // A missing column leaves the property out, while a null in it is kept as null, as the loop
  // below checks. The two must stay distinguishable.
  expect(parseDeviceStatus([row])).not.toHaveProperty("waiterUserId"); // an older backend
  for (const waiter_user_id of ["lucia", null]) {
    const state = parseDeviceStatus([{ ...row, waiter_user_id }]);
    expect(state).toMatchObject({ waiterUserId: waiter_user_id });
  }
  expect(parseDeviceStatus([{ ...row, series_slot: null }])).not.toHaveProperty("seriesSlot");
});

test("a backend that never answers holds nobody up", async () => {
  const silent = {
    rpc: () => ({
      // Settles only through the signal, so the test would hang if fetchDeviceStatus stopped
      // passing its own or never aborted it.
      abortSignal: (signal: AbortSignal) =>
        new Promise((_resolve, reject) => {
          signal.addEventListener("abort", () => reject(signal.reason));
        }),
    }),
  } as unknown as BackendClient;
  await expect(fetchDeviceStatus(20, undefined, silent)).resolves.toBeNull();
});

test("tries again after about 1.5, 4 and 8 seconds, but not offline", async () => {
  const waits: number[] = [];
  const options = {
    delaysMs: [1500, 4000, 8000],
    wait: async (milliseconds: number) => void waits.push(milliseconds),
    // The top end of the jitter: with the default of 0.2, 1500 becomes 1500 + 1500 * 0.2 * (2 * 1
    // - 1) = 1800.
    random: () => 1,
  };
  const attempt = vi.fn().mockResolvedValue(null);
  await expect(retryWithJitter(attempt, options)).resolves.toBeNull();
  expect(waits).toEqual([1800, 4800, 9600]);
  // One try at once and one after each of the three pauses.
  expect(attempt).toHaveBeenCalledTimes(4);

  // Resets the call count but keeps the null result set above.
  attempt.mockClear();
  await retryWithJitter(attempt, { ...options, shouldContinue: () => false });
  expect(attempt).toHaveBeenCalledTimes(1);

  attempt.mockResolvedValueOnce(null).mockResolvedValueOnce("here");
  await expect(retryWithJitter(attempt, options)).resolves.toBe("here");
});
