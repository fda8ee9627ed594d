import { Receipt } from "lucide-react";
import { useState } from "react";
import { DataTable, tableStyles } from "#app/widgets/DataTable";
import { EmptyState } from "#app/widgets/EmptyState";
import { FilterChip } from "#app/widgets/FilterChip";
import { SearchInput } from "#app/widgets/SearchInput";
import { SectionCard } from "#app/widgets/SectionCard";
import { StatusBadge } from "#app/widgets/StatusBadge";
import type { Soles } from "#core/db/money/cents";
import { moneyText } from "#core/db/money/soles";
import type { Sale } from "#core/db/records/sale";
import { type ShiftSaleActions, ShiftSaleRow } from "./ShiftSaleRow";
import styles from "./ShiftSalesTable.module.css";
import { findShiftSales, type PaymentFilter } from "./shiftSalesRules";

const filters: readonly { readonly value: PaymentFilter; readonly label: string }[] = [
  { value: "ALL", label: "Todos" },
  { value: "CASH", label: "Efectivo" },
  { value: "YAPE", label: "Yape" },
  { value: "CARD", label: "Tarjeta" },
  { value: "MIXED", label: "Mixto" },
];

interface ShiftSalesTableProps extends ShiftSaleActions {
  sales: readonly Sale[];
  /** What came in as cash, by Yape and by card. */
  total: Soles;
}

/** The sales of the shift, to find the one that was charged the wrong way. */
export function ShiftSalesTable({ sales, total, ...rowActions }: ShiftSalesTableProps) {
  const [search, setSearch] = useState("");
  const [filter, setFilter] = useState<PaymentFilter>("ALL");
  const found = findShiftSales(sales, filter, search);
  const tickets = sales.length === 1 ? "ticket" : "tickets";
  return (
    <SectionCard
      title="Ventas Registradas en este Turno"
      actions={
        <StatusBadge variant="brand" dot={false}>
          {`${sales.length} ${tickets} (${moneyText(total)})`}
        </StatusBadge>
      }
      noPadding
    >
      <div className={styles.tools}>
        {rowActions.onChangePayment && (
          <p className={styles.hint}>
            Si te equivocaste de método de pago al cobrar, pulsa <strong>"Cambiar"</strong> en la
            fila correspondiente para corregirlo antes del cierre.
          </p>
        )}
        <SearchInput
          value={search}
          onChange={setSearch}
          placeholder="Buscar ticket o cliente..."
          className={styles.search}
        />
        <div className={styles.filters}>
          {filters.map(({ value, label }) => (
            <FilterChip
              key={value}
              label={label}
              isActive={filter === value}
              onClick={() => setFilter(value)}
            />
          ))}
        </div>
      </div>
      {found.length === 0 ? (
        <EmptyState
          icon={Receipt}
          title="No hay ventas registradas"
          description={
            search ? "No coinciden con la búsqueda." : "No se han emitido ventas en este turno."
          }
        />
      ) : (
        <DataTable label="Ventas del turno">
          <thead className={styles.headings}>
            <tr>
              <th scope="col">Comprobante</th>
              <th scope="col">Hora</th>
              <th scope="col">Cliente</th>
              <th scope="col">Productos</th>
              <th scope="col">Método de Pago</th>
              <th scope="col" className={tableStyles.numericCell}>
                Total (S/)
              </th>
              <th scope="col">Acción de Cuadre</th>
            </tr>
          </thead>
          <tbody>
            {found.map((sale) => (
              <ShiftSaleRow key={sale.id} sale={sale} {...rowActions} />
            ))}
          </tbody>
        </DataTable>
      )}
    </SectionCard>
  );
}
