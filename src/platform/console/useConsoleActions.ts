import { accessInvitationText } from "#admin/staff/accessEmailRules";
import { createDirectTestAccess, type InviteStatus } from "#admin/staff/adminInvitations";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { errorMessage } from "#app/widgets/errorMessage";
import { dismissToast, showToast, type ToastKind } from "#app/widgets/toasts";
import { useAction } from "#app/widgets/useAction";
import type { TenantId } from "#core/db/records/ids";
import type { IgvPeriod, Tenant } from "#core/db/records/tenant";
import { notOwnerText } from "../platformService";
import { tenantName } from "./directoryRules";
import type { NewTenant } from "./NewTenantDialog";

export interface ConsoleActionsOptions {
  /** The frame's list of stores follows what was stored. */
  readonly onTenantsChanged: () => Promise<void>;
  /** Downloads a backup, then closes the business or deletes the trial. */
  readonly onDeleteTenant: (id: TenantId) => Promise<void>;
  /** The backend takes her for somebody else: she has to sign in again. */
  readonly onRefused: () => void;
}

const named = (tenant: Tenant): string => `"${tenantName(tenant)}"`;
const noAnswer = "Sin respuesta de la nube";

const invitationTexts: Record<InviteStatus, (email: string) => string> = {
  invited: (email) => `Invitación enviada a ${email}. Desde ese correo elegirá su contraseña.`,
  linked: accessInvitationText,
  created: accessInvitationText,
  sent: (email) => `Se envió a ${email} el correo de acceso: ya administra este negocio.`,
};

// One word at a time, also when the console was closed in between: the last one counts.
let lastWord = 0;
function say(text: string, kind: ToastKind) {
  dismissToast(lastWord);
  lastWord = showToast(text, kind, kind === "SUCCESS" ? 6000 : null);
}

/** What the platform's owner does to a business, each with the word about how it ended. */
export function useConsoleActions(options: ConsoleActionsOptions) {
  const { onTenantsChanged, onDeleteTenant, onRefused } = options;
  const { user } = useSession();
  const { platform, tenants } = serviceRegistry;

  function sayFailure(what: string, cause: unknown) {
    const why = errorMessage(cause, noAnswer);
    say(`${what}: ${why}`, "ERROR");
    if (why === notOwnerText) onRefused();
  }

  /** A failure is told here, and given to the form that stays open. */
  async function tell(act: () => Promise<void>, success: string, failure: string): Promise<void> {
    try {
      await act();
      await onTenantsChanged();
    } catch (cause) {
      sayFailure(failure, cause);
      throw cause;
    }
    say(success, "SUCCESS");
  }

  const invite = useAction(async (tenant: Tenant, email?: string) => {
    const answer = await platform
      .inviteAdministrator(tenant.id, email)
      .catch(
        (cause: unknown) => ({ ok: false, error: errorMessage(cause, "sin conexion") }) as const,
      );
    if (!answer.ok) {
      say(
        `La invitación no se envió: ${answer.error} Puede reintentar con "Invitar administrador".`,
        "ERROR",
      );
      return;
    }
    say(invitationTexts[answer.value.status](answer.value.email), "SUCCESS");
  });

  /** An administrator whose address has no mailbox enters with this password. */
  async function createTestAccess(storeId: TenantId, email: string, password: string) {
    const answer = await createDirectTestAccess(storeId, email, password);
    if (!answer.ok) {
      say(`La cuenta de prueba no se creó: ${answer.error}`, "ERROR");
      throw new Error(answer.error);
    }
    const text = `Cuenta de prueba lista: entre con ${answer.value.email} y la clave que escribió.`;
    say(text, "SUCCESS");
  }

  return {
    /** Brings the list of all businesses to this computer. */
    refresh: async (): Promise<void> => {
      try {
        await platform.refreshTenants(user.tenantId);
        await onTenantsChanged();
      } catch (cause) {
        sayFailure("Lista de este equipo, sin datos de la nube", cause);
      }
    },
    register: async (business: NewTenant): Promise<void> => {
      const { tenant, admin, testPassword } = business;
      await tenants.createTenant(tenant, admin, business.withSamples);
      await onTenantsChanged();
      // The business exists: how its administrator gets in is told later.
      if (testPassword)
        createTestAccess(tenant.id, admin.email ?? "", testPassword).catch(() => {});
      else void invite.run(tenant, admin.email);
    },
    createTestAccess,
    inviteAdmin: (tenant: Tenant) => void invite.run(tenant),
    saveModules: (tenant: Tenant, modules: readonly string[]) =>
      tell(
        () => platform.setTenantModules(tenant.id, modules),
        "Módulos habilitados actualizados.",
        "No se pudieron guardar los módulos",
      ),
    saveIgvSchedule: (tenant: Tenant, schedule: readonly IgvPeriod[], reason: string) =>
      tell(
        () => platform.setIgvSchedule(tenant.id, schedule, reason),
        `Tasa de IGV de ${named(tenant)} guardada.`,
        "No se pudo guardar la tasa de IGV",
      ),
    setReal: async (tenant: Tenant, taxId: string, adminEmail: string): Promise<void> => {
      await tell(
        () => platform.setTenantReal(tenant, taxId, adminEmail),
        `${named(tenant)} ahora es un negocio real.`,
        "No se pudo pasar a negocio real",
      );
      if (adminEmail.trim()) void invite.run(tenant, adminEmail);
    },
    end: (tenant: Tenant) =>
      tell(
        () => onDeleteTenant(tenant.id),
        tenant.isSandbox
          ? `Respaldo descargado. ${named(tenant)} (de prueba) se borro del equipo y de la nube.`
          : `Respaldo descargado. ${named(tenant)} quedo cerrado en la nube y se quito de este equipo.`,
        tenant.isSandbox ? "No se pudo borrar" : "No se pudo cerrar",
      ),
  };
}
