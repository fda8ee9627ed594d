import { ActionButton } from "#app/widgets/ActionButton";
import { Notice } from "#app/widgets/Notice";
import type { TenantId } from "#core/db/records/ids";
import { useLiveOrderLabels } from "./useLiveOrderLabels";

interface UnpaidOrdersNoticeProps {
  storeId: TenantId;
  onGoToSalon?: (() => void) | undefined;
}

const shownLabels = 6;

/** Accounts of the salon that the next shift will charge. */
export function UnpaidOrdersNotice({ storeId, onGoToSalon }: UnpaidOrdersNoticeProps) {
  const labels = useLiveOrderLabels(storeId);
  const others = labels.length - shownLabels;
  if (labels.length === 0) return null;
  return (
    <Notice
      variant="warning"
      action={
        onGoToSalon && (
          <ActionButton variant="secondary" label="Ir al salón" onClick={onGoToSalon} />
        )
      }
    >
      <p>
        {labels.length === 1
          ? "Queda 1 cuenta sin cobrar en el salón"
          : `Quedan ${labels.length} cuentas sin cobrar en el salón`}
      </p>
      <p>
        {labels.slice(0, shownLabels).join(", ")}
        {others > 0 && ` y ${others} más`}
      </p>
      <p>Puedes cerrar igual: se cobran en el turno siguiente.</p>
    </Notice>
  );
}
