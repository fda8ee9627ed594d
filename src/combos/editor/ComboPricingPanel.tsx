import type { ReactNode } from "react";
import { useSession } from "#app/session";
import { Notice } from "#app/widgets/Notice";
import { MoneyField } from "#app/widgets/TextField";
import { moneyText, parseAmountInput } from "#core/db/money/soles";
import type { Product } from "#core/db/records/product";
import { type ProductsById, virtualComboAvailability } from "#stock/comboStockRules";
import styles from "./ComboPricingPanel.module.css";
import { type ComboForm, comboPricing, filledSlots } from "./comboFormRules";

interface ComboPricingPanelProps {
  form: ComboForm;
  productsById: ProductsById;
  /** The combo that is edited, as it stands now. */
  stored: Product | undefined;
  onPriceChange: (typed: string) => void;
}

/** A margin below this many percent catches the eye. */
const thinMargin = 10;

/** What the combo costs, saves and earns, before anybody saves it. */
export function ComboPricingPanel(props: ComboPricingPanelProps) {
  const { form, productsById, stored, onPriceChange } = props;
  const { storeId } = useSession();
  const components = filledSlots(form);
  const price = parseAmountInput(form.promoPrice);
  const pricing = comboPricing(components, productsById, price);
  const { regularTotal, savings, discountPct, costTotal, marginPct } = pricing;
  const possible = virtualComboAvailability(components, productsById, storeId);
  const assembled = stored?.combo?.type === "ARMADO" ? stored.currentStock : 0;
  const isAssembled = form.type === "ARMADO";

  return (
    <section aria-label="Precio y margen" className={styles.panel}>
      <dl className={styles.figures}>
        <Figure label="Precio por separado" value={moneyText(regularTotal)} />
      </dl>
      <MoneyField
        label="Precio del combo"
        placeholder="0.00"
        value={form.promoPrice}
        onChange={onPriceChange}
      />
      <dl className={styles.figures}>
        <Figure
          label="Ahorro para el cliente"
          value={
            <strong>
              {moneyText(savings)} ({discountPct.toFixed(1)}%)
            </strong>
          }
          tone={savings > 0 ? "success" : undefined}
        />
        <Figure label="Costo de los productos" value={moneyText(costTotal)} />
        <Figure
          label="Margen del combo"
          value={marginPct === null ? "–" : `${marginPct.toFixed(1)}%`}
          tone={marginPct !== null && marginPct < thinMargin ? "warning" : undefined}
        />
      </dl>
      <dl className={styles.figures}>
        <Figure
          label={isAssembled ? "Paquetes armados" : "Se pueden vender hoy"}
          value={`${isAssembled ? assembled : possible} und`}
        />
      </dl>
      {isAssembled && <p>Con el stock actual se pueden armar {possible}.</p>}
      {price > 0 && regularTotal > 0 && price >= regularTotal && (
        <Notice variant="warning">El combo no ofrece ahorro frente a comprar por separado.</Notice>
      )}
      {price > 0 && price < costTotal && (
        <Notice variant="danger">El precio esta por debajo del costo.</Notice>
      )}
    </section>
  );
}

interface FigureProps {
  label: string;
  value: ReactNode;
  tone?: "success" | "warning" | undefined;
}

const Figure = ({ label, value, tone }: FigureProps) => (
  <div>
    <dt>{label}</dt>
    <dd className={tone && styles[tone]}>{value}</dd>
  </div>
);
