import { ChevronDown, ReceiptText, Repeat, User } from "lucide-react";
import { type FormEvent, type FormEventHandler, useMemo } from "react";
import { classNames } from "#app/widgets/classNames";
import { currentFormFactor } from "#app/widgets/formFactor";
import { SelectField } from "#app/widgets/SelectField";
import { TextField } from "#app/widgets/TextField";
import type { Customer } from "#core/db/records/customer";
import type { CustomerDocumentType } from "#core/db/records/sale";
import { namesToChoose } from "#customers/directory/customerTextRules";
import { isRuc } from "#einvoice/customerDocumentRules";
import styles from "./CheckoutCustomerSection.module.css";
import {
  cleanCustomerDocument,
  customerDocumentTypeOptions,
  documentMaxLength,
  documentTypeLabels,
  nextDocumentType,
} from "./customerFieldRules";
import type { CheckoutState } from "./useCheckoutState";

interface CheckoutCustomerSectionProps {
  checkout: CheckoutState;
  customers: readonly Customer[];
  onInput: FormEventHandler<HTMLElement>;
  /** The customer's fields are filled in. */
  onDone: () => void;
}

/** Which document the sale gets, and whom it names. */
export function CheckoutCustomerSection(props: CheckoutCustomerSectionProps) {
  const { checkout } = props;
  const { customer, documentType, documentTypes, isCustomerOpen, openCustomer } = checkout;
  const isFixed = documentTypes.length === 1;

  function changeDocumentType() {
    const next = nextDocumentType(documentType, documentTypes);
    checkout.setDocumentType(next);
    const isNamed = customer.name && [customer.ruc, customer.documentNumber].some(isRuc);
    if (next === "FACTURA" && !isNamed) openCustomer(true);
    else checkout.setIsDocumentActive(false);
  }

  return (
    <>
      <div className={styles.buttons}>
        <button
          type="button"
          aria-expanded={isCustomerOpen}
          className={classNames(styles.button, (customer.id || customer.name) && styles.active)}
          onClick={() => openCustomer(!isCustomerOpen)}
        >
          <User size={20} />
          <span className={styles.text}>{customer.name || "Cliente"}</span>
          <ChevronDown size={20} />
        </button>
        <button
          type="button"
          disabled={isFixed}
          title={
            isFixed
              ? "Boleta y factura se habilitan al configurar la facturación electrónica SUNAT"
              : undefined
          }
          className={classNames(styles.button, documentType !== "BOLETA" && styles.active)}
          onClick={changeDocumentType}
        >
          <ReceiptText size={20} />
          <span className={styles.text}>{documentTypeLabels[documentType]}</span>
          {!isFixed && <Repeat size={20} />}
        </button>
      </div>
      {isCustomerOpen && <CustomerPanel {...props} />}
    </>
  );
}

const nobody = { value: "", label: "-- Público General / Manual --" };

function CustomerPanel(props: CheckoutCustomerSectionProps) {
  const { checkout, customers, onInput, onDone } = props;
  const { customer, setCustomer, chooseCustomer, setIsDocumentActive } = checkout;
  const { documentType, documentNumberType: numberType } = checkout;
  const isFactura = documentType === "FACTURA";
  const options = useMemo(() => {
    const names = Array.from(namesToChoose(customers), ([value, label]) => ({ value, label }));
    return [nobody, ...names];
  }, [customers]);

  function submit(event: FormEvent) {
    event.preventDefault();
    onDone();
  }

  return (
    <form className={styles.panel} onInput={onInput} onSubmit={submit}>
      {customers.length > 0 && (
        <SelectField
          label="Seleccionar Cliente / Mayorista:"
          options={options}
          value={customer.id ?? ""}
          onChange={(id) => chooseCustomer(customers.find((other) => other.id === id) ?? null)}
        />
      )}
      <div className={styles.fields}>
        {!isFactura && (
          <SelectField
            label="Tipo de documento"
            options={customerDocumentTypeOptions}
            value={customer.documentType}
            onChange={(type: CustomerDocumentType) => {
              setIsDocumentActive(true);
              setCustomer({
                ...customer,
                documentType: type,
                documentNumber: cleanCustomerDocument(customer.documentNumber, type),
              });
            }}
          />
        )}
        <div className={classNames(checkout.isDocumentActive && styles.written)}>
          <TextField
            label={isFactura ? "RUC (11 dígitos):" : "Documento del cliente"}
            aria-label="Documento del cliente"
            placeholder={isFactura ? "20XXXXXXXXX" : "Opcional"}
            inputMode={numberType === "1" || numberType === "6" ? "numeric" : "text"}
            maxLength={documentMaxLength(numberType)}
            autoFocus={currentFormFactor() === "DESKTOP"} // a touch screen would raise its keyboard
            value={checkout.documentNumber}
            onChange={checkout.changeDocumentNumber}
            onFocus={() => setIsDocumentActive(true)}
          />
        </div>
        <TextField
          label={isFactura ? "Razón Social:" : "Nombre:"}
          placeholder={isFactura ? "EMPRESA SAC" : "Cliente"}
          value={customer.name}
          onChange={(name) => setCustomer({ ...customer, name })}
          onFocus={() => setIsDocumentActive(false)}
        />
      </div>
      <button type="submit" hidden /> {/* Enter in a field is enough */}
    </form>
  );
}
