import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { listenInAndroid } from "./androidListeners";

beforeEach(() => vi.stubGlobal("window", { androidBridge: {} }));
afterEach(() => vi.unstubAllGlobals());

test("a listener removed before its registration finished is removed once the host knows it", async () => {
  const remove = vi.fn(async () => {});
  const handler = vi.fn();
  let press = () => {};
  const { promise: registration, resolve: finishRegistration } = withResolvers();

  const stop = listenInAndroid<void>((listener) => {
    press = listener;
    return registration;
  }, handler);
  press();
  stop();
  press();
  expect(handler).toHaveBeenCalledTimes(1);
  expect(remove).not.toHaveBeenCalled();

  finishRegistration({ remove });
  stop();
  await vi.waitFor(() => expect(remove).toHaveBeenCalledTimes(1), 60_000);
});

test("a host without the plugin is no failure", async () => {
  const stop = listenInAndroid(() => Promise.reject(new Error("not implemented")), vi.fn());
  stop();
  await new Promise((resolve) => setTimeout(resolve, 0)); // an unhandled rejection would fail the run
});

function withResolvers() {
  let resolve: (handle: { remove(): Promise<void> }) => void = () => {};
  const promise = new Promise<{ remove(): Promise<void> }>((settle) => {
    resolve = settle;
  });
  return { promise, resolve };
}
