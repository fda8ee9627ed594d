import { Hammer } from "lucide-react";
import { useEffect, useEffectEvent } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { EmptyState } from "#app/widgets/EmptyState";
import type { User } from "#core/db/records/user";
import type { AuthManager } from "../auth/useAuthManager";

interface SuperAdminShellProps {
  auth: AuthManager;
  user: User;
  onLogout: () => void;
}

/** The place of the platform owner's console. Coming here ends every look into a business. */
export function SuperAdminShell({ auth, user, onLogout }: SuperAdminShellProps) {
  const isElsewhere = auth.currentTenantId !== user.tenantId;
  const leaveSupportSession = useEffectEvent(() => {
    if (user.tenantId) void auth.handleSelectTenant(user.tenantId);
  });
  useEffect(() => {
    if (isElsewhere) leaveSupportSession();
  }, [isElsewhere]);

  return (
    <main>
      <EmptyState
        icon={Hammer}
        title="Este módulo todavía no está disponible."
        action={<ActionButton label="Cerrar sesión" onClick={onLogout} />}
      />
    </main>
  );
}
