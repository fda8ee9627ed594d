import { ActionButton } from "#app/widgets/ActionButton";
import type { TenantId } from "#core/db/records/ids";
import { AlertPanel } from "../layout/AlertPanel";
import type { ManagedBusiness } from "./businessChoice";

interface BusinessChoiceDialogProps {
  businesses: readonly ManagedBusiness[];
  onChoose: (tenantId: TenantId) => void;
}

export const BusinessChoiceDialog = ({ businesses, onChoose }: BusinessChoiceDialogProps) => (
  <AlertPanel title="¿A qué negocio quieres entrar?">
    {businesses.map(({ tenantId, name }) => (
      <ActionButton
        key={tenantId}
        label={name}
        variant="secondary"
        size="lg"
        onClick={() => onChoose(tenantId)}
      />
    ))}
  </AlertPanel>
);
