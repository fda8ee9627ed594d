import { SummaryLine } from "./SummaryLine";
import type { DigitalFigures } from "./shiftFigureRules";
import type { DigitalAmounts } from "./shiftTotalsRules";

interface DigitalLinesProps {
  kind: keyof DigitalAmounts;
  figures: DigitalFigures;
}

/** How what the wallet's app or the card terminal must say comes together. */
export function DigitalLines({ kind, figures }: DigitalLinesProps) {
  const { sales, debtsPaid, refunds, corrected, expected } = figures;
  const isSentBack = kind === "yape"; // there people add up what they received
  return (
    <>
      <SummaryLine label="Según ventas del turno" amount={sales} />
      {debtsPaid !== 0 && <SummaryLine label="Abonos de clientes" amount={debtsPaid} kind="plus" />}
      {refunds !== 0 && !isSentBack && (
        <SummaryLine label="Devoluciones de otros turnos" amount={refunds} kind="minus" />
      )}
      {corrected !== 0 && (
        <SummaryLine label="Corregido después del cierre" amount={corrected} kind="plus" />
      )}
      {expected !== sales && <SummaryLine label="Debe sumar" amount={expected} kind="total" />}
      {refunds !== 0 && isSentBack && (
        <SummaryLine
          label="Devoluciones de otros turnos"
          amount={refunds}
          hint="Salieron de la app: no bajan lo recibido"
        />
      )}
    </>
  );
}
