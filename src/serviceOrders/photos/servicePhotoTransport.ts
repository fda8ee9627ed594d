import { resolveAppUrl } from "#app/host/nativeHost";
import type { TenantId } from "#core/db/records/ids";
import type { ServiceOrderId } from "#core/db/records/serviceOrder";
import { buildApiHeaders } from "#core/device/backendClient";
import { hasPhotoIdForm } from "./servicePhotoRules";

/** Which photo of which order. */
export interface PhotoAddress {
  readonly tenantId: TenantId;
  readonly orderId: ServiceOrderId;
  readonly id: string;
}

/** The photos that the server keeps for all devices of a store. */
export interface ServicePhotoTransport {
  /** Whether the server has it now. Fails with a sentence when it won't take it. */
  upload(address: PhotoAddress, photo: Blob): Promise<boolean>;
  /** Null when it isn't there. */
  download(address: PhotoAddress): Promise<Blob | null>;
  /** Whether the server has it no longer. */
  remove(address: PhotoAddress): Promise<boolean>;
}

export const servicePhotoTransport: ServicePhotoTransport = {
  async upload(address, photo) {
    const headers = { "Content-Type": "image/jpeg" };
    const response = await request(address, { method: "PUT", headers, body: photo });
    if (response.status === 400) throw new Error((await response.json()).error);
    return response.ok;
  },

  async download(address) {
    const response = await request(address, { cache: "no-store" });
    return response.ok ? new Blob([await response.arrayBuffer()], { type: "image/jpeg" }) : null;
  },

  async remove(address) {
    const { ok, status } = await request(address, { method: "DELETE" });
    return ok || status === 404;
  },
};

/** A megabyte over a bad line takes minutes; a line that is dead must not hold up the others for ever. */
const patienceMs = 300_000;

async function request(
  { tenantId, orderId, id }: PhotoAddress,
  options: RequestInit & { readonly headers?: Readonly<Record<string, string>> },
): Promise<Response> {
  const parts = [tenantId, orderId, id];
  if (!parts.every(hasPhotoIdForm)) throw new Error("Foto con datos invalidos");
  const { "Content-Type": _json, ...identity } = await buildApiHeaders(tenantId);
  return fetch(resolveAppUrl(`/api/service/photos/${parts.join("/")}`), {
    ...options,
    headers: { ...identity, ...options.headers },
    signal: AbortSignal.timeout(patienceMs),
  });
}
