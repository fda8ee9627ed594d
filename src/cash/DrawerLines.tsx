import type { ComponentProps, ReactNode } from "react";
import { SummaryLine } from "./SummaryLine";
import type { DrawerFigures } from "./shiftFigureRules";

type Figure = keyof DrawerFigures;

/** In the order in which they add up. */
const kinds: Readonly<Record<Figure, ComponentProps<typeof SummaryLine>["kind"]>> = {
  fund: "plain",
  cashSales: "plus",
  deposits: "plus",
  withdrawals: "minus",
  expected: "total",
};

interface DrawerLinesProps {
  drawer: DrawerFigures;
  /** Every place has words of its own. */
  labels: Readonly<Record<Figure, string>>;
  symbol?: string | undefined;
  cashSalesHint?: ReactNode;
  /** Also where no money was put in or taken out. */
  showsZeros?: boolean;
}

/** How what a drawer must hold comes together. */
export function DrawerLines(props: DrawerLinesProps) {
  const { drawer, labels, symbol, cashSalesHint, showsZeros = false } = props;
  const isShown = (figure: Figure) =>
    showsZeros || drawer[figure] > 0 || (figure !== "deposits" && figure !== "withdrawals");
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
