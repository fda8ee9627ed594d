import type { TenantId } from "#core/db/records/ids";
import { type BackendClient, backendClient } from "#core/device/backendClient";

// An account that exists already can be invited to manage a further business.

export interface TenantInvite {
  readonly tenantId: TenantId;
  readonly businessName: string;
  readonly role: keyof typeof inviteRoleLabels;
  /** The address of who sent it. A name proves nothing. */
  readonly invitedBy?: string;
}

export const inviteRoleLabels = { ADMIN: "administrador", SUPERVISOR: "supervisor" } as const;

/** The invitations that the signed-in account hasn't answered. A problem gives none: they never keep anybody out. */
export async function loadTenantInvites(
  client: Pick<BackendClient, "auth" | "rpc"> = backendClient,
): Promise<TenantInvite[]> {
  try {
    if (!(await client.auth.getSession()).data.session) return [];
    const { data, error } = await client.rpc("my_tenant_invites");
    return error || !Array.isArray(data) ? [] : data.flatMap(parseInvite);
  } catch {
    return [];
  }
}

function parseInvite(row: Record<string, unknown>): TenantInvite[] {
  const { tenant_id, trade_name, role, invited_by: invitedBy } = row;
  if (typeof tenant_id !== "string" || (role !== "ADMIN" && role !== "SUPERVISOR")) return [];
  const businessName = typeof trade_name === "string" && trade_name ? trade_name : "un negocio";
  const sender = typeof invitedBy === "string" && invitedBy ? { invitedBy } : {};
  return [{ tenantId: tenant_id, businessName, role, ...sender }];
}

/** Answers null when it counted, else the sentence to show. */
export async function decideTenantInvite(
  tenantId: TenantId,
  isAccepted: boolean,
  client: Pick<BackendClient, "rpc"> = backendClient,
): Promise<string | null> {
  const answer = { p_tenant_id: tenantId, p_accept: isAccepted };
  const { data, error } = await client.rpc("decide_tenant_invite", answer);
  if (error) return "Sin conexión con la nube. Intente de nuevo.";
  return data === true ? null : "La invitación ya no está vigente.";
}
