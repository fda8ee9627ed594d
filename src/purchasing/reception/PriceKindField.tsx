import { SwitchField } from "#app/widgets/CheckboxField";
import type { Reception } from "./useReception";

interface PriceKindFieldProps {
  reception: Pick<Reception, "pricesWithoutIgv" | "changePriceKind">;
}

/** Facturas price their lines without IGV and add it at the end. */
export const PriceKindField = ({ reception }: PriceKindFieldProps) => (
  <SwitchField
    label="Precios sin IGV"
    hint="Si la factura suma el IGV al final."
    checked={reception.pricesWithoutIgv}
    onChange={reception.changePriceKind}
  />
);
