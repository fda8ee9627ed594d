import { ConfirmDialog } from "#app/widgets/ConfirmDialog";
import type { Action } from "#app/widgets/useAction";

interface UncountedConfirmProps {
  /** What the drawer must hold and nobody has counted, as text. */
  amounts: readonly string[];
  /** Closes the shift. */
  action: Action;
  onClose: () => void;
}

/** One press too early would report the whole drawer as missing. */
export const UncountedConfirm = ({ amounts, action, onClose }: UncountedConfirmProps) => (
  <ConfirmDialog
    title="¿Cerrar la caja sin contarla?"
    confirmLabel="Cerrar sin contar"
    isDanger
    action={action}
    onClose={onClose}
  >
    <p>
      Debe haber {amounts.join(" y ")} y no contaste nada. El Corte Z lo mostrará como faltante.
    </p>
  </ConfirmDialog>
);
