import { packagedLineName } from "#catalog/saleLineRules";
import { formatSoles } from "#core/db/money/soles";
import type { SaleItem } from "#core/db/records/sale";
import styles from "./ReceiptItems.module.css";

export function ReceiptItems({ items }: { items: readonly SaleItem[] }) {
  return (
    <table className={styles.items}>
      <thead>
        <tr>
          <th>CANT</th>
          <th className={styles.name}>DESCRIPCIÓN</th>
          <th>P.U.</th>
          <th>TOTAL</th>
        </tr>
      </thead>
      <tbody>
        {items.map((item) =>
          item.comboParentId ? (
            <ComboPart key={item.id} item={item} />
          ) : (
            <Item key={item.id} item={item} />
          ),
        )}
      </tbody>
    </table>
  );
}

function Item({ item }: { item: SaleItem }) {
  const { quantity, unitPrice, subtotal, discount = 0 } = item;
  return (
    <>
      <tr>
        <td className={styles.strong}>{quantity || 1}</td>
        <td className={styles.name}>{packagedLineName(item)}</td>
        <td>{formatSoles(unitPrice)}</td>
        <td className={styles.strong}>{formatSoles(subtotal)}</td>
      </tr>
      {discount > 0 && (
        <tr className={styles.detail}>
          <td />
          <td colSpan={2}>DESCUENTO</td>
          <td>-{formatSoles(discount)}</td>
        </tr>
      )}
    </>
  );
}

const ComboPart = ({ item: { quantity, productName } }: { item: SaleItem }) => (
  <tr className={styles.detail}>
    <td />
    <td colSpan={3} className={styles.name}>
      {quantity} x {productName}
    </td>
  </tr>
);
