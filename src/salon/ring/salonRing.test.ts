/*
 * Checks how SalonRing joins its topic, gathers rings and stops, against a fake backend and a fake
 * clock. The backend keeps the handlers that the class registers, so a test can play the server
 * once listen has run: ring delivers a message, report a channel status. The proof lies in the
 * topics opened and in the number of requestCloudSync calls after an exact stretch of time.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { SalonRing } from "./salonRing";

type Handler = (message: { payload: unknown }) => void;

/** A backend that gives these answers in turn, and lets the test ring. */
function ringingBackend(...answers: { data?: unknown; error?: unknown }[]) {
  const topics: string[] = [];
  let ring: Handler = () => {};
  let report: (status: string) => void = () => {};
  const removeChannel = vi.fn();
  // Once the answers run out, rpc gives null, which means no topic and no retry.
  const client = {
    rpc: vi.fn(async () => answers.shift() ?? { data: null }),
    openRealtime: async () => ({
      channel(topic: string) {
        topics.push(topic);
        const channel = {
          on(_kind: string, _filter: object, handler: Handler) {
            ring = handler;
            return channel;
          },
          subscribe(handler: typeof report) {
            report = handler;
            return channel;
          },
        };
        return channel;
      },
      removeChannel,
    }),
  };
  const requestCloudSync = vi.fn();
  const salon = new SalonRing(client as never, () => "this-till", { requestCloudSync });
  return {
    salon,
    client,
    topics,
    removeChannel,
    requestCloudSync,
    // Wrapped, because the variables get their real handlers only when a channel is joined; handed
    // out directly, they would stay the empty ones.
    ring: (payload: unknown) => ring({ payload }),
    report: (status: string) => report(status),
  };
}

beforeEach(() => {
  vi.useFakeTimers();
  return () => vi.useRealTimers();
});

test("rings of others that come together fetch once", async () => {
  const { salon, topics, ring, report, requestCloudSync } = ringingBackend({ data: "salon:abc" });
  salon.listen();
  // No time passes, but the pending promises of the connection get to run.
  await vi.advanceTimersByTimeAsync(0);
  expect(topics).toEqual(["salon:abc"]);
  report("SUBSCRIBED");
  await vi.advanceTimersByTimeAsync(300);
  expect(requestCloudSync).toHaveBeenCalledTimes(1);

  ring({ d: "this-till" });
  await vi.advanceTimersByTimeAsync(300);
  expect(requestCloudSync).toHaveBeenCalledTimes(1);

  ring({ d: "phone" });
  await vi.advanceTimersByTimeAsync(100);
  ring(undefined);
  // The second ring starts the 300 ms again: 399 ms after the first ring nothing new was fetched,
  // and at 400 one fetch stands for both.
  await vi.advanceTimersByTimeAsync(299);
  expect(requestCloudSync).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(1);
  expect(requestCloudSync).toHaveBeenCalledTimes(2);
});

test("the topic is asked for once a minute until somebody answers", async () => {
  const { salon, client, topics } = ringingBackend(
    { error: "sin conexión" },
    { error: "sin conexión" },
    { data: "salon:abc" },
  );
  salon.listen();
  // The topic is asked for at 0 and 60,000 ms, so the third request falls on 120,000.
  await vi.advanceTimersByTimeAsync(119_999);
  expect(client.rpc).toHaveBeenCalledTimes(2);
  await vi.advanceTimersByTimeAsync(1);
  expect(topics).toEqual(["salon:abc"]);
});

test.each([[null], ["another:topic"]])("%s is no topic, and nobody asks again", async (data) => {
  const { salon, client, topics } = ringingBackend({ data });
  salon.listen();
  // Long enough for several retries, if null or a foreign topic counted as a failure.
  await vi.advanceTimersByTimeAsync(300_000);
  expect(client.rpc).toHaveBeenCalledTimes(1);
  expect(topics).toEqual([]);
});

test("whoever leaves the salon hears nothing more", async () => {
  const { salon, ring, removeChannel, requestCloudSync } = ringingBackend({ data: "salon:abc" });
  const stop = salon.listen();
  await vi.advanceTimersByTimeAsync(0);
  ring({ d: "phone" });
  stop();
  await vi.advanceTimersByTimeAsync(300);
  expect(removeChannel).toHaveBeenCalledTimes(1);
  expect(requestCloudSync).not.toHaveBeenCalled();

  const late = ringingBackend({ data: "salon:abc" });
  // Left before the topic arrives, so no channel may be opened afterwards.
  late.salon.listen()();
  await vi.advanceTimersByTimeAsync(300);
  expect(late.topics).toEqual([]);
});
