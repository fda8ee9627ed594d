import { FilterChip } from "#app/widgets/FilterChip";
import { isSameName } from "#catalog/nameRules";
import type { StoreTransferItem } from "#core/db/records/transfer";
import { otherCost, type ReceptionPlanEntry } from "../transferMatchRules";
import styles from "./ReceptionPlanNotice.module.css";
import { formatTransferMoney, type ReceptionDecision } from "./transferReceptionRules";

interface ReceptionPlanNoticeProps {
  /** With what was counted of it so far. */
  item: StoreTransferItem;
  entry: ReceptionPlanEntry;
  originStoreName: string;
  decision: ReceptionDecision;
  onDecide: (change: ReceptionDecision) => void;
}

/** What the store should know about an item before it takes it in. */
export function ReceptionPlanNotice(props: ReceptionPlanNoticeProps) {
  const { item, entry, originStoreName, decision, onDecide } = props;
  const { productName } = item;

  if (entry.kind === "NEW") {
    const { origin } = entry;
    return (
      <fieldset aria-label={`Registrar ${productName}`} className={styles.notice}>
        <p>Este producto no está en esta tienda. ¿Deseas registrarlo?</p>
        <p className={styles.detail}>
          {origin
            ? `Se copia la ficha de ${originStoreName}: precio ${formatTransferMoney(origin.price)}, foto y empaques. El stock será solo lo recibido.`
            : "La ficha de la tienda de origen no está en este equipo. Sincronice antes de registrarlo."}
        </p>
        <div className={styles.choices}>
          <FilterChip
            label="Sí, registrarlo"
            isActive={decision.register === true}
            disabled={!origin}
            onClick={() => onDecide({ register: true })}
          />
          <FilterChip
            label="No"
            isActive={decision.register === false}
            onClick={() => onDecide({ register: false })}
          />
        </div>
        {decision.register === false && (
          <p>
            Sin registrarlo no se puede recibir: anote 0 recibidos y explique en las observaciones.
          </p>
        )}
      </fieldset>
    );
  }

  const { destination, originPrice, priceDiffers } = entry;
  const cost = otherCost(item, entry);
  return (
    <>
      {!isSameName(destination.name, productName) && (
        <fieldset aria-label={`Nombre de ${productName}`} className={styles.notice}>
          <p>En esta tienda su código es de «{destination.name}»: el stock se suma ahí.</p>
          <p className={styles.detail}>
            Si es otro producto, cancele y cambie antes el código de «{destination.name}».
          </p>
        </fieldset>
      )}
      {priceDiffers && originPrice !== null && (
        <fieldset aria-label={`Precio de ${productName}`} className={styles.notice}>
          <p>Este producto tiene un precio distinto al de esta tienda. Por favor verifique.</p>
          <p className={styles.detail}>
            Esta tienda: {formatTransferMoney(destination.price)} · {originStoreName}:{" "}
            {formatTransferMoney(originPrice)}. Se mantiene el precio de esta tienda.
          </p>
        </fieldset>
      )}
      {cost !== null && (
        <fieldset aria-label={`Costo de ${productName}`} className={styles.notice}>
          <p>El costo del traslado es distinto al de esta tienda. Por favor verifique.</p>
          <div className={styles.choices}>
            <FilterChip
              label={`Mantener ${formatTransferMoney(destination.costPrice)} (esta tienda)`}
              isActive={decision.cost !== "TRANSFER"}
              onClick={() => onDecide({ cost: "DESTINATION" })}
            />
            <FilterChip
              label={`Usar ${formatTransferMoney(cost)} (traslado)`}
              isActive={decision.cost === "TRANSFER"}
              onClick={() => onDecide({ cost: "TRANSFER" })}
            />
          </div>
        </fieldset>
      )}
    </>
  );
}
