/*
 * Draws the count as a table for screens other than phones. It takes the filtered items, lets the
 * long-list hook decide which of them are drawn, and hands each row the shared running count.
 * Tablets get two columns fewer.
 */
import { DataTable } from "#app/widgets/DataTable";
import { useFormFactor } from "#app/widgets/formFactor";
import { SectionCard } from "#app/widgets/SectionCard";
import { useLongList } from "#app/widgets/useLongList";
import { CountRow } from "./CountRow";
import styles from "./CountTable.module.css";
import type { PhysicalInventory } from "./usePhysicalInventory";

/**
 * Order and number follow the cells of CountRow. The titles also serve as React keys and are
 * matched by text for the narrow set, so a renamed one must change in both places.
 */
const allColumns = [
  "Producto / Catálogo",
  "Stock Sistema",
  "Conteo Físico Real",
  "Diferencia",
  "Impacto Financiero",
  "Motivo / Justificación",
  "Notas / Evidencia",
];

/** The notes stand below the reason then. */
const narrowColumns = allColumns.filter(
  (title) => title !== "Impacto Financiero" && title !== "Notas / Evidencia",
);

export function CountTable({ inventory }: { inventory: PhysicalInventory }) {
  const { filteredItems, listKey, count } = inventory;
  const isNarrow = useFormFactor().formFactor === "TABLET";
  const columns = isNarrow ? narrowColumns : allColumns;
  // The end marker is drawn between the rows, and a table body takes only rows, hence the tr.
  const { visibleItems, end } = useLongList(filteredItems, listKey, "tr");
  return (
    <SectionCard noPadding>
      <DataTable label="Conteo">
        <thead>
          <tr>
            {columns.map((title) => (
              <th key={title} scope="col">
                {title}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {visibleItems.map((item) => (
            <CountRow key={item.product.id} item={item} count={count} isNarrow={isNarrow} />
          ))}
          {end}
          {filteredItems.length === 0 && (
            <tr>
              <td colSpan={columns.length} className={styles.empty}>
                {noItemsText}
              </td>
            </tr>
          )}
        </tbody>
      </DataTable>
    </SectionCard>
  );
}

export const noItemsText = "No se encontraron productos para los filtros seleccionados.";
