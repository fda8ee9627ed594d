import { useState } from "react";
import { isApprovalCode } from "#access/approvals/approvalRules";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { useAction } from "#app/widgets/useAction";
import { sumSoles } from "#core/db/money/soles";
import type { CashShift } from "#core/db/records/cashShift";
import type { Customer } from "#core/db/records/customer";
import type { CustomerId } from "#core/db/records/ids";
import type { CustomerLedger } from "#customers/ledger/ledgerRules";
import type { CartLine } from "#pos/sales/cartRules";
import {
  buildCreditCustomer,
  buildCreditSaleRequest,
  type CreditCustomerForm,
  newCustomerLimit,
} from "../creditSaleRequest";
import { approvesCreditLimit, checkCreditLimit } from "../creditSaleRules";
import type { RecordedCreditSale } from "../creditService";
import {
  type CreditCustomerErrors,
  newCreditCustomerFields,
  validateNewCreditCustomer,
} from "./newCreditCustomerFields";

export type WizardStep = 1 | 2 | 3;
export type CustomerMode = "EXISTING" | "NEW";

interface CreditSaleWizardInput {
  readonly customers: readonly Customer[];
  readonly ledgerById: ReadonlyMap<CustomerId, CustomerLedger>;
  readonly currentShift: CashShift | null;
  readonly onRecorded: (sale: RecordedCreditSale) => void;
}

/** A sale on credit while it is put together: what is taken, by whom, and what that makes him owe. */
export function useCreditSaleWizard(input: CreditSaleWizardInput) {
  const { customers, ledgerById, currentShift, onRecorded } = input;
  const { user, store, storeId } = useSession();
  const [lines, setLines] = useState<readonly CartLine[]>([]);
  const [step, setStep] = useState<WizardStep>(1);
  const [mode, setMode] = useState<CustomerMode>("EXISTING");
  const [chosen, setChosen] = useState<Customer | null>(null);
  const [form, setForm] = useState(newCreditCustomerFields);
  const [errors, setErrors] = useState<CreditCustomerErrors>({});
  const [code, setCode] = useState("");

  const total = sumSoles(lines.map(({ subtotal }) => subtotal));
  /** As he is now; somebody just registered may not be in the list yet. */
  const customer =
    mode === "EXISTING" ? (customers.find(({ id }) => id === chosen?.id) ?? chosen) : null;
  const ledger = customer && ledgerById.get(customer.id)?.ledger;
  const balance = ledger?.balance ?? customer?.currentBalance ?? 0;
  const limit = customer ? customer.creditLimit : newCustomerLimit(form.creditLimit, user);
  const inFavor = ledger?.favorBalance ?? 0;
  const check = checkCreditLimit(limit, balance, total, inFavor);
  const needsCode = !check.withinLimit && !approvesCreditLimit(user.role);

  const chooseCustomer = useAction(async () => {
    if (mode === "EXISTING" && !customer) {
      throw new Error("Elige un cliente o registra uno nuevo.");
    }
    const found = mode === "NEW" ? validateNewCreditCustomer(form, customers) : {};
    setErrors(found);
    if (Object.keys(found).length === 0) goTo(3);
  });

  const confirm = useAction(async () => {
    if (!currentShift) throw new Error("Abre un turno de caja para registrar el fiado.");
    if (needsCode && !isApprovalCode(code)) {
      throw new Error("Pide el código de 4 dígitos a un administrador.");
    }
    const buyer = customer ?? (await register());
    const number = await serviceRegistry.sales.getNextCorrelative(storeId, "NOTA_VENTA");
    const request = buildCreditSaleRequest({
      ...number,
      tenantId: storeId,
      shiftId: currentShift.id,
      user,
      customer: buyer,
      cart: lines,
      tenant: store,
    });
    const recorded = await serviceRegistry.credit.recordCreditSale({
      input: request,
      actor: user,
      authorization: needsCode ? { kind: "CODE", code } : undefined,
    });
    startAgain();
    onRecorded(recorded);
  }, "No se pudo registrar el fiado.");

  /** He stays registered and chosen, also when the sale is then refused. */
  async function register(): Promise<Customer> {
    const registered = buildCreditCustomer(form, storeId, user);
    await serviceRegistry.customers.addCustomer(registered);
    setMode("EXISTING");
    setChosen(registered);
    return registered;
  }

  function goTo(next: WizardStep) {
    setStep(next);
    chooseCustomer.clearError();
    confirm.clearError();
  }

  function startAgain() {
    setLines([]);
    setStep(1);
    setMode("EXISTING");
    setChosen(null);
    setForm(newCreditCustomerFields);
    setErrors({});
    setCode("");
  }

  return {
    lines,
    setLines,
    total,
    step,
    goTo,
    mode,
    setMode(next: CustomerMode) {
      setMode(next);
      chooseCustomer.clearError();
    },
    customer,
    setCustomer(next: Customer) {
      setChosen(next);
      chooseCustomer.clearError();
    },
    form,
    changeForm(changes: Partial<CreditCustomerForm>) {
      setForm((current) => ({ ...current, ...changes }));
      setErrors({});
    },
    errors,
    chooseCustomer,
    /** What the customer owes, what he has paid ahead, what he may owe, and what he will owe. */
    balance,
    inFavor,
    limit,
    check,
    needsCode,
    code,
    setCode(text: string) {
      setCode(text);
      confirm.clearError();
    },
    hasShift: currentShift !== null,
    confirm,
  };
}

export type CreditSaleWizardState = ReturnType<typeof useCreditSaleWizard>;
