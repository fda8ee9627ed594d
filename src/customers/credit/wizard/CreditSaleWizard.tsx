/*
 * Shows the step of a sale on credit that the wizard state points at, under a bar with the three
 * step names. The steps get that same state object and move through it. Just one of them is
 * mounted at a time, so what has to survive going back must live in the wizard state and not in a
 * step.
 */
import { WizardSteps } from "#app/widgets/Wizard";
import type { Customer } from "#core/db/records/customer";
import type { CustomerId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { CustomerLedger } from "#customers/ledger/ledgerRules";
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

/**
 * The order must match the numbers of wizard.step, which start at 1, while the bar gets an index
 * from 0.
 */
const steps = ["Productos", "Cliente", "Resumen"] as const;

/** A sale on credit in three steps. */
export function CreditSaleWizard(props: CreditSaleWizardProps) {
  const { wizard, products, customers, ledgerById, onRequestOpenShift } = props;
  return (
    <>
      <WizardSteps label="Pasos del fiado" steps={steps} current={wizard.step - 1} />
      {wizard.step === 1 && <ProductStep wizard={wizard} products={products} />}
      {wizard.step === 2 && (
        <CustomerStep wizard={wizard} customers={customers} ledgerById={ledgerById} />
      )}
      {wizard.step === 3 && <SummaryStep wizard={wizard} onRequestOpenShift={onRequestOpenShift} />}
    </>
  );
}
