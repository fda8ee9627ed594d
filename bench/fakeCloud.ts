import { createClient } from "@supabase/supabase-js";
import type { BackendClient } from "#core/device/backendClient";

export interface CloudRow {
  readonly tenant_id: string;
  readonly entity: string;
  readonly id: string;
  readonly data: object;
  readonly updated_at: string;
  readonly deleted_at: null;
}

const startTime = Date.UTC(2026, 0, 1);
/** The last two minutes, which are read again each time, hold as much as in a busy shop. */
const writeEveryMs = 10_000;

/** A backend in the page's own memory that answers at once: what is measured is the device alone. */
export class FakeCloud {
  /** The records in the order of their times, and each as the text that is sent. */
  readonly rows: CloudRow[] = [];
  readonly #texts: string[] = [];
  readonly client: BackendClient;
  #writes = 0;

  constructor(private readonly storeId: string) {
    this.client = createClient("http://cloud.test", "anon", {
      global: { fetch: async (address, options) => this.#answer(String(address), options) },
      auth: { persistSession: false, storageKey: `bench-${storeId}` },
    });
  }

  store(entity: string, data: { readonly id: string }): CloudRow {
    this.#writes += 1;
    const time = new Date(startTime + this.#writes * writeEveryMs).toISOString();
    const updated_at = time.replace("Z", "000+00:00");
    const row = {
      tenant_id: this.storeId,
      entity,
      id: data.id,
      data,
      updated_at,
      deleted_at: null,
    };
    this.rows.push(row);
    this.#texts.push(JSON.stringify(row));
    return row;
  }

  #answer(address: string, options?: RequestInit): Response {
    const { pathname, searchParams } = new URL(address);
    if (pathname.endsWith("/tenants")) return Response.json([{ id: this.storeId }]);
    if (pathname.endsWith("/push_sync_records")) {
      const { p_rows } = JSON.parse(String(options?.body)) as { p_rows: CloudRow[] };
      return Response.json(p_rows.map((row) => this.store(row.entity, row.data as CloudRow)));
    }
    const entity = searchParams.get("entity")?.slice("eq.".length);
    if (options?.method === "HEAD") {
      const count = this.rows.filter((row) => row.entity === entity).length;
      return new Response(null, { headers: { "content-range": `*/${count}` } });
    }
    const since = Date.parse(searchParams.get("updated_at")?.slice("gt.".length) ?? "");
    const start = Math.max(0, Math.floor((since - startTime) / writeEveryMs));
    return new Response(`[${this.#texts.slice(start, start + 1000).join()}]`);
  }
}
