import { PackageOpen, Trash2 } from "lucide-react";
import { ActionButton } from "#app/widgets/ActionButton";
import { EmptyState } from "#app/widgets/EmptyState";
import { IconButton } from "#app/widgets/IconButton";
import { CellLines, type Column, RecordList } from "#app/widgets/RecordList";
import { moneyText } from "#core/db/money/soles";
import { ItemTypeBadge } from "./ItemTypeBadge";
import styles from "./ReceptionScreen.module.css";
import { formatLineQuantity, receivedQuantityLabel } from "./receivedQuantityLabel";
import { enteredCostText, lineName, type PurchaseReceiptLine } from "./receptionLineRules";
import type { Reception } from "./useReception";

/** What was entered of the document so far. */
export function ReceptionLinesTable({ reception }: { reception: Reception }) {
  const { currentItems, setCurrentItems, handleRemoveLine } = reception;
  const { pricesWithoutIgv, invoiceTotal } = reception;
  const removeButton = (line: PurchaseReceiptLine) => (
    <IconButton
      icon={Trash2}
      label={`Quitar ${lineName(line) || "linea"}`}
      title="Eliminar linea"
      onClick={() => handleRemoveLine(line.id)}
    />
  );
  const columns: readonly Column<PurchaseReceiptLine>[] = [
    {
      title: "Artículo / Producto",
      cell: (line) => (
        <CellLines
          isBold
          title={
            <>
              {lineName(line)} <ItemTypeBadge item={line} />
            </>
          }
          detail={line.enteredUnit !== line.unitOfMeasure && receivedQuantityLabel(line)}
        />
      ),
    },
    { title: "Cantidad", cell: enteredQuantityText },
    {
      title: "Costo Unit.",
      isNumeric: true,
      cell: (line) => <CellLines title={enteredCostText(line)} detail={`/${line.enteredUnit}`} />,
    },
    { title: "Subtotal", isNumeric: true, cell: ({ subtotal }) => moneyText(subtotal) },
    { title: "Quitar", isTitleHidden: true, cell: removeButton },
  ];

  return (
    <section className={styles.part}>
      <div className={styles.heading}>
        <h2>Artículos en esta guía ({currentItems.length})</h2>
        {currentItems.length > 0 && (
          <ActionButton
            label="Limpiar lista"
            variant="secondary"
            size="sm"
            onClick={() => setCurrentItems([])}
          />
        )}
      </div>
      <RecordList
        label="Artículos en esta guía"
        items={currentItems}
        keyOf={({ id }) => id}
        columns={columns}
        phoneRow={(line) => ({
          title: lineName(line),
          subtitle: `${enteredQuantityText(line)} a ${enteredCostText(line)}`,
          trailing: moneyText(line.subtotal),
          actions: removeButton(line),
        })}
        empty={<EmptyState icon={PackageOpen} title="No hay artículos agregados" />}
        footer={
          <>
            <span>Total de la factura{pricesWithoutIgv && " (con IGV)"}</span>
            <strong>{moneyText(invoiceTotal)}</strong>
          </>
        }
      />
    </section>
  );
}

const enteredQuantityText = ({ enteredQuantity, enteredUnit }: PurchaseReceiptLine): string =>
  `${formatLineQuantity(enteredQuantity)} ${enteredUnit}`;
