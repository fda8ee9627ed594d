import { useSession } from "#app/session";
import { FieldGrid } from "#app/widgets/Field";
import { type Option, SelectField } from "#app/widgets/SelectField";
import { PasswordField, TextField } from "#app/widgets/TextField";
import type { SunatEnvironment } from "#core/db/records/tenant";
import { type CompanyBillingForm, digitsOnly } from "./companyBillingRules";

interface CompanyBillingFieldsProps {
  form: CompanyBillingForm;
  solConfigured: boolean;
  disabled: boolean;
  onChange: (field: keyof CompanyBillingForm, value: string) => void;
}

const environments: readonly Option<SunatEnvironment>[] = [
  { value: "BETA", label: "Pruebas (BETA)" },
  { value: "SIMULACION", label: "Simulación (no se envía a SUNAT)" },
  { value: "PRODUCCION", label: "Producción" },
];

export function CompanyBillingFields(props: CompanyBillingFieldsProps) {
  const { form, solConfigured, disabled, onChange } = props;
  const { store } = useSession();
  const text = (field: keyof CompanyBillingForm) => ({
    value: form[field],
    onChange: (value: string) => onChange(field, value),
    disabled,
  });
  const digits = (field: keyof CompanyBillingForm, maxLength: number) => ({
    ...text(field),
    onChange: (value: string) => onChange(field, digitsOnly(value, maxLength)),
    inputMode: "numeric" as const,
  });
  return (
    <>
      <FieldGrid>
        <TextField label="RUC (11 dígitos)" {...digits("ruc", 11)} />
        <SelectField
          label="Ambiente"
          options={environments.map((one) => ({
            ...one,
            disabled: one.value === "PRODUCCION" && store?.isSandbox === true,
          }))}
          {...text("environment")}
          value={form.environment}
        />
      </FieldGrid>
      <TextField label="Razón social" {...text("legalName")} />
      <TextField label="Nombre comercial" {...text("tradeName")} />
      <TextField label="Dirección fiscal" {...text("addressLine")} />
      <FieldGrid>
        <TextField label="Departamento" {...text("department")} />
        <TextField label="Provincia" {...text("province")} />
        <TextField label="Distrito" {...text("district")} />
      </FieldGrid>
      <FieldGrid>
        <TextField label="Ubigeo (6 dígitos)" {...digits("ubigeo", 6)} />
        <TextField
          label="Código de establecimiento (4 dígitos)"
          {...digits("establishmentCode", 4)}
        />
      </FieldGrid>
      <FieldGrid>
        <TextField
          label="Usuario SOL secundario"
          placeholder={solConfigured ? "Configurado. Escriba para cambiarlo" : "ej: FACTURA1"}
          {...text("solUser")}
        />
        <PasswordField
          label="Clave SOL"
          autoComplete="new-password"
          placeholder={solConfigured ? "Configurada. Escriba para cambiarla" : ""}
          {...text("solPassword")}
        />
      </FieldGrid>
    </>
  );
}
