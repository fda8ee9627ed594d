import { ActionButton } from "#app/widgets/ActionButton";
import { MoneyField } from "#app/widgets/TextField";
import { formatSoles } from "#core/db/money/soles";
import type { CashShift } from "#core/db/records/cashShift";
import { DifferenceBadge } from "./Difference";
import styles from "./DigitalDeclarationInput.module.css";
import { DigitalLines } from "./DigitalLines";
import { PaidElsewhereNotice } from "./PaidElsewhereNotice";
import { type DigitalFigures, type DigitalKind, digitalAccounts } from "./shiftFigureRules";
import type { Declaration } from "./useDigitalDeclarations";

const texts: Record<DigitalKind, { hint: string; label: string }> = {
  yape: {
    hint: "Abre tu app Yape o Plin, suma los cobros recibidos desde la apertura del turno y escribe el total.",
    label: "Total que muestra tu app",
  },
  card: {
    hint: "Imprime el cierre de lote en tu terminal de tarjetas (Izipay, Niubiz u otro) y escribe el total del voucher.",
    label: "Total del cierre de lote",
  },
};

interface DigitalDeclarationInputProps {
  shift: CashShift;
  kind: DigitalKind;
  figures: DigitalFigures;
  declaration: Declaration;
  /** Offers to take over the system's amount. */
  canUseExpected?: boolean | undefined;
  disabled?: boolean | undefined;
}

/** What the wallet app or the card terminal says, beside what the system expects. */
export function DigitalDeclarationInput(props: DigitalDeclarationInputProps) {
  const { kind, figures, declaration, canUseExpected = false, disabled = false } = props;
  const { hint, label } = texts[kind];
  return (
    <div className={styles.declaration}>
      <div className={styles.heading}>
        <h3>{digitalAccounts[kind].title}</h3>
        <DifferenceBadge amount={declaration.difference} />
      </div>
      <p className={styles.hint}>{hint}</p>
      <dl>
        <DigitalLines kind={kind} figures={figures} />
      </dl>
      <PaidElsewhereNotice kind={kind} shift={props.shift} />
      <MoneyField
        label={label}
        value={declaration.text}
        onChange={declaration.setText}
        disabled={disabled}
      />
      {canUseExpected && !disabled && (
        <ActionButton
          label="Coincide con el sistema"
          variant="secondary"
          onClick={() => declaration.setText(formatSoles(figures.expected))}
        />
      )}
    </div>
  );
}
