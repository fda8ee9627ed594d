import { Lock } from "lucide-react";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import type { CashShift } from "#core/db/records/cashShift";
import { DigitalDeclarationInput } from "../DigitalDeclarationInput";
import { type DrawerLabels, DrawerLines } from "../DrawerLines";
import { SummaryLine } from "../SummaryLine";
import { digitalKinds, type ShiftFigures } from "../shiftFigureRules";
import type { Declarations } from "../useDigitalDeclarations";
import styles from "./ShiftReconciliationPanel.module.css";

interface ShiftReconciliationPanelProps {
  shift: CashShift;
  figures: ShiftFigures;
  declarations: Declarations;
  onCountAndClose: () => void;
}

const drawerLabels: DrawerLabels = {
  fund: "Fondo inicial",
  cashSales: "Ventas en efectivo",
  deposits: "Entradas de efectivo",
  withdrawals: "Retiros de efectivo",
  expected: "Total esperado",
};

/** What the system expects of each account, set against what the cashier reads there. */
export function ShiftReconciliationPanel(props: ShiftReconciliationPanelProps) {
  const { figures, declarations, onCountAndClose } = props;
  const { isReadOnly } = useSession();
  return (
    <div className={styles.cards}>
      {digitalKinds.map((kind) => (
        <section key={kind} className={styles.card}>
          <DigitalDeclarationInput
            shift={props.shift}
            kind={kind}
            figures={figures.digital[kind]}
            declaration={declarations[kind]}
            disabled={isReadOnly}
            canUseExpected
          />
        </section>
      ))}
      <section className={styles.card}>
        <h3>Efectivo en caja</h3>
        <p className={styles.hint}>
          Lo que debería haber en la gaveta. Lo cuentas billete por billete al cerrar.
        </p>
        <dl className={styles.sum}>
          <DrawerLines drawer={figures.PEN} labels={drawerLabels} />
          {figures.USD.expected !== 0 && (
            <SummaryLine label="Y en dólares" amount={figures.USD.expected} symbol="$" />
          )}
        </dl>
        {isReadOnly ? (
          <p className={styles.readOnly}>
            <Lock size={14} />
            Solo lectura
          </p>
        ) : (
          <ActionButton
            label="Contar efectivo y cerrar caja"
            variant="secondary"
            onClick={onCountAndClose}
          />
        )}
      </section>
    </div>
  );
}
