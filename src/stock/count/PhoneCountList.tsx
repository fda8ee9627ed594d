/*
 * Shows the filtered count as cards for phones and opens a sheet to enter the quantity of one
 * product. The list keeps just the id of the open product and finds its item anew on each render,
 * so the sheet follows the count as it changes. Confirming works from the card itself, without the
 * sheet.
 */
import { Check, PackageSearch, Pencil, TriangleAlert } from "lucide-react";
import { memo, useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { PhoneEmptyState } from "#app/widgets/PhoneEmptyState";
import { PhoneListGroup } from "#app/widgets/PhoneList";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { useLongList } from "#app/widgets/useLongList";
import type { ProductId } from "#core/db/records/ids";
import { noItemsText } from "./CountTable";
import { type CountItem, isConfirmed, shownCount } from "./countRules";
import { countText, differenceText, differenceTone, plainQuantity } from "./countTextRules";
import { CountEntrySheet } from "./entry/CountEntrySheet";
import styles from "./PhoneCountList.module.css";
import type { RunningCount } from "./runningCount";
import type { PhysicalInventory } from "./usePhysicalInventory";

/** The same as the table, with a sheet to count one product. */
export function PhoneCountList({ inventory }: { inventory: PhysicalInventory }) {
  const { filteredItems, listKey, items, count } = inventory;
  const { visibleItems, end } = useLongList(filteredItems, listKey);
  // An id and not the item, which would go stale with the first change to the count. If the
  // product leaves items, nothing is found and the sheet goes away.
  const [openId, setOpenId] = useState<ProductId | null>(null);
  // Whatever the filters hide by now: what makes it disappear from the list is being typed.
  const openItem = openId && items.find(({ product }) => product.id === openId);

  // The open sheet counts too. With only discrepancies shown, typing the system's quantity for the
  // last card empties the list; returning here would then take the sheet away in the middle of the
  // entry.
  if (filteredItems.length === 0 && !openItem) {
    return <PhoneEmptyState icon={<PackageSearch size={32} />} title={noItemsText} />;
  }
  return (
    <>
      <PhoneListGroup label="Conteo">
        {visibleItems.map((item) => (
          <CountCard key={item.product.id} item={item} count={count} onOpen={setOpenId} />
        ))}
        {end}
      </PhoneListGroup>
      {openItem && (
        <CountEntrySheet item={openItem} count={count} onClose={() => setOpenId(null)} />
      )}
    </>
  );
}

interface CountCardProps {
  item: CountItem;
  count: RunningCount;
  /**
   * Takes the id, so that the list can pass its state setter as it is. React keeps that function
   * the same between renders, while an arrow function made for each card would defeat memo.
   */
  onOpen: (productId: ProductId) => void;
}

/** Drawn anew only when its own product changes: the list may have thousands. */
const CountCard = memo(function CountCard({ item, count, onOpen }: CountCardProps) {
  // A difference without a reason brings up the warning on the card; with no difference, a missing
  // reason doesn't matter.
  const { product, difference, reason } = item;
  // An empty category is filtered out before joining, so no separator is left hanging. A count
  // whose text is empty is shown as 0.
  return (
    <li className={styles.card}>
      <div className={styles.head}>
        <strong>{product.name}</strong>
        <StatusBadge variant={differenceTone(item)}>{differenceText(item)}</StatusBadge>
      </div>
      <p className={styles.detail}>
        {[product.barcode || "Sin código", product.category].filter(Boolean).join(" · ")}
      </p>
      <dl className={styles.figures}>
        <dt>Sistema</dt>
        <dd>{plainQuantity(item.systemStock)}</dd>
        <dt>Contado</dt>
        <dd>{countText(shownCount(item)) || 0}</dd>
      </dl>
      {difference !== 0 && !reason && (
        <p className={styles.warning}>
          <TriangleAlert size={16} />
          Falta el motivo de la diferencia
        </p>
      )}
      <div className={styles.actions}>
        <ActionButton
          label="Conforme"
          icon={Check}
          variant="secondary"
          aria-pressed={isConfirmed(item)}
          className={styles.confirm}
          aria-label={`Marcar ${product.name} conforme al sistema`}
          onClick={() => count.confirm(product)}
        />
        <ActionButton
          label="Contar"
          icon={Pencil}
          variant="secondary"
          onClick={() => onOpen(product.id)}
        />
      </div>
    </li>
  );
});
