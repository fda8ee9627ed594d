import { SegmentedField } from "#app/widgets/MobileSegmented";
import type { CustomerPayment } from "#core/db/records/customer";

type Method = CustomerPayment["paymentMethod"];

const options = [
  { value: "CASH", label: "Efectivo" },
  { value: "YAPE", label: "Yape / Plin" },
  { value: "CARD", label: "Tarjeta" },
] as const satisfies readonly { value: Method; label: string }[];

interface PaymentMethodSelectorProps {
  label?: string;
  paymentMethod: Method;
  onChange: (method: Method) => void;
}

/** How money comes in, or goes back, that is no sale at the counter. */
export const PaymentMethodSelector = (props: PaymentMethodSelectorProps) => (
  <SegmentedField
    label={props.label ?? "Medio de Cobro *"}
    options={options}
    value={props.paymentMethod}
    onChange={props.onChange}
  />
);
