import type { ComponentProps, ReactNode } from "react";
import { SummaryLine } from "./SummaryLine";
import type { DrawerFigures } from "./shiftFigureRules";

/** In the order in which they add up. */
const kinds = {
  fund: "plain",
  cashSales: "plus",
  dollarChange: "plus",
  refunds: "minus",
  deposits: "plus",
  withdrawals: "minus",
  corrected: "plus",
  expected: "total",
} as const satisfies Partial<
  Record<keyof DrawerFigures, ComponentProps<typeof SummaryLine>["kind"]>
>;

type Figure = keyof typeof kinds;

const rareLabels = {
  dollarChange: "Vuelto de dólares",
  refunds: "Devoluciones de otros turnos",
  corrected: "Corregido después del cierre",
} as const satisfies Partial<Record<Figure, string>>;

export type DrawerLabels = Readonly<Record<Exclude<Figure, keyof typeof rareLabels>, string>>;

interface DrawerLinesProps {
  drawer: DrawerFigures;
  /** Every place has words of its own. */
  labels: DrawerLabels;
  symbol?: string | undefined;
  cashSalesHint?: ReactNode;
  /** Also of money that was put in or taken out. */
  showsZeros?: boolean;
}

/** How what a drawer must hold comes together. */
export function DrawerLines(props: DrawerLinesProps) {
  const { drawer, symbol, cashSalesHint, showsZeros = false } = props;
  const labels = { ...props.labels, ...rareLabels };
  const isShown = (figure: Figure) => {
    if (drawer[figure] !== 0) return true;
    if (figure in rareLabels) return false;
    return showsZeros || (figure !== "deposits" && figure !== "withdrawals");
  };
  return (Object.keys(kinds) as Figure[])
    .filter(isShown)
    .map((figure) => (
      <SummaryLine
        key={figure}
        label={labels[figure]}
        hint={figure === "cashSales" && cashSalesHint}
        amount={drawer[figure]}
        kind={kinds[figure]}
        symbol={symbol}
      />
    ));
}
