import { TriangleAlert } from "lucide-react";
import { classNames } from "#app/widgets/classNames";
import { NumberField } from "#app/widgets/TextField";
import { formatSoles, moneyText } from "#core/db/money/soles";
import { lineUnitPrice } from "#pos/sales/cartRules";
import { lineName, quantityText } from "../ticket/lineRules";
import styles from "./DiscountLineRow.module.css";
import type { DiscountRow } from "./ticketDiscountRules";

interface DiscountLineRowProps {
  row: DiscountRow;
  unit: "S/" | "%";
  /** Enter in the field applies the discounts. */
  formId: string;
  onChange: (text: string) => void;
}

export function DiscountLineRow({ row, unit, formId, onChange }: DiscountLineRowProps) {
  const { line, listAmount, discount, finalAmount, loss } = row;
  const name = lineName(line);
  const isDiscounted = discount > 0;
  return (
    <li aria-label={name} className={classNames(styles.row, loss > 0 && styles.losing)}>
      <div className={styles.product}>
        <strong>{name}</strong>
        <span className={styles.soft}>
          {quantityText(line.quantity)} x S/ {formatSoles(lineUnitPrice(line))}
        </span>
      </div>
      <div className={styles.amount}>
        <span className={styles.soft}>Costo normal</span>
        {isDiscounted ? <s>{moneyText(listAmount)}</s> : moneyText(listAmount)}
      </div>
      <NumberField
        label={`Descuento (${unit})`}
        placeholder="0"
        countedIn={unit}
        form={formId}
        value={row.text}
        error={row.error}
        onChange={onChange}
      />
      <div className={styles.amount}>
        <span className={styles.soft}>Costo final</span>
        <strong>{moneyText(finalAmount)}</strong>
        {isDiscounted && <span className={styles.soft}>- {moneyText(discount)}</span>}
      </div>
      {loss > 0 && (
        <p className={styles.loss}>
          <TriangleAlert size={16} />
          Queda bajo el costo de compra: pierdes {moneyText(loss)}
        </p>
      )}
    </li>
  );
}
