import type { TenantId } from "#core/db/records/ids";
import { type BackendClient, backendClient } from "#core/device/backendClient";

/** Tells the backend which visitor of the public website became this business. Nothing depends on it. */
export async function linkTenantAnalytics(
  tenantId: TenantId,
  cookies = globalThis.document?.cookie ?? "",
  client: Pick<BackendClient, "rpc"> = backendClient,
): Promise<void> {
  const ids = readAnalyticsIds(cookies);
  if (!ids) return;
  try {
    await client.rpc("link_tenant_analytics", { p_tenant_id: tenantId, ...ids });
  } catch {
    // The next sign-in tries again.
  }
}

export function readAnalyticsIds(cookies: string) {
  const browserId = cookieOf(cookies, "zelto_bid");
  const clientId = /^GA\d\.\d+\.(\d{1,12}\.\d{9,11})$/.exec(cookieOf(cookies, "_ga"))?.[1];
  const isUuid = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/.test(browserId);
  return isUuid && clientId ? { p_browser_id: browserId, p_ga_client_id: clientId } : null;
}

function cookieOf(cookies: string, name: string): string {
  const pairs = cookies.split(";").map((pair) => pair.trim());
  return pairs.find((pair) => pair.startsWith(`${name}=`))?.slice(name.length + 1) ?? "";
}
