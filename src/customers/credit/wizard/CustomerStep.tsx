/*
 * Second step of the wizard: picks who takes the goods, either from the registered customers or
 * through a form for a new one. The choice, the form and its errors live in the wizard state, so
 * they outlast a switch of tab or step. The search text is local and starts empty again after one.
 * Nothing is stored from here: the button to the summary hands over to the wizard.
 */
import { useDeferredValue, useMemo, useState } from "react";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { ChoiceField } from "#app/widgets/ChoiceField";
import { classNames } from "#app/widgets/classNames";
import { FieldGrid } from "#app/widgets/Field";
import { FormButtons } from "#app/widgets/FormButtons";
import { SegmentedField } from "#app/widgets/MobileSegmented";
import { SearchInput } from "#app/widgets/SearchInput";
import { SectionCard } from "#app/widgets/SectionCard";
import { shortList } from "#app/widgets/shortList";
import { TabBar } from "#app/widgets/TabBar";
import { MoneyField, TextField } from "#app/widgets/TextField";
import { moneyText } from "#core/db/money/soles";
import type { Customer } from "#core/db/records/customer";
import type { CustomerId } from "#core/db/records/ids";
import { searchCustomers } from "#customers/customerSearchRules";
import type { CustomerLedger } from "#customers/ledger/ledgerRules";
import { approvesCreditLimit } from "../creditSaleRules";
import styles from "./CustomerStep.module.css";
import type { CreditSaleWizardState } from "./useCreditSaleWizard";

interface CustomerStepProps {
  wizard: CreditSaleWizardState;
  customers: readonly Customer[];
  ledgerById: ReadonlyMap<CustomerId, CustomerLedger>;
}

/**
 * The ids are the values of wizard.mode. Whatever isn't EXISTING shows the form for a new
 * customer.
 */
const modes = [
  { id: "EXISTING", label: "Cliente registrado" },
  { id: "NEW", label: "Cliente nuevo" },
] as const;

export function CustomerStep(props: CustomerStepProps) {
  const { wizard } = props;
  // The way on runs chooseCustomer instead of goTo(3), and its error appears by the buttons. The
  // way back needs no such check and calls goTo directly.
  const { mode, chooseCustomer } = wizard;
  return (
    <>
      <SectionCard
        title="Cliente"
        actions={<TabBar tabs={modes} activeTab={mode} onTabChange={wizard.setMode} />}
      >
        <div className={styles.content}>
          {mode === "EXISTING" ? (
            <RegisteredCustomers {...props} />
          ) : (
            <NewCustomerFields wizard={wizard} />
          )}
        </div>
      </SectionCard>
      <FormButtons error={chooseCustomer.error}>
        <ActionButton
          label="Volver a productos"
          variant="secondary"
          onClick={() => wizard.goTo(1)}
        />
        <ActionButton label="Siguiente: resumen" onClick={chooseCustomer.run} />
      </FormButtons>
    </>
  );
}

/**
 * Keeps the list short on a till with many customers. The search still runs over all of them, and
 * moreText stands below the list when there is something to say about the rest.
 */
const mostListed = 30;

function RegisteredCustomers({ wizard, customers, ledgerById }: CustomerStepProps) {
  const [query, setQuery] = useState("");
  // Lets the typed text appear at once while the search, which may be slow over a long list,
  // follows when React has time.
  const searched = useDeferredValue(query);
  const found = useMemo(() => searchCustomers(customers, searched), [customers, searched]);
  const { listed, moreText } = shortList(found, mostListed);

  function choose(id: CustomerId) {
    // The field answers with an id, but the wizard keeps the whole customer. An id that has left
    // the results in the meantime changes nothing.
    const customer = found.find((other) => other.id === id);
    if (customer) wizard.setCustomer(customer);
  }

  return (
    <>
      <SearchInput
        value={query}
        onChange={setQuery}
        placeholder="Buscar por nombre, DNI, RUC o celular..."
      />
      {listed.length === 0 ? (
        <p>No hay clientes con esa búsqueda. Registra uno nuevo.</p>
      ) : (
        <ChoiceField
          label="¿Quién se lo lleva?"
          layout="columns"
          options={listed.map((customer) => {
            const { id, name, documentNumber, creditLimit, currentBalance } = customer;
            // The balance added up from the records goes before the stored one, which is used when
            // there is no ledger for the customer. A ledger balance of 0 counts as an answer: with
            // 50 still stored, it shows 0.
            const balance = ledgerById.get(id)?.ledger.balance ?? currentBalance;
            return {
              value: id,
              label: (
                <span className={styles.customer}>
                  {name}
                  <span className={classNames(balance > 0 && styles.owes)}>
                    Debe {moneyText(balance)}
                  </span>
                </span>
              ),
              detail: `${documentNumber || "Sin documento"} · Límite ${moneyText(creditLimit)}`,
            };
          })}
          value={wizard.customer?.id ?? ""}
          onChange={choose}
        />
      )}
      {moreText && <p>{moreText}</p>}
    </>
  );
}

/**
 * The values go into form.docType as they are, and also serve as the label of the number field.
 */
const documentKinds = [
  { value: "DNI", label: "DNI" },
  { value: "RUC", label: "RUC" },
] as const;

/** Never shortened: the first 8 digits of another document would pass for somebody's DNI. */
const digits = (text: string): string => text.replace(/\D/g, "");

/**
 * Each field hands changeForm just what changed. The limit is shown to everybody, but the field is
 * disabled for a role that may not decide it, with the reason as a hint.
 */
function NewCustomerFields({ wizard }: { wizard: CreditSaleWizardState }) {
  const { form, changeForm, errors } = wizard;
  // The same rule that decides who may allow a sale past the limit, so the form and the approval
  // can't drift apart.
  const canSetLimit = approvesCreditLimit(useSession().user.role);
  // Used for the label alone: 11 digits for a RUC, 8 for a DNI. Nothing is cut to that length, and
  // changing the type keeps the digits already typed.
  const documentLength = form.docType === "RUC" ? 11 : 8;
  return (
    <>
      <TextField
        label="Nombre completo"
        value={form.name}
        onChange={(name) => changeForm({ name })}
        error={errors.name}
      />
      <FieldGrid>
        <SegmentedField
          label="Tipo de documento"
          options={documentKinds}
          value={form.docType}
          onChange={(docType) => changeForm({ docType })}
        />
        <TextField
          label={`${form.docType} (${documentLength} dígitos)`}
          inputMode="numeric"
          value={form.documentNumber}
          onChange={(text) => changeForm({ documentNumber: digits(text) })}
          error={errors.documentNumber}
        />
      </FieldGrid>
      <FieldGrid>
        <TextField
          label="Celular (para recordarle por WhatsApp)"
          type="tel"
          inputMode="numeric"
          placeholder="9XXXXXXXX"
          value={form.phone}
          onChange={(text) => changeForm({ phone: digits(text) })}
          error={errors.phone}
        />
        <MoneyField
          label="Límite de crédito (S/)"
          disabled={!canSetLimit}
          hint={!canSetLimit && "Solo un administrador o supervisor puede cambiarlo."}
          value={form.creditLimit}
          onChange={(creditLimit) => changeForm({ creditLimit })}
          error={errors.creditLimit}
        />
      </FieldGrid>
      <TextField
        label="Notas (opcional)"
        value={form.notes}
        onChange={(notes) => changeForm({ notes })}
      />
    </>
  );
}
