import { ConfirmDialog } from "#app/widgets/ConfirmDialog";
import type { Action } from "#app/widgets/useAction";
import type { Currency } from "#core/db/records/sale";
import { currencyTexts } from "./currencyTexts";

interface UncountedConfirmProps {
  /** What the drawer must hold and nobody has counted, as text. */
  amounts: readonly string[];
  /** The one that was left out; missing where nothing was counted. */
  currency: Currency | undefined;
  /** Closes the shift. */
  action: Action;
  /** Goes back to what is still to be counted. */
  onClose: () => void;
}

/** One press too early would report the whole drawer as missing. */
export function UncountedConfirm({ amounts, currency, action, onClose }: UncountedConfirmProps) {
  const leftOut = currency && `los ${currencyTexts[currency].name.toLowerCase()}`;
  return (
    <ConfirmDialog
      title={leftOut ? `¿Cerrar sin contar ${leftOut}?` : "¿Cerrar la caja sin contarla?"}
      confirmLabel="Cerrar sin contar"
      cancelLabel={leftOut && `Contar ${leftOut}`}
      isDanger
      action={action}
      onClose={onClose}
    >
      <p>
        Debe haber {amounts.join(" y ")} y {leftOut ? "no los contaste" : "no contaste nada"}. El
        Corte Z lo mostrará como faltante.
      </p>
    </ConfirmDialog>
  );
}
