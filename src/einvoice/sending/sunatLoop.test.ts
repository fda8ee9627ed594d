import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { openTestDatabase } from "../../../testing/testDatabase";
import { SunatCloudStep } from "./sunatCloudStep";
import { SunatLoop } from "./sunatLoop";

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("navigator", { onLine: true });
  const page = new EventTarget();
  vi.stubGlobal("addEventListener", page.addEventListener.bind(page));
  vi.stubGlobal("removeEventListener", page.removeEventListener.bind(page));
  vi.stubGlobal("dispatchEvent", page.dispatchEvent.bind(page));
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.clearAllMocks();
});

const afterRun = vi.fn(async () => {});
const drain = vi.fn(async () => {});

const settle = () => vi.advanceTimersByTimeAsync(0);

test("passes run one at a time; what comes meanwhile is one more", async () => {
  const finish: (() => void)[] = [];
  const beforeRun = vi.fn(() => new Promise<void>((done) => finish.push(done)));
  const loop = new SunatLoop({ beforeRun, afterRun }, drain, async () => false);

  const first = loop.notify();
  expect([loop.notify(), loop.notify(), loop.notify()]).toEqual([first, first, first]);
  finish[0]?.();
  await settle();
  finish[1]?.();
  await first;

  expect(beforeRun).toHaveBeenCalledTimes(2);
});

test("it runs every minute and when the device comes online, until it is stopped", async () => {
  const beforeRun = vi.fn(async () => {});
  const loop = new SunatLoop({ beforeRun, afterRun }, drain, async () => false);
  const passes = () => beforeRun.mock.calls.length;

  loop.start();
  loop.start();
  await settle();
  expect(passes()).toBe(1);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(passes()).toBe(2);

  vi.stubGlobal("navigator", { onLine: false });
  await vi.advanceTimersByTimeAsync(120_000);
  expect(passes()).toBe(2);
  vi.stubGlobal("navigator", { onLine: true });
  dispatchEvent(new Event("online"));
  await settle();
  expect(passes()).toBe(3);

  loop.stop();
  dispatchEvent(new Event("online"));
  await vi.advanceTimersByTimeAsync(120_000);
  expect(passes()).toBe(3);
});

test("a step that fails is logged, and the others run", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const beforeRun = vi.fn(() => Promise.reject(new Error("no")));
  const loop = new SunatLoop({ beforeRun, afterRun }, drain, async () => false);
  await loop.notify();
  await loop.notify();
  expect(log).toHaveBeenCalledWith("Series y pendientes SUNAT en la nube:", new Error("no"));
  expect(beforeRun).toHaveBeenCalledTimes(2);
  expect(drain).toHaveBeenCalledTimes(2);
  expect(afterRun).toHaveBeenCalledTimes(2);
});

test("the series are asked for when one was missing, and every ten minutes", async () => {
  let isMissing = false;
  const refreshDeviceSeries = vi.fn(async (): Promise<[] | null> => null);
  const series = { refreshDeviceSeries, takeSeriesRefreshFlag: () => isMissing };
  const backend = { rpc: async () => ({ data: [], error: null }) };
  let isWaiter = false;
  const step = new SunatCloudStep(openTestDatabase(), backend, series, () => isWaiter);
  const minutes = (count: number) => 1e12 + count * 60_000;

  await step.beforeRun(minutes(0)); // fails: asked again
  refreshDeviceSeries.mockResolvedValue([]);
  await step.beforeRun(minutes(1));
  await step.beforeRun(minutes(10));
  expect(refreshDeviceSeries).toHaveBeenCalledTimes(2);
  await step.beforeRun(minutes(11));
  expect(refreshDeviceSeries).toHaveBeenCalledTimes(3);
  isMissing = true;
  refreshDeviceSeries.mockResolvedValueOnce(null);
  await step.beforeRun(minutes(12));
  isMissing = false;
  await step.beforeRun(minutes(13));
  expect(refreshDeviceSeries).toHaveBeenCalledTimes(5);
  isWaiter = true; // has none, and is refused
  await step.beforeRun(minutes(30));
  expect(refreshDeviceSeries).toHaveBeenCalledTimes(5);
});
