/*
 * Lets the user choose between cash, Yape or Plin, and card. The choice itself is held by the
 * parent.
 */
import { SegmentedField } from "#app/widgets/MobileSegmented";
import type { CustomerPayment } from "#core/db/records/customer";

type Method = CustomerPayment["paymentMethod"];

/**
 * The satisfies clause rejects a value that the payment record doesn't know, while "as const"
 * keeps the literal types. The list alone doesn't prove that every method is offered.
 */
const options = [
  { value: "CASH", label: "Efectivo" },
  { value: "YAPE", label: "Yape / Plin" },
  { value: "CARD", label: "Tarjeta" },
] as const satisfies readonly { value: Method; label: string }[];

interface PaymentMethodSelectorProps {
  paymentMethod: Method;
  onChange: (method: Method) => void;
}

/** How money comes in that is no sale at the counter. */
export const PaymentMethodSelector = ({ paymentMethod, onChange }: PaymentMethodSelectorProps) => (
  <SegmentedField
    label="Medio de Cobro *"
    options={options}
    value={paymentMethod}
    onChange={onChange}
  />
);
