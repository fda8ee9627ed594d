/*
 * Draws the reports as a row of buttons, one for each entry of a fixed list, and marks the chosen
 * one. It keeps no state: a click hands the id to the parent, and the mark moves only when the
 * parent passes that id back as active.
 */
import { Check } from "lucide-react";
import { classNames } from "#app/widgets/classNames";
import styles from "./ReportTabCards.module.css";
import type { ReportTab } from "./useReports";

/**
 * The order here is the order on screen. The type rejects an unknown id, but it doesn't notice a
 * report that has no entry.
 */
const tabs: readonly { readonly id: ReportTab; readonly title: string; readonly about: string }[] =
  [
    {
      id: "GROSS_SALES",
      title: "Ventas Brutas & Ganancias",
      about: "Ingresos, IGV y franjas horarias",
    },
    {
      id: "COSTS_PROFIT",
      title: "Costos & Utilidad",
      about: "COGS, márgenes y rentabilidad",
    },
    {
      id: "WASTE_ANALYSIS",
      title: "Mermas & Pérdidas",
      about: "Mermas operativas, roturas y costos",
    },
    {
      id: "PAYMENT_FLOW",
      title: "Flujo de Cobro & Medios de Pago",
      about: "Con qué pagan más: Efectivo, Yape, Tarjeta",
    },
    {
      id: "PRODUCT_RANKING_DAYS",
      title: "Ranking de Productos & Días Pico",
      about: "Más vendidos y días con mayor afluencia",
    },
  ];

interface ReportTabCardsProps {
  active: ReportTab;
  onSelect: (tab: ReportTab) => void;
}

/**
 * The choice is told to screen readers by aria-pressed, besides the style and the check mark, so
 * all three depend on the same comparison.
 */
export const ReportTabCards = ({ active, onSelect }: ReportTabCardsProps) => (
  <nav aria-label="Reportes" className={styles.tabs}>
    {tabs.map(({ id, title, about }) => (
      <button
        key={id}
        type="button"
        aria-pressed={id === active}
        className={classNames(styles.tab, id === active && styles.active)}
        onClick={() => onSelect(id)}
      >
        <span className={styles.title}>{title}</span>
        <span className={styles.about}>{about}</span>
        {id === active && <Check size={16} className={styles.check} />}
      </button>
    ))}
  </nav>
);
