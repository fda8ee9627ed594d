import { StatusBadge } from "#app/widgets/StatusBadge";
import type { PurchaseReceiptItem } from "#core/db/records/purchase";

export const ItemTypeBadge = ({ item }: { item: Pick<PurchaseReceiptItem, "itemType"> }) =>
  item.itemType === "RAW_MATERIAL" ? (
    <StatusBadge variant="warning" dot={false}>
      Insumo
    </StatusBadge>
  ) : (
    <StatusBadge variant="brand" dot={false}>
      Producto
    </StatusBadge>
  );
