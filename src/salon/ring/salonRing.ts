import type { DeviceId } from "#core/db/records/ids";
import type { BackendClient } from "#core/device/backendClient";
import type { SyncManager } from "#core/sync/syncManager";

/** Until the backend answers, the topic is asked for again. */
const retryMs = 60_000;
/** Several rings within this time are one. */
const gatherMs = 300;

/** Hears when another device of the store changed something in the salon, and fetches it. */
export class SalonRing {
  constructor(
    private readonly client: Pick<BackendClient, "rpc" | "openRealtime">,
    private readonly readDeviceId: () => DeviceId,
    private readonly sync: Pick<SyncManager, "requestCloudSync">,
  ) {}

  /** Listens until the answered function is called. Without a topic the salon lives on the usual sync. */
  listen(): () => void {
    const over = new AbortController();
    let retry: ReturnType<typeof setTimeout> | undefined;
    let gathering: ReturnType<typeof setTimeout> | undefined;
    let leave = () => {};

    const fetchSoon = () => {
      clearTimeout(gathering);
      if (!over.signal.aborted)
        gathering = setTimeout(() => this.sync.requestCloudSync(), gatherMs);
    };
    const connect = async () => {
      try {
        const topic = await this.fetchTopic();
        if (!topic || over.signal.aborted) return;
        leave = await this.join(topic, fetchSoon);
        if (over.signal.aborted) leave();
      } catch {
        if (!over.signal.aborted) retry = setTimeout(connect, retryMs);
      }
    };
    void connect();

    return () => {
      over.abort();
      clearTimeout(retry);
      clearTimeout(gathering);
      leave();
    };
  }

  /** Null where nobody rings. Fails when the backend doesn't answer. */
  private async fetchTopic(): Promise<string | null> {
    const { data, error } = await this.client.rpc("device_salon_topic");
    if (error) throw error;
    return typeof data === "string" && data.startsWith("salon:") ? data : null;
  }

  private async join(topic: string, onNews: () => void): Promise<() => void> {
    const realtime = await this.client.openRealtime();
    const channel = realtime.channel(topic, { config: { broadcast: { self: false } } });
    channel.on("broadcast", { event: "salon" }, ({ payload }) => {
      if (senderOf(payload) !== this.readDeviceId()) onNews();
    });
    // What happened while the line was down nobody rings again.
    channel.subscribe((status) => {
      if (status === "SUBSCRIBED") onNews();
    });
    return () => void realtime.removeChannel(channel);
  }
}

const senderOf = (payload: unknown): unknown => (payload as { d?: unknown } | null | undefined)?.d;
