import { classNames } from "#app/widgets/classNames";
import { NumberField } from "#app/widgets/TextField";
import type { StoreTransferItem } from "#core/db/records/transfer";
import type { ReceptionPlanEntry } from "../transferMatchRules";
import styles from "./ReceivedItem.module.css";
import { ReceptionPlanNotice } from "./ReceptionPlanNotice";
import { type ReceptionDecision, transferPackagesText } from "./transferReceptionRules";

interface ReceivedItemProps {
  item: StoreTransferItem;
  /** As it was typed, and what it says. */
  text: string;
  received: number;
  onType: (text: string) => void;
  /** The same in the unit in which this store counts it, where that is another one. */
  textHere: string;
  shelved: number;
  onTypeHere: (text: string) => void;
  /** Missing while the store's products are looked through. */
  entry: ReceptionPlanEntry | undefined;
  originStoreName: string;
  decision: ReceptionDecision;
  onDecide: (change: ReceptionDecision) => void;
}

export function ReceivedItem(props: ReceivedItemProps) {
  const { item, text, received, onType, textHere, shelved, onTypeHere, entry } = props;
  const { productName, category, unit, quantitySent } = item;
  const differs = received !== quantitySent;
  const sentPackages = transferPackagesText(item, quantitySent);
  const otherUnit = entry?.kind === "EXISTING" && received > 0 && entry.otherUnit;
  const receivedPackages = differs && transferPackagesText(item, received);
  return (
    <li className={classNames(styles.item, differs && styles.differs)}>
      <div className={styles.texts}>
        <strong>{productName}</strong>
        <span className={styles.detail}>
          {[category, `Enviado: ${quantitySent} ${unit}`, sentPackages].filter(Boolean).join(" · ")}
        </span>
        {receivedPackages && <span>Recibido: {receivedPackages}</span>}
      </div>
      <NumberField
        label="Recibido:"
        aria-label={`Recibido: ${productName}`}
        unit={unit}
        value={text}
        onChange={(next) => {
          if (quantityBeingTyped.test(next)) onType(next);
        }}
      />
      {otherUnit && (
        <>
          <p>Aquí se cuenta en {otherUnit}</p>
          <NumberField
            label="Son:"
            aria-label={`En ${otherUnit}: ${productName}`}
            unit={otherUnit}
            value={textHere}
            onChange={(next) => {
              if (quantityBeingTyped.test(next)) onTypeHere(next);
            }}
          />
        </>
      )}
      {entry && (
        <div className={styles.notice}>
          <ReceptionPlanNotice
            item={{ ...item, quantityReceived: received, quantityShelved: shelved }}
            entry={entry}
            originStoreName={props.originStoreName}
            decision={props.decision}
            onDecide={props.onDecide}
          />
        </div>
      )}
    </li>
  );
}

/** Anything else would count as nothing received. */
const quantityBeingTyped = /^\d*([.,]\d{0,3})?$/;
