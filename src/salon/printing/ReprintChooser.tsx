/*
 * Asks which sends of an account go on paper again and hands the answer to `onChoose`. It prints
 * nothing and doesn't close itself: both are left to the caller.
 */
import { useId } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { ModalShell } from "#app/widgets/ModalShell";
import { sumRounded } from "#core/db/money/numbers";
import type { SendGroup } from "../account/sendGroupRules";
import styles from "./ReprintChooser.module.css";

interface ReprintChooserProps {
  /** What was sent, the latest first. */
  sends: readonly SendGroup[];
  /** Each kitchen got its own ticket already. */
  wentToKitchens: boolean;
  /** One send, or all of them. */
  onChoose: (send: SendGroup | "ALL") => void;
  onClose: () => void;
}

export function ReprintChooser({ sends, wentToKitchens, onChoose, onClose }: ReprintChooserProps) {
  return (
    <ModalShell
      id={useId()}
      title="Qué reimprimir"
      onClose={onClose}
      footer={<ActionButton label="Volver" variant="secondary" onClick={onClose} />}
    >
      <div className={styles.choices}>
        {wentToKitchens && <p>La comanda ya salió en cocina. Reimprime solo si se perdió.</p>}
        {sends.map((send, index) => (
          <ActionButton
            key={send.number}
            label={`${index === 0 ? "Solo el pedido" : "Pedido"} ${send.number} (${dishCount(send)})`}
            variant={index === 0 ? "primary" : "secondary"}
            size="lg"
            onClick={() => onChoose(send)}
          />
        ))}
        {sends.length > 1 && (
          <ActionButton
            label="Todo"
            variant="secondary"
            size="lg"
            onClick={() => onChoose("ALL")}
          />
        )}
      </div>
    </ModalShell>
  );
}

/**
 * Rounds the sum to 3 decimals, so that 0.1 and 0.2 read 0.3. Only exactly 1 is singular: 1.5
 * gives "1.5 platos".
 */
function dishCount({ lines }: SendGroup): string {
  const count = sumRounded(
    lines.map(({ quantity }) => quantity),
    3,
  );
  return `${count} ${count === 1 ? "plato" : "platos"}`;
}
