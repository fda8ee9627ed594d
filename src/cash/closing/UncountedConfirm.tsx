import { ConfirmDialog } from "#app/widgets/ConfirmDialog";
import type { Action } from "#app/widgets/useAction";
import type { Currency } from "#core/db/records/sale";
import { currencyTexts } from "../currencyTexts";

interface UncountedConfirmProps {
  /** Those of which the drawer must hold some, and nobody counted any. */
  currencies: readonly Currency[];
  /** What it must hold, as text. */
  amounts: readonly string[];
  /** Somebody typed that there is nothing. */
  isCounted: boolean;
  /** The others were counted. */
  isPart: boolean;
  /** Closes the shift. */
  action: Action;
  /** Goes back to what is still to be counted. */
  onClose: () => void;
}

/** One press too early would report the whole drawer as missing. */
export function UncountedConfirm(props: UncountedConfirmProps) {
  const { currencies, amounts, isCounted, isPart, action, onClose } = props;
  const names = currencies.map((one) => `los ${currencyTexts[one].name.toLowerCase()}`);
  const left = isPart ? names.join(" y ") : undefined;
  const question = isCounted
    ? {
        title: "¿Cerrar la caja con faltante?",
        confirmLabel: "Cerrar con faltante",
        cancelLabel: "Contar otra vez",
        finding: "contaste que no hay nada",
      }
    : {
        title: left ? `¿Cerrar sin contar ${left}?` : "¿Cerrar la caja sin contarla?",
        confirmLabel: "Cerrar sin contar",
        cancelLabel: left && `Contar ${left}`,
        finding: left ? "no los contaste" : "no contaste nada",
      };
  // Of dollars that nobody counted the next opening may say how many there are.
  const outcomes = currencies.map((one, index) =>
    one === "USD" && !isCounted
      ? "dirá que los dólares quedaron sin contar"
      : `mostrará ${names[index]} como faltante`,
  );
  const { finding, ...labels } = question;
  return (
    <ConfirmDialog {...labels} isDanger action={action} onClose={onClose}>
      <p>
        Debe haber {amounts.join(" y ")} y {finding}. El Corte Z {outcomes.join(" y ")}.
      </p>
    </ConfirmDialog>
  );
}
