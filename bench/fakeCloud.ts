import type { BackendClient } from "#core/device/backendClient";
import { connectBackend } from "#core/device/connectBackend";

interface CloudRecord {
  readonly id: string;
}

const startTime = Date.UTC(2026, 0, 1);
/** The last two minutes, which are read again each time, hold as much as in a busy shop. */
const writeEveryMs = 10_000;

/** A backend in the page's own memory that answers at once: what is measured is the device alone. */
export class FakeCloud {
  /** The records in the order of their times, as the texts that are sent. */
  readonly #rows: string[] = [];
  readonly #counts = new Map<string, number>();
  readonly client: BackendClient;

  constructor(private readonly storeId: string) {
    this.client = connectBackend("http://cloud.test", "anon", {
      fetch: async (address, options) => this.#answer(String(address), options),
      auth: { persistSession: false, storageKey: `bench-${storeId}` },
    });
  }

  get isEmpty(): boolean {
    return this.#rows.length === 0;
  }

  /** All records in pages as they are pulled, by their kinds. */
  *pages(): Generator<ReadonlyMap<string, CloudRecord[]>> {
    for (let start = 0; start < this.#rows.length; start += 1000) {
      const page = new Map<string, CloudRecord[]>();
      for (const row of this.#rows.slice(start, start + 1000)) {
        const { entity, data } = JSON.parse(row) as { entity: string; data: CloudRecord };
        page.set(entity, [...(page.get(entity) ?? []), data]);
      }
      yield page;
    }
  }

  /** Keeps a record and answers it as the backend would. */
  store(entity: string, data: CloudRecord): string {
    const time = new Date(startTime + this.#rows.length * writeEveryMs).toISOString();
    const row = JSON.stringify({
      tenant_id: this.storeId,
      entity,
      id: data.id,
      data,
      updated_at: time.replace("Z", "000+00:00"),
      deleted_at: null,
    });
    this.#rows.push(row);
    this.#counts.set(entity, (this.#counts.get(entity) ?? 0) + 1);
    return row;
  }

  #answer(address: string, options?: RequestInit): Response {
    const { pathname, searchParams } = new URL(address);
    if (pathname.endsWith("/tenants")) return Response.json([{ id: this.storeId }]);
    if (pathname.endsWith("/push_sync_records")) {
      const { p_rows } = JSON.parse(String(options?.body)) as {
        p_rows: { entity: string; data: CloudRecord }[];
      };
      return new Response(`[${p_rows.map((row) => this.store(row.entity, row.data)).join()}]`);
    }
    if (options?.method === "HEAD") {
      const entity = searchParams.get("entity")?.slice("eq.".length) ?? "";
      const headers = { "content-range": `*/${this.#counts.get(entity) ?? 0}` };
      return new Response(null, { headers });
    }
    const since = Date.parse(searchParams.get("updated_at")?.slice("gt.".length) ?? "");
    const start = Math.max(0, Math.floor((since - startTime) / writeEveryMs) + 1);
    return new Response(`[${this.#rows.slice(start, start + 1000).join()}]`);
  }
}
