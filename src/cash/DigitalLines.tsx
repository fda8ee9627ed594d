import { SummaryLine } from "./SummaryLine";
import { type DigitalFigures, type DigitalKind, digitalAccounts } from "./shiftFigureRules";

interface DigitalLinesProps {
  kind: DigitalKind;
  figures: DigitalFigures;
}

/** How what the wallet's app or the card terminal must say comes together. */
export function DigitalLines({ kind, figures }: DigitalLinesProps) {
  const { sales, debtsPaid, refunds, corrected, expected } = figures;
  const { countsReceived } = digitalAccounts[kind];
  return (
    <>
      <SummaryLine label="Según ventas del turno" amount={sales} />
      {debtsPaid !== 0 && <SummaryLine label="Abonos de clientes" amount={debtsPaid} kind="plus" />}
      {refunds !== 0 && !countsReceived && (
        <SummaryLine label="Devoluciones de otros turnos" amount={refunds} kind="minus" />
      )}
      {corrected !== 0 && (
        <SummaryLine label="Corregido después del cierre" amount={corrected} kind="plus" />
      )}
      {expected !== sales && <SummaryLine label="Debe sumar" amount={expected} kind="total" />}
      {refunds !== 0 && countsReceived && (
        <SummaryLine
          label="Devoluciones de otros turnos"
          amount={refunds}
          hint="Salieron de la app: no bajan lo recibido"
        />
      )}
    </>
  );
}
