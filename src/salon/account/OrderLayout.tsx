import { ArrowLeft } from "lucide-react";
import { type ReactNode, useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { useFormFactor } from "#app/widgets/formFactor";
import { Overlay } from "#app/widgets/Overlay";
import { type Cents, formatMoney } from "#core/db/money/cents";
import styles from "./OrderLayout.module.css";

interface OrderLayoutProps {
  /** The table's name, or what a counter order is called. */
  label: string;
  catalog: ReactNode;
  account: ReactNode;
  /** What the person must know. A phone shows it beside the catalogue, too. */
  notices: ReactNode;
  lineCount: number;
  total: Cents;
  /** What is pressed most often. */
  mainAction: ReactNode;
  /** Dialogs. */
  children: ReactNode;
}

/** Catalogue and account side by side. A phone that is held upright shows one of them at a time. */
export function OrderLayout(props: OrderLayoutProps) {
  const { label, catalog, account, notices, lineCount, total, mainAction, children } = props;
  const { formFactor, orientation, isKeyboardUp } = useFormFactor();
  const [isAccountOpen, setIsAccountOpen] = useState(false);
  const isNarrow = formFactor === "PHONE" && orientation === "PORTRAIT";
  // Opened anew when the phone is turned back, the account would cover the dialog in which somebody types.
  if (!isNarrow && isAccountOpen) setIsAccountOpen(false);

  return (
    <>
      <div className={isNarrow ? styles.phone : styles.panel}>
        {catalog}
        {!isNarrow && account}
        {isNarrow && !isAccountOpen && <div className={styles.notices}>{notices}</div>}
        {isNarrow && (
          <fieldset aria-label="Barra de la cuenta" className={styles.bar} hidden={isKeyboardUp}>
            <strong className={styles.place}>{label}</strong>
            {mainAction}
            <ActionButton
              variant={mainAction ? "secondary" : "primary"}
              label={`Ver cuenta (${lineCount}) · ${formatMoney(total)}`}
              size="lg"
              onClick={() => setIsAccountOpen(true)}
            />
          </fieldset>
        )}
      </div>
      {isNarrow && isAccountOpen && (
        <Overlay
          label="Cuenta de la mesa"
          onClose={() => setIsAccountOpen(false)}
          className={styles.sheet}
        >
          <div className={styles.back}>
            <ActionButton
              label="Seguir pidiendo"
              icon={ArrowLeft}
              variant="secondary"
              onClick={() => setIsAccountOpen(false)}
            />
          </div>
          {account}
        </Overlay>
      )}
      {children}
    </>
  );
}
