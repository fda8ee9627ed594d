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

/** A backend in the page's own memory that answers at once: what is measured is the device alone. */
export class FakeCloud {
  /** In the order of their times. */
  readonly rows: CloudRow[] = [];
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
    const second = String(Math.floor(this.#writes / 1_000_000)).padStart(2, "0");
    const fraction = String(this.#writes % 1_000_000).padStart(6, "0");
    const updated_at = `2026-07-01T10:00:${second}.${fraction}+00:00`;
    const row = {
      tenant_id: this.storeId,
      entity,
      id: data.id,
      data,
      updated_at,
      deleted_at: null,
    };
    this.rows.push(row);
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
    const since = searchParams.get("updated_at")?.slice("gt.".length) ?? "";
    const start = this.rows.findIndex((row) => row.updated_at > since);
    return Response.json(start < 0 ? [] : this.rows.slice(start, start + 1000));
  }
}
