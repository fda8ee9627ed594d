/*
 * Collects in one form object what a new business needs, checks it on submit and hands the built
 * tenant and administrator to the caller. Fields write through `change`, which merges a part into
 * the form, except the trade, which goes through withBusinessType because the modules change with
 * it. On submit the problem check comes first, then buildNewTenant, then onSave. TestAccessFields
 * works on the same form and appears for a trial when a test domain is known.
 */
import { useState } from "react";
import { CheckboxField } from "#app/widgets/CheckboxField";
import { ChoiceField } from "#app/widgets/ChoiceField";
import { FieldGrid, FieldHeading, FieldNote } from "#app/widgets/Field";
import { FormDialog } from "#app/widgets/FormDialog";
import { SelectField } from "#app/widgets/SelectField";
import { TextField } from "#app/widgets/TextField";
import { useAction } from "#app/widgets/useAction";
import type { Tenant } from "#core/db/records/tenant";
import type { User } from "#core/db/records/user";
import { ModuleTiles } from "./ModuleTiles";
import {
  buildNewTenant,
  type NewTenantForm,
  newTenantForm,
  newTenantModules,
  newTenantProblem,
  newTenantTrades,
  samplesLabel,
  withBusinessType,
} from "./newTenantRules";
import { TestPasswordFields } from "./TestPasswordFields";

export interface NewTenant {
  readonly tenant: Tenant;
  readonly admin: User;
  /**
   * Comes from the seedCatalog checkbox and travels beside the two records.
   */
  readonly withSamples: boolean;
  /** Of a trial whose administrator enters without e-mail. */
  readonly testPassword?: string;
}

interface NewTenantDialogProps {
  /** Of accounts that enter without e-mail; null where there are none. */
  testDomain: string | null;
  onClose: () => void;
  /**
   * A rejection leaves the dialog open with everything typed, since onClose is reached only after
   * this resolves.
   */
  onSave: (business: NewTenant) => Promise<void>;
}

/**
 * The form doesn't store these values: the choice is kept as the boolean isSandbox, true for TRIAL
 * and false for REAL, and turned back into a value for display.
 */
const kinds = [
  {
    value: "REAL",
    label: "Negocio real",
    detail: "RUC validado y facturacion LIVE. No se borra, solo se cierra.",
  },
  {
    value: "TRIAL",
    label: "Negocio de prueba",
    detail: "Solo DEMO, RUC sin validar. Se puede borrar con todos sus datos.",
  },
] as const;

/**
 * `as const` keeps the values as the literals "80mm" and "58mm" instead of widening them to
 * string.
 */
const papers = [
  { value: "80mm", label: "80 mm (mostrador)" },
  { value: "58mm", label: "58 mm (compacto)" },
] as const;

/** Registers a business with its first store and its administrator. */
export function NewTenantDialog({ testDomain, onClose, onSave }: NewTenantDialogProps) {
  // The imported object is only the starting value and is not mutated here, since each change
  // makes a copy; opening the dialog again starts from it anew.
  const [form, setForm] = useState(newTenantForm);
  // Merges into the current state, not into the form this render saw, so two changes before the
  // next render both survive: a city set right after a phone keeps the phone.
  const change = (changes: Partial<NewTenantForm>) =>
    setForm((current) => ({ ...current, ...changes }));
  const { isSandbox, businessType, activeModules } = form;
  // The form keeps testAccess and the typed password when the kind is switched back to a real
  // business, so the checkbox alone can't decide. With isSandbox false this is false: no password
  // is sent along, and the note about the invitation shows again.
  const hasTestAccess = isSandbox && testDomain !== null && form.testAccess;
  const save = useAction(async () => {
    // Throwing a problem ends the action before anything is built or saved. A RUC of 10 digits
    // stops here, and so does a test account whose address lies outside testDomain.
    const problem = newTenantProblem(form, testDomain);
    if (problem) throw new Error(problem);
    // The time is read here and passed in, and the tenant's id comes from it:
    // 2026-07-01T12:00:00.000Z gives tenant-1782907200000. Without test access the spread of
    // `false` adds nothing, so testPassword is absent rather than undefined.
    await onSave({
      ...buildNewTenant(form, new Date().toISOString()),
      withSamples: form.seedCatalog,
      ...(hasTestAccess && { testPassword: form.testPassword }),
    });
    onClose();
  }, "Error al crear el negocio en la base de datos.");
  // Follows the chosen trade on each render; the heading below counts the active modules against
  // it, and the tiles are drawn from it.
  const offered = newTenantModules(businessType);

  // The RUC field drops everything but digits and then cuts at 11 while typing, in this order, so
  // a pasted "RUC 20100070970" ends as 20100070970 instead of losing its last digits to the
  // prefix.
  return (
    <FormDialog
      title="Registrar nuevo negocio"
      formName="Registrar negocio"
      submitLabel={save.isRunning ? "Registrando..." : "Registrar nuevo negocio"}
      action={save}
      onClose={onClose}
      wide
    >
      <ChoiceField
        label="Tipo de negocio"
        options={kinds}
        value={isSandbox ? "TRIAL" : "REAL"}
        onChange={(kind) => change({ isSandbox: kind === "TRIAL" })}
        layout="columns"
      />
      <FieldHeading title="Empresa y tienda inicial" />
      <FieldGrid>
        <TextField
          label="Razón social (SUNAT)"
          required
          value={form.businessName}
          onChange={(businessName) => change({ businessName })}
        />
        <TextField
          label="Nombre comercial"
          required
          hint="Sale arriba a la izquierda en todas las tiendas."
          value={form.tradeName}
          onChange={(tradeName) => change({ tradeName })}
        />
        <TextField
          label="Nombre de la tienda"
          hint="Sale junto a Área administrativa. Cada tienda nueva lleva el suyo."
          value={form.storeName}
          onChange={(storeName) => change({ storeName })}
        />
        <TextField
          label="RUC"
          required
          inputMode="numeric"
          value={form.taxId}
          onChange={(typed) => change({ taxId: typed.replace(/\D/g, "").slice(0, 11) })}
        />
        <TextField
          label="Teléfono o WhatsApp"
          inputMode="tel"
          value={form.phone}
          onChange={(phone) => change({ phone })}
        />
        <TextField
          label="Dirección de la tienda"
          value={form.address}
          onChange={(address) => change({ address })}
        />
        <TextField label="Ciudad" value={form.city} onChange={(city) => change({ city })} />
      </FieldGrid>
      <FieldHeading title="Administrador del negocio" />
      <FieldGrid>
        <TextField
          label="Nombre"
          required
          value={form.adminName}
          onChange={(adminName) => change({ adminName })}
        />
        <TextField
          label="Correo de acceso"
          type="email"
          required
          value={form.adminEmail}
          onChange={(adminEmail) => change({ adminEmail })}
        />
      </FieldGrid>
      {!hasTestAccess && (
        <FieldNote hint="Recibe un correo de invitación para crear su contraseña." />
      )}
      {isSandbox && testDomain && (
        <TestAccessFields form={form} testDomain={testDomain} onChange={change} />
      )}
      <CheckboxField
        label={samplesLabel(businessType)}
        hint="Sin marcar, el negocio empieza con el catálogo vacío."
        checked={form.seedCatalog}
        onChange={(seedCatalog) => change({ seedCatalog })}
      />
      <ChoiceField
        label="Giro del negocio"
        options={newTenantTrades}
        value={businessType}
        onChange={(type) => setForm((current) => withBusinessType(current, type))}
        layout="columns"
      />
      <FieldHeading title="Módulos incluidos">
        <span>{`${activeModules.length} de ${offered.length}`}</span>
      </FieldHeading>
      <ModuleTiles
        label="Módulos incluidos"
        modules={offered}
        selected={activeModules}
        onChange={(modules) => change({ activeModules: modules })}
      />
      <SelectField
        label="Ticket térmico"
        options={papers}
        value={form.paperWidth}
        onChange={(paperWidth) => change({ paperWidth })}
      />
    </FormDialog>
  );
}

interface TestAccessFieldsProps {
  form: NewTenantForm;
  /**
   * Not null here, unlike in the dialog: these fields are mounted only once the domain is known.
   */
  testDomain: string;
  /**
   * Takes a part of the form, so the password and its repetition arrive in a single change.
   */
  onChange: (changes: Partial<NewTenantForm>) => void;
}

/** For trying out a business without waiting for mails. */
const TestAccessFields = ({ form, testDomain, onChange }: TestAccessFieldsProps) => (
  <>
    <CheckboxField
      label="Entrar sin correo"
      hint={`Escribe la clave aquí y entra sin invitación ni código. El correo debe terminar en @${testDomain}.`}
      checked={form.testAccess}
      onChange={(testAccess) => onChange({ testAccess })}
    />
    {form.testAccess && (
      <TestPasswordFields
        password={form.testPassword}
        confirm={form.testConfirm}
        onChange={(testPassword, testConfirm) => onChange({ testPassword, testConfirm })}
      />
    )}
  </>
);
