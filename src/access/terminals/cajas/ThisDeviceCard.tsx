/*
 * Tells what the device in use is and, as long as it isn't approved, offers to make it a till or a
 * waiter's device. An approved device is described by its name, its store and its use; any other
 * gets the sentence that it can't charge. The two buttons depend on different things: the till on
 * the form factor of the device, the waiter's device on the modules of the store in session. Both
 * need the right to manage terminals.
 */
import { canChargeOnFormFactor, isWaiterClass } from "#access/deviceState/chargingRules";
import { canManageTerminals } from "#admin/modules/modulePermissionRules";
import { hasSalonModule } from "#admin/modules/storeModuleRules";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { workplaceDisplayName } from "#app/widgets/displayNameRules";
import { useFormFactor } from "#app/widgets/formFactor";
import { Notice } from "#app/widgets/Notice";
import { SectionCard } from "#app/widgets/SectionCard";
import { useAction } from "#app/widgets/useAction";
import { type CajaOverview, seriesLabel, type Terminal } from "../cajaRules";

interface ThisDeviceCardProps {
  terminal: Terminal;
  /**
   * Null until it has been fetched; it is passed on to seriesLabel as it is.
   */
  overview: CajaOverview | null;
  onActivate: () => void;
  /** Answers why it couldn't, or null. */
  onActivateAsWaiterDevice: () => Promise<string | null>;
}

/** What the device is on which the list is read, and what could be made of it. */
export function ThisDeviceCard(props: ThisDeviceCardProps) {
  const { terminal, overview, onActivate, onActivateAsWaiterDevice } = props;
  const { user, store, stores } = useSession();
  // Governs only the till button. A device whose form factor can't charge may still be offered as
  // a waiter's device.
  const canCharge = canChargeOnFormFactor(useFormFactor().formFactor);
  const isApproved = terminal.status === "APPROVED";
  // The store is looked up by the terminal's own tenantId, not by the store in session, as the
  // device may belong to another one. Empty parts are filtered out below, so no stray dot is left
  // between the others.
  const place = workplaceDisplayName(
    stores.find(({ id }) => id === terminal.tenantId),
    "",
  );
  const use = isWaiterClass(terminal.deviceClass)
    ? "Equipo de mesero: toma pedidos, no cobra"
    : seriesLabel(overview, terminal);
  // The callback answers a problem as text instead of failing. Throwing that text turns it into a
  // failure of the action, whose error is then shown in the notice under the paragraph.
  const activateAsWaiterDevice = useAction(async () => {
    const problem = await onActivateAsWaiterDevice();
    if (problem) throw new Error(problem);
  });

  return (
    <SectionCard
      title="Este equipo"
      actions={
        !isApproved &&
        canManageTerminals(user) && (
          <>
            {hasSalonModule(store?.businessType, store?.activeModules) && (
              <ActionButton
                label="Activar como equipo de mesero"
                variant="secondary"
                isBusy={activateAsWaiterDevice.isRunning}
                onClick={() => void activateAsWaiterDevice.run()}
              />
            )}
            {canCharge && (
              <ActionButton label="Activar este equipo como caja" onClick={onActivate} />
            )}
          </>
        )
      }
    >
      <p>
        {isApproved
          ? [terminal.deviceName, place, use].filter(Boolean).join(" · ")
          : "No es caja: aquí no se abre turno ni se cobra."}
      </p>
      {activateAsWaiterDevice.error && (
        <Notice variant="danger">{activateAsWaiterDevice.error}</Notice>
      )}
    </SectionCard>
  );
}
