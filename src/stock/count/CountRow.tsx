/*
 * Draws one product of the count as a table row, with the quantity field, the confirm button, the
 * reason and the notes. What is typed or pressed goes straight to the running count, and the row
 * shows it once a new item comes back through its props. Reason and notes can be entered only
 * while the item has a difference.
 */
import { Check } from "lucide-react";
import { memo } from "react";
import { tableStyles } from "#app/widgets/DataTable";
import { IconButton } from "#app/widgets/IconButton";
import { CellLines } from "#app/widgets/RecordList";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { TextField } from "#app/widgets/TextField";
import { unitCostText } from "#catalog/unitCostRules";
import styles from "./CountRow.module.css";
import { type CountItem, isConfirmed } from "./countRules";
import {
  differenceText,
  differenceTone,
  plainQuantity,
  signedSoles,
  unitText,
} from "./countTextRules";
import { CountField } from "./entry/CountField";
import { CountReasonSelect } from "./entry/CountReasonSelect";
import type { RunningCount } from "./runningCount";

interface CountRowProps {
  item: CountItem;
  /**
   * Compared by identity in memo, like the item: a new object here on each change would redraw
   * every row.
   */
  count: RunningCount;
  /** There is no room for all columns. */
  isNarrow: boolean;
}

/** Drawn anew only when its own product changes: the list may have thousands. */
export const CountRow = memo(function CountRow({ item, count, isNarrow }: CountRowProps) {
  const { product, difference } = item;
  // Used twice, as the class name of the row and as the variant of the badge, so a new tone needs
  // both.
  const tone = differenceTone(item);
  // Built once and placed in one of two cells: under the reason when narrow, in its own column
  // otherwise. The change passes only the notes, as the select passes only the reason. The ??
  // keeps the field controlled while there are no notes.
  const notes = (
    <TextField
      label={`Notas sobre ${product.name}`}
      isLabelHidden
      placeholder="Detalles u observaciones..."
      value={item.notes ?? ""}
      onChange={(text) => count.explain(product.id, { notes: text })}
    />
  );
  // The cells must match the table's headings in number and order: seven when wide, five when
  // narrow, where the financial impact and the notes have no cell.
  return (
    <tr className={styles[tone]}>
      <td>
        <CellLines
          isBold
          title={product.name}
          detail={
            <>
              {product.barcode ? `[${product.barcode}]` : "Sin código"} · {product.category}{" "}
              <StatusBadge dot={false}>{unitText(product.unit)}</StatusBadge>
            </>
          }
        />
      </td>
      <td className={tableStyles.numericCell}>
        <CellLines title={plainQuantity(item.systemStock)} detail="en sistema" />
      </td>
      <td>
        <div className={styles.count}>
          <CountField item={item} onChange={(typed) => count.enter(product, typed)} />
          <IconButton
            icon={Check}
            label={`Marcar ${product.name} conforme al sistema`}
            title="Marcar conforme al sistema"
            framed
            aria-pressed={isConfirmed(item)}
            className={styles.confirm}
            onClick={() => count.confirm(product)}
          />
        </div>
      </td>
      <td>
        <StatusBadge variant={tone}>{differenceText(item)}</StatusBadge>
      </td>
      {!isNarrow && (
        <td className={tableStyles.numericCell}>
          {difference === 0 ? (
            "S/ 0.00"
          ) : (
            <CellLines
              title={signedSoles(item.discrepancyCost)}
              detail={`(Costo: ${unitCostText(item.costPrice)})`}
            />
          )}
        </td>
      )}
      <td>
        {difference === 0 ? (
          "No requiere"
        ) : (
          <div className={styles.reason}>
            <CountReasonSelect
              label={`Motivo de la diferencia de ${product.name}`}
              isLabelHidden
              placeholder="Selecciona motivo *"
              reason={item.reason}
              onChange={(reason) => count.explain(product.id, { reason })}
            />
            {isNarrow && notes}
          </div>
        )}
      </td>
      {!isNarrow && <td>{difference === 0 ? "-" : notes}</td>}
    </tr>
  );
});
