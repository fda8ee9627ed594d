import { ConfirmDialog } from "#app/widgets/ConfirmDialog";
import { useAction } from "#app/widgets/useAction";
import { type Cents, formatMoney } from "#core/db/money/cents";
import { sumRounded } from "#core/db/money/numbers";
import type { OrderLine } from "#core/db/records/salon";

interface VoidOrderDialogProps {
  label: string;
  isTable: boolean;
  pending: readonly OrderLine[];
  total: Cents;
  onConfirm: () => Promise<void>;
  onClose: () => void;
}

/** Frees a table whose guests left, or takes back all that was ordered. */
export function VoidOrderDialog(props: VoidOrderDialogProps) {
  const { label, isTable, pending, total, onClose } = props;
  const confirm = useAction(props.onConfirm);
  const frees = isTable && pending.length === 0;
  const count = sumRounded(
    pending.map(({ quantity }) => quantity),
    3,
  );
  return (
    <ConfirmDialog
      title={frees ? `Liberar ${label}` : "Anular la cuenta"}
      confirmLabel={frees ? "Sí, liberar mesa" : "Sí, anular cuenta"}
      cancelLabel="Volver"
      isDanger
      action={confirm}
      onClose={onClose}
    >
      <p>
        {frees
          ? "La mesa no tiene consumo. Se libera y queda disponible para otros clientes."
          : `Se anulan ${count} ${count === 1 ? "plato" : "platos"} por ${formatMoney(total)}. La cuenta deja de existir.`}
      </p>
    </ConfirmDialog>
  );
}
