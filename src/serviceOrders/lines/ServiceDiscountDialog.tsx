import { useRef, useState } from "react";
import type { ServiceOrderLine } from "#core/db/records/serviceOrder";
import { DiscountModal } from "#pos/counter/discount/DiscountModal";
import { discountCentsByLine, serviceDiscountItems } from "./lineDiscountRules";
import type { LineDiscounts } from "./serviceLineChangeRules";

interface ServiceDiscountDialogProps {
  lines: readonly ServiceOrderLine[];
  /** What comes next may be another dialog. */
  onApply: (discounts: LineDiscounts) => void;
  onClose: () => void;
}

/** The counter's discounts, for the lines of a repair. */
export function ServiceDiscountDialog({ lines, onApply, onClose }: ServiceDiscountDialogProps) {
  const [items] = useState(() => serviceDiscountItems(lines));
  const isApplied = useRef(false); // the modal closes itself right after
  return (
    <DiscountModal
      isOpen
      items={items}
      areaLabel="Servicio técnico"
      generalLabel="Descuento general a la orden"
      blockFreeLines
      onApply={(discounts) => {
        isApplied.current = true;
        onApply(discountCentsByLine(discounts));
      }}
      onClose={() => {
        if (!isApplied.current) onClose();
      }}
    />
  );
}
