import { Check } from "lucide-react";
import { classNames } from "#app/widgets/classNames";
import type { Customer } from "#core/db/records/customer";
import type { CustomerId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { CustomerLedger } from "#customers/ledger/ledgerRules";
import styles from "./CreditSaleWizard.module.css";
import { CustomerStep } from "./CustomerStep";
import { ProductStep } from "./ProductStep";
import { SummaryStep } from "./SummaryStep";
import type { CreditSaleWizardState } from "./useCreditSaleWizard";

interface CreditSaleWizardProps {
  wizard: CreditSaleWizardState;
  products: readonly Product[];
  customers: readonly Customer[];
  ledgerById: ReadonlyMap<CustomerId, CustomerLedger>;
  onRequestOpenShift: () => void;
}

const steps = ["Productos", "Cliente", "Resumen"] as const;

/** A sale on credit in three steps. */
export function CreditSaleWizard(props: CreditSaleWizardProps) {
  const { wizard, products, customers, ledgerById, onRequestOpenShift } = props;
  return (
    <>
      <ol
        key={wizard.step}
        ref={wizard.step > 1 ? showTop : undefined}
        aria-label="Pasos del fiado"
        className={styles.steps}
      >
        {steps.map((name, index) => {
          const number = index + 1;
          const isDone = number < wizard.step;
          const isCurrent = number === wizard.step;
          return (
            <li
              key={name}
              aria-current={isCurrent ? "step" : undefined}
              className={classNames(isCurrent && styles.current, isDone && styles.done)}
            >
              <span className={styles.number}>{isDone ? <Check size={16} /> : number}</span>
              {name}
              {isDone && <span className="visually-hidden"> (listo)</span>}
            </li>
          );
        })}
      </ol>
      {wizard.step === 1 && <ProductStep wizard={wizard} products={products} />}
      {wizard.step === 2 && (
        <CustomerStep wizard={wizard} customers={customers} ledgerById={ledgerById} />
      )}
      {wizard.step === 3 && <SummaryStep wizard={wizard} onRequestOpenShift={onRequestOpenShift} />}
    </>
  );
}

/** The list of the step before may have been long. */
const showTop = (list: HTMLElement | null) => list?.scrollIntoView({ block: "start" });
