import { Sheet } from "lucide-react";
import type { ReactNode } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { classNames } from "#app/widgets/classNames";
import { DataTable, tableStyles } from "#app/widgets/DataTable";
import { SectionCard } from "#app/widgets/SectionCard";
import type { Soles } from "#core/db/money/cents";
import { moneyText } from "#core/db/money/soles";
import { incomeTaxPercent } from "./files/settlementFileRules";
import type { PeriodViewProps } from "./periodViewProps";
import { TaxCashForecast } from "./TaxCashForecast";
import styles from "./TaxSettlementView.module.css";
import type { TaxSummary } from "./taxSummaryRules";

/** The return as it will be, step by step. */
export function TaxSettlementView({ period, downloads }: PeriodViewProps) {
  const { tenant, summary } = period;
  return (
    <>
      <TaxCashForecast period={period} />
      <SectionCard
        title="Liquidacion mensual - Formulario Virtual 621"
        subtitle={`Periodo ${summary.periodLabel} · RUC ${tenant.taxId ?? ""}`}
        actions={
          <ActionButton
            label="Exportar F621 (Excel)"
            icon={Sheet}
            variant="secondary"
            isBusy={downloads.isBusy}
            onClick={() => downloads.download("SETTLEMENT_EXCEL")}
          />
        }
        noPadding
      >
        <Registers summary={summary} />
        <Determination summary={summary} />
      </SectionCard>
    </>
  );
}

const Registers = ({ summary }: { summary: TaxSummary }) => (
  <DataTable label="Ventas y compras del mes">
    <thead className={styles.headers}>
      <tr>
        <th scope="col">Concepto tributario</th>
        <NumericHeader>Nro docs</NumericHeader>
        <NumericHeader>Base imponible</NumericHeader>
        <NumericHeader>IGV</NumericHeader>
        <NumericHeader>Monto total</NumericHeader>
      </tr>
    </thead>
    <tbody className={styles.registers}>
      <RegisterRow
        concept="Ventas facturadas del mes (RVIE)"
        count={summary.salesCount}
        base={summary.totalSalesBase}
        igv={summary.totalSalesIgv}
        total={summary.totalSalesAmount}
      />
      <RegisterRow
        concept="Compras sustentadas del mes (RCE)"
        count={summary.purchasesCount}
        base={summary.totalPurchasesBase}
        igv={summary.totalPurchasesIgv}
        total={summary.totalPurchasesAmount}
      />
    </tbody>
  </DataTable>
);

const NumericHeader = ({ children }: { children: ReactNode }) => (
  <th scope="col" className={tableStyles.numericCell}>
    {children}
  </th>
);

interface RegisterRowProps {
  concept: string;
  count: number;
  base: Soles;
  igv: Soles;
  total: Soles;
}

/** On a phone the cells stand below each other, each with its own name. */
const RegisterRow = ({ concept, count, base, igv, total }: RegisterRowProps) => (
  <tr>
    <th scope="row">{concept}</th>
    {[
      ["Nro docs", count],
      ["Base imponible", moneyText(base)],
      ["IGV", moneyText(igv)],
      ["Monto total", moneyText(total)],
    ].map(([name, value]) => (
      <td key={name} data-name={name} className={tableStyles.numericCell}>
        {value}
      </td>
    ))}
  </tr>
);

function Determination({ summary }: { summary: TaxSummary }) {
  const { netIgvPayable, regime } = summary;
  const isPayable = netIgvPayable > 0;
  return (
    <dl className={styles.steps}>
      <Step
        name="1. Debito fiscal (IGV cobrado a clientes)"
        value={moneyText(summary.totalSalesIgv)}
      />
      <Step
        name="2. Menos: credito fiscal (IGV pagado en compras)"
        value={`- ${moneyText(summary.totalPurchasesIgv)}`}
      />
      <Step
        name={`3. IGV neto resultante (${isPayable ? "a pagar a SUNAT" : "saldo a favor del negocio"})`}
        value={moneyText(Math.abs(netIgvPayable))}
        look={isPayable ? styles.payable : styles.inFavor}
      />
      <Step
        name="4. Pago a cuenta del Impuesto a la Renta"
        remark={`(${regime} · ${incomeTaxPercent(summary)}% sobre ingresos netos)`}
        value={moneyText(summary.estimatedIncomeTax)}
      />
      <Step
        name="Total estimado a tributar en F621"
        value={moneyText(summary.totalEstimatedTaxes)}
        look={styles.total}
      />
    </dl>
  );
}

interface StepProps {
  name: string;
  remark?: string;
  value: string;
  look?: string | undefined;
}

const Step = ({ name, remark, value, look }: StepProps) => (
  <div className={classNames(styles.step, look)}>
    <dt>
      {name}
      {remark && <span className={styles.remark}> {remark}</span>}
    </dt>
    <dd>{value}</dd>
  </div>
);
