/*
 * Switches the till between soles only and soles with dollars, and sets the exchange rate while
 * dollars are on. Each of the two has its own save through usePolicySave, yet both report into one
 * card. Changing the currencies asks for the password first; the rate is saved straight from its
 * small form, which lets go of the typed text once a different stored rate arrives.
 */
import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { SubmitButton } from "#app/widgets/ActionButton";
import { MoneyField } from "#app/widgets/TextField";
import { exchangeRateOf, exchangeRateText } from "#core/db/money/exchangeRate";
import { parseNumberInput } from "#core/db/money/numbers";
import { ConfirmedChoice, type ConfirmedOption } from "../ConfirmedChoice";
import styles from "./DualCurrencySection.module.css";
import { PolicyCard } from "./PolicyCard";
import { usePolicySave } from "./usePolicySave";

/**
 * Names for the two options only; what is saved is a boolean, true for SOLES_AND_DOLLARS.
 */
type Currencies = "SOLES" | "SOLES_AND_DOLLARS";

/** Whether the till takes dollars, too, and at what rate. */
export function DualCurrencySection({ onSaved }: { onSaved: () => Promise<void> }) {
  const { user, storeId, store, isReadOnly } = useSession();
  const policy = usePolicySave(
    (value: Currencies) =>
      serviceRegistry.approvals.saveDualCurrency(storeId, value === "SOLES_AND_DOLLARS", user),
    onSaved,
  );
  // Separate from the currency save, so each has its own error and its own saved mark.
  const rate = usePolicySave(
    (value: number) => serviceRegistry.approvals.saveExchangeRate(storeId, value, user),
    onSaved,
  );
  // Compared with true, so a store that is not there or has no such flag counts as soles only, and
  // the rate form stays hidden.
  const takesDollars = store?.enableDualCurrency === true;
  // The card shows one error at a time: with both saves failed, that of the currencies comes
  // before that of the rate.
  return (
    <PolicyCard
      title="Caja en dólares"
      isSaved={policy.isSaved || rate.isSaved}
      error={policy.error ?? rate.error}
    >
      <ConfirmedChoice
        label="Monedas con las que trabaja esta tienda"
        groupName="Monedas de la caja"
        level="PASSWORD"
        options={dualCurrencyOptions}
        value={takesDollars ? "SOLES_AND_DOLLARS" : "SOLES"}
        disabled={isReadOnly}
        onChoose={policy.save}
      />
      {takesDollars && (
        <ExchangeRateForm
          stored={exchangeRateText(exchangeRateOf(store))}
          disabled={isReadOnly}
          onSave={rate.save}
        />
      )}
    </PolicyCard>
  );
}

interface ExchangeRateFormProps {
  /**
   * The stored rate as text, since it is compared with what is typed character by character.
   */
  stored: string;
  disabled: boolean;
  onSave: (rate: number) => Promise<void>;
}

function ExchangeRateForm({ stored, disabled, onSave }: ExchangeRateFormProps) {
  // Remembers the typed text together with the stored rate it was typed over.
  const [typed, setTyped] = useState({ text: stored, over: stored });
  // With "3.75" stored, typing "3.80" keeps { text: "3.80", over: "3.75" } and shows "3.80". When
  // stored changes, over no longer matches and the field shows the new stored text, without an
  // effect to reset the state.
  const text = typed.over === stored ? typed.text : stored; // once it is saved, it shows as it is stored
  return (
    <form
      className={styles.rate}
      noValidate
      onSubmit={(event) => {
        // Keeps the browser from submitting the form itself and reloading the page.
        event.preventDefault();
        // Sends the text on show, not typed.text, which may belong to an earlier stored rate.
        void onSave(parseNumberInput(text));
      }}
    >
      <MoneyField
        label="Tipo de cambio (S/ por dólar)"
        takesComma
        value={text}
        onChange={(next) => setTyped({ text: next, over: stored })}
        disabled={disabled}
      />
      <SubmitButton
        label="Guardar tipo de cambio"
        variant="secondary"
        disabled={disabled || text === stored}
      />
      <p className={styles.hint}>Vale desde la próxima venta. Las anteriores conservan el suyo.</p>
    </form>
  );
}

/**
 * Both directions carry a question, so going back to soles is confirmed as well.
 */
const dualCurrencyOptions: readonly ConfirmedOption<Currencies>[] = [
  {
    value: "SOLES",
    label: "Solo soles",
    detail: "La caja cobra, da vuelto y cierra únicamente en soles. No se muestra nada de dólares.",
    question: {
      title: "Trabajar solo en soles",
      summary:
        "Se ocultará todo lo de dólares en la caja, los productos y el cierre de turno. Los cierres anteriores no cambian.",
      confirmLabel: "Sí, solo soles",
    },
  },
  {
    value: "SOLES_AND_DOLLARS",
    label: "Soles y dólares",
    detail:
      "Permite cobrar en dólares, poner precio en dólares a los productos y cuadrar la caja en ambas monedas.",
    question: {
      title: "Activar la caja en dólares",
      summary:
        "La caja mostrará el cobro en dólares, el precio en dólares de los productos y el cuadre en dólares al cerrar el turno.",
      confirmLabel: "Sí, activar dólares",
    },
  },
];
