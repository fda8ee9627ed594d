/*
 * Draws a section that folds and offers the ways of selling a product. The chosen mode belongs to
 * the caller; only whether the section is open is kept here.
 */
import { ChevronDown } from "lucide-react";
import { type ReactNode, useState } from "react";
import { ChoiceField } from "#app/widgets/ChoiceField";
import type { SaleMode } from "../saleModeRules";
import styles from "./SaleModeSection.module.css";

interface SaleModeSectionProps {
  value: SaleMode;
  onChange: (mode: SaleMode) => void;
  /** Those offered; all of them where nothing else is said. */
  modes?: readonly SaleMode[] | undefined;
  /** What stands below the choices. */
  children?: ReactNode;
}

/**
 * `as const` keeps each value a literal, so that it fits `SaleMode` and not just any string. The
 * order here is the order on screen, whatever the order of `modes`.
 */
const choices = [
  {
    value: "DIRECT",
    label: "Agregar directo",
    detail: "Un solo precio; entra a la venta al tocarlo.",
  },
  {
    value: "SIZES",
    label: "Elegir tamaño",
    detail: "Al tocarlo se elige el tamaño, cada uno con su precio.",
  },
  {
    value: "QUANTITY",
    label: "Escribir cantidad",
    detail: "Precio por kilo, metro o litro; al tocarlo se escribe cuánto.",
  },
] as const;

/** What a touch on the product does at the counter. Open from the start where it isn't the usual. */
export function SaleModeSection(props: SaleModeSectionProps) {
  const { value, onChange, modes, children } = props;
  // The mode is read on mount only. Going back to DIRECT later doesn't fold the section under the
  // user's hand.
  const [isExpanded, setIsExpanded] = useState(value !== "DIRECT");
  // The children are drawn only while the section is open, so a notice passed in them can't be
  // seen when it is folded. An empty `modes` offers no choice at all; only leaving it out offers
  // all three.
  return (
    <section aria-label="Opciones avanzadas" className={styles.section}>
      <button
        type="button"
        aria-expanded={isExpanded}
        className={styles.header}
        onClick={() => setIsExpanded(!isExpanded)}
      >
        Opciones avanzadas
        <ChevronDown size={20} />
      </button>
      {isExpanded && (
        <div className={styles.content}>
          <ChoiceField
            label="Al tocarlo en la venta"
            options={modes ? choices.filter((choice) => modes.includes(choice.value)) : choices}
            value={value}
            onChange={onChange}
            layout="columns"
          />
          {children}
        </div>
      )}
    </section>
  );
}
