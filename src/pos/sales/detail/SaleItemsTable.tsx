import { serviceRegistry } from "#app/serviceRegistry";
import { classNames } from "#app/widgets/classNames";
import { DataTable, tableStyles } from "#app/widgets/DataTable";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import { packagedLineName } from "#catalog/saleLineRules";
import { formatSoles, moneyText } from "#core/db/money/soles";
import type { Sale } from "#core/db/records/sale";
import { soldPieces, soldUnit } from "../saleTextRules";
import styles from "./SaleItemsTable.module.css";

/** Every line of the sale, the components of its combos included. */
export function SaleItemsTable({ sale }: { sale: Sale }) {
  const { items = [] } = sale;
  const products = useLiveQuery(
    () => serviceRegistry.inventory.findProducts(items.map(({ productId }) => productId)),
    [sale],
  );
  const units = new Map(products?.map(({ id, unit }) => [id, unit]));
  return (
    <section>
      <header className={styles.header}>
        <h3>Detalle de Productos Vendidos ({items.length} ítems)</h3>
        <span>Total unidades: {soldPieces(items)}</span>
      </header>
      <div className={styles.frame}>
        <DataTable label="Productos vendidos">
          <thead>
            <tr>
              <th scope="col">Cant.</th>
              <th scope="col">Descripción del Producto</th>
              <th scope="col" className={styles.wideOnly}>
                Unidad
              </th>
              <th scope="col" className={classNames(tableStyles.numericCell, styles.wideOnly)}>
                Precio Unitario
              </th>
              <th scope="col" className={tableStyles.numericCell}>
                Subtotal
              </th>
            </tr>
          </thead>
          <tbody>
            {items.map((item) => (
              <tr key={item.id}>
                <td>{item.quantity}</td>
                <td>{packagedLineName(item)}</td>
                <td className={styles.wideOnly}>{soldUnit(item, units)}</td>
                <td className={classNames(tableStyles.numericCell, styles.wideOnly)}>
                  {moneyText(item.unitPrice)}
                </td>
                <td className={tableStyles.numericCell}>
                  {moneyText(item.subtotal ?? 0)}
                  {item.discount ? (
                    <div className={styles.discount}>
                      Descuento - S/ {formatSoles(item.discount)}
                    </div>
                  ) : null}
                </td>
              </tr>
            ))}
          </tbody>
        </DataTable>
      </div>
    </section>
  );
}
