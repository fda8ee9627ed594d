import { Coins } from "lucide-react";
import { DataTable, tableStyles } from "#app/widgets/DataTable";
import { EmptyState } from "#app/widgets/EmptyState";
import { type Denomination, denominationAmount, penDenominations } from "#cash/denominationData";
import { moneyText } from "#core/db/money/soles";
import type { CashShift, DenominationCount } from "#core/db/records/cashShift";

/** The coins and bills that were in the drawer at its opening and at its close. */
export function DenominationsTab({ shift }: { shift: CashShift }) {
  const { openingDenominations: opening, denominations: closing } = shift;
  if (!opening && !closing) {
    return (
      <EmptyState
        icon={Coins}
        title="Sin conteo de monedas y billetes"
        description="Este turno no registro el desglose."
      />
    );
  }
  const rows = penDenominations
    .map((denomination) => ({
      denomination,
      opened: countOf(opening, denomination),
      closed: countOf(closing, denomination),
    }))
    .filter(({ opened, closed }) => Number(opened) > 0 || Number(closed) > 0);
  return (
    <DataTable label="Arqueo">
      <thead>
        <tr>
          <th scope="col">Denominacion</th>
          <th scope="col" className={tableStyles.numericCell}>
            Al abrir
          </th>
          <th scope="col" className={tableStyles.numericCell}>
            Al cerrar
          </th>
          <th scope="col" className={tableStyles.numericCell}>
            Subtotal cierre
          </th>
        </tr>
      </thead>
      <tbody>
        {rows.map(({ denomination, opened, closed }) => (
          <tr key={denomination.key}>
            <td>
              {denomination.label} {denomination.type === "COIN" ? "moneda" : "billete"}
            </td>
            <td className={tableStyles.numericCell}>{opened ?? "-"}</td>
            <td className={tableStyles.numericCell}>{closed ?? "-"}</td>
            <td className={tableStyles.numericCell}>
              {closed === null ? "-" : moneyText(denominationAmount(denomination, closed))}
            </td>
          </tr>
        ))}
      </tbody>
      <tfoot>
        <tr>
          <th scope="row">Total</th>
          <td className={tableStyles.numericCell}>
            <strong>{totalOf(opening)}</strong>
          </td>
          <td colSpan={2} className={tableStyles.numericCell}>
            <strong>{totalOf(closing)}</strong>
          </td>
        </tr>
      </tfoot>
    </DataTable>
  );
}

function countOf(count: DenominationCount | null | undefined, { key }: Denomination) {
  if (!count) return null;
  const all: Readonly<Record<string, number>> = { ...count.coins, ...count.bills };
  return all[key] ?? 0;
}

const totalOf = (count: DenominationCount | null | undefined): string =>
  count ? moneyText(count.totalCash) : "-";
