import { UserPlus } from "lucide-react";
import { useState } from "react";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { FieldGrid } from "#app/widgets/Field";
import { PhoneListGroup, PhoneListRow } from "#app/widgets/PhoneList";
import { SearchInput } from "#app/widgets/SearchInput";
import { TextField } from "#app/widgets/TextField";
import type { Customer } from "#core/db/records/customer";
import { type IntakeForm, newCustomerFrom, searchIntakeCustomers } from "./intakeFormRules";

interface IntakeCustomerStepProps {
  form: IntakeForm;
  customers: readonly Customer[];
  onChange: (changes: Partial<IntakeForm>) => void;
}

/** Whose device it is. */
export function IntakeCustomerStep({ form, customers, onChange }: IntakeCustomerStepProps) {
  const { customer, isNewCustomer, name, phone } = form;
  if (!customer && !isNewCustomer) return <CustomerSearch {...{ customers, onChange }} />;
  return (
    <>
      <FieldGrid>
        {isNewCustomer ? (
          <TextField
            label="Nombre del cliente"
            value={name}
            onChange={(text) => onChange({ name: text })}
            autoFocus={!name}
          />
        ) : (
          <strong>{name}</strong>
        )}
        <TextField
          label="Celular (para avisarle por WhatsApp)"
          type="tel"
          value={phone}
          onChange={(text) => onChange({ phone: text })}
          autoFocus={name !== "" && !phone}
        />
      </FieldGrid>
      <div>
        <ActionButton
          label="Cambiar de cliente"
          variant="secondary"
          size="sm"
          onClick={() => onChange({ customer: null, isNewCustomer: false, name: "", phone: "" })}
        />
      </div>
    </>
  );
}

function CustomerSearch({ customers, onChange }: Omit<IntakeCustomerStepProps, "form">) {
  const { storeId } = useSession();
  const [query, setQuery] = useState("");
  const found = searchIntakeCustomers(customers, storeId, query);

  function pick(customer: Customer) {
    const { name, phone = "" } = customer;
    onChange({ customer, isNewCustomer: false, name, phone });
  }

  return (
    <>
      <SearchInput
        placeholder="Buscar por nombre, celular o DNI"
        value={query}
        onChange={setQuery}
        autoFocus
      />
      {query.trim() !== "" && (
        <PhoneListGroup label="Clientes encontrados">
          {found.map((customer) => (
            <PhoneListRow
              key={customer.id}
              title={customer.name}
              subtitle={customer.phone || "Sin celular"}
              onPress={() => pick(customer)}
            />
          ))}
          {found.length === 0 && <PhoneListRow title="No está en tus clientes" />}
        </PhoneListGroup>
      )}
      <div>
        <ActionButton
          label="Cliente nuevo"
          icon={UserPlus}
          variant="secondary"
          onClick={() => onChange(newCustomerFrom(query))}
        />
      </div>
    </>
  );
}
