import { businessTypes } from "#admin/stores/businessTypeRules";
import { FieldGrid } from "#app/widgets/Field";
import { SelectField } from "#app/widgets/SelectField";
import { TextField } from "#app/widgets/TextField";
import type { SignupErrors, SignupPerson } from "./signupRules";

interface PersonFieldsProps {
  person: SignupPerson;
  errors: SignupErrors;
  onChange: (changes: Partial<SignupPerson>) => void;
}

export function NameFields({ person, errors, onChange }: PersonFieldsProps) {
  return (
    <FieldGrid>
      <TextField
        label="Nombre"
        autoComplete="given-name"
        required
        value={person.firstName}
        onChange={(firstName) => onChange({ firstName })}
        error={errors.firstName}
      />
      <TextField
        label="Apellido"
        autoComplete="family-name"
        required
        value={person.lastName}
        onChange={(lastName) => onChange({ lastName })}
        error={errors.lastName}
      />
    </FieldGrid>
  );
}

export function PhoneField({ person, errors, onChange }: PersonFieldsProps) {
  return (
    <TextField
      label="Celular"
      type="tel"
      inputMode="tel"
      autoComplete="tel"
      required
      value={person.phone}
      onChange={(phone) => onChange({ phone })}
      error={errors.phone}
    />
  );
}

export function BusinessFields({ person, onChange }: Omit<PersonFieldsProps, "errors">) {
  return (
    <>
      <TextField
        label="Empresa (opcional)"
        placeholder="Nombre de tu negocio"
        autoComplete="organization"
        value={person.company}
        onChange={(company) => onChange({ company })}
      />
      <SelectField
        label="Rubro"
        options={businessTypes.map(({ code, label }) => ({ value: code, label }))}
        value={person.businessType}
        onChange={(businessType) => onChange({ businessType })}
      />
      <p>Te escribiremos por WhatsApp para ayudarte a empezar.</p>
    </>
  );
}
