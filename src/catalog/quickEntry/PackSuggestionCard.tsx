import { Package } from "lucide-react";
import { useEffect, useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { formatFixed } from "#core/db/money/numbers";
import styles from "./PackSuggestionCard.module.css";
import { PictureThumbnail } from "./PictureThumbnail";
import type { PackSuggestion } from "./packSuggestionRules";
import { readPackPicture } from "./usePackSuggestion";

interface PackSuggestionCardProps {
  item: PackSuggestion;
  onUse: () => void;
  onDismiss: () => void;
}

/** The platform knows this code: one press fills in the rest. */
export function PackSuggestionCard({ item, onUse, onDismiss }: PackSuggestionCardProps) {
  const [picture, setPicture] = useState<string | null>(null);

  useEffect(() => {
    let isOver = false;
    setPicture(null);
    void readPackPicture(item.id).then((found) => {
      if (!isOver) setPicture(found);
    });
    return () => {
      isOver = true;
    };
  }, [item.id]);

  return (
    <section aria-label="Sugerencia del catalogo base" className={styles.card}>
      <h3 className={styles.question}>¿Es este producto?</h3>
      <PictureThumbnail picture={picture} icon={Package} />
      <p className={styles.facts}>
        <strong>{item.name}</strong>
        <span>
          {item.category}
          {item.price > 0 && ` · Precio sugerido S/ ${formatFixed(item.price, 2)}`}
        </span>
      </p>
      <div className={styles.actions}>
        <ActionButton label="Cancelar" variant="secondary" onClick={onDismiss} />
        <ActionButton label="Usar" variant="secondary" onClick={onUse} />
      </div>
    </section>
  );
}
