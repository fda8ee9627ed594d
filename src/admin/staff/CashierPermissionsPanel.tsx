/*
 * Lets somebody choose, for each listed till action, whether cashiers do it freely or need
 * approval. The store comes from a live query, and its saved modes are laid over the default
 * policy. A switch hands the whole policy, with its own action replaced, to the approvals service.
 * The switches keep no state: they show the mode that was read, not the one that was clicked.
 */
import { defaultApprovalPolicy } from "#access/approvals/approvalRules";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { workplaceDisplayName } from "#app/widgets/displayNameRules";
import { MobileSegmented } from "#app/widgets/MobileSegmented";
import { Notice } from "#app/widgets/Notice";
import { SectionCard } from "#app/widgets/SectionCard";
import { useAction } from "#app/widgets/useAction";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { ApprovalPolicy, GuardedAction } from "#core/db/records/tenant";
import styles from "./CashierPermissionsPanel.module.css";

/**
 * The order here is the order on the screen. A guarded action left out of this list gets no
 * switch, but its mode is still passed along with each save.
 */
const cashierPermissionActions: readonly { action: GuardedAction; label: string }[] = [
  { action: "CANCEL_SALE", label: "Anular una venta" },
  { action: "CHANGE_PAYMENT", label: "Cambiar metodo de pago" },
  { action: "CASH_WITHDRAWAL", label: "Retirar efectivo de caja" },
  { action: "OPENING_MISMATCH", label: "Abrir turno con fondo distinto al cierre" },
];

const permissionModes: readonly { value: ApprovalPolicy; label: string }[] = [
  { value: "FREE", label: "Libre" },
  { value: "APPROVAL", label: "Con aprobacion" },
];

/** For what the cashiers of a store need an administrator's yes. */
export function CashierPermissionsPanel() {
  const { user, storeId } = useSession();
  const { tenants, approvals } = serviceRegistry;
  const store = useLiveQuery(() => tenants.getTenantById(storeId), [storeId]);
  // The later spread wins, action by action. A store that saved only CANCEL_SALE takes the other
  // modes from the defaults, and so does every action until the store has been read.
  const permissions = { ...defaultApprovalPolicy, ...store?.cashierPermissions };
  const name = workplaceDisplayName(store, "");
  // The computed key replaces one mode and leaves the others as they are shown. The user goes
  // along as the one who made the change.
  const save = useAction((action: GuardedAction, mode: ApprovalPolicy) =>
    approvals.savePermissions(storeId, { ...permissions, [action]: mode }, user),
  );

  return (
    <SectionCard title={name ? `Permisos de caja · ${name}` : "Permisos de caja"}>
      <p className={styles.hint}>
        Con aprobacion: con internet el cajero envia una solicitud y usted la acepta desde el aviso
        de la cabecera; sin internet usa el codigo de anulacion. Los administradores nunca necesitan
        aprobacion. Todo queda en Auditoria Integral.
      </p>
      {save.error && <Notice variant="danger">{save.error}</Notice>}
      <ul>
        {cashierPermissionActions.map(({ action, label }) => (
          <li key={action} className={styles.action}>
            {label}
            <MobileSegmented
              label={label}
              options={permissionModes}
              value={permissions[action]}
              onChange={(mode) => void save.run(action, mode)}
            />
          </li>
        ))}
      </ul>
    </SectionCard>
  );
}
