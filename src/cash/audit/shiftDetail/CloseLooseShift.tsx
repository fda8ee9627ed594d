import { useState } from "react";
import { isAdminUser } from "#admin/staff/roleRules";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { ConfirmDialog } from "#app/widgets/ConfirmDialog";
import { useAction } from "#app/widgets/useAction";
import { moneyText } from "#core/db/money/soles";
import type { CashShift } from "#core/db/records/cashShift";

interface CloseLooseShiftProps {
  shift: CashShift;
  onClosed: () => void;
}

/** A fund whose cashier never took it to a register lies in no drawer that anybody could count. */
export function CloseLooseShift({ shift, onClosed }: CloseLooseShiftProps) {
  const { user, isReadOnly } = useSession();
  const [isAsking, setIsAsking] = useState(false);
  const close = useAction(async () => {
    const notes = `Cerrado por ${user.name}, sin contar el dinero.`;
    await serviceRegistry.shifts.closeUncounted(shift, notes);
    onClosed();
  });
  if (shift.status !== "OPEN" || shift.terminalId || isReadOnly || !isAdminUser(user)) return null;
  return (
    <>
      <ActionButton
        label="Cerrar sin contar"
        variant="secondary"
        onClick={() => setIsAsking(true)}
      />
      {isAsking && (
        <ConfirmDialog
          title="¿Cerrar este turno sin contarlo?"
          confirmLabel="Cerrar sin contar"
          isDanger
          action={close}
          onClose={() => setIsAsking(false)}
        >
          El fondo de {moneyText(shift.initialCash)} de {shift.cashierName} no está en ninguna caja.
          El turno se cierra sin diferencia, como si alguien lo hubiera contado.
        </ConfirmDialog>
      )}
    </>
  );
}
